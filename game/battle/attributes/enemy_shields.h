/*
 * Cuts hits on an enemy down to 1 damage unless a condition is met. EnemyShield listens to
 * enemyHit, asks LetsThrough, and then either shields the hit or, where BreaksByHits says so,
 * shows the break. The derived rules gather what LetsThrough needs from other events, such as
 * cleared gems, turn starts and healing. Those that override Begin must call EnemyShield::Begin as
 * well, or their enemy takes hits in full. GetDemand reports the same condition as something the
 * player can fulfil.
 */
#pragma once

#include "game/battle/attributes/enemy_rule.h"
#include "game/battle/skills/party_skills.h"

#include <array>

// Enemies that hits hardly hurt, unless the player does what they ask for.

class EnemyShield : public EnemyRule {
public:
	// A hit of 500 is cut to a damage of 1 either way; with countsDown its plainDamage stays 500,
	// without it that becomes 1 too.
	EnemyShield(Battle& battle, int mark, bool countsDown = true)
		: EnemyRule(battle, mark), countsDown(countsDown) {}

protected:
	void Begin(AttachReason) override { Listen(battle.events.enemyHit, &EnemyShield::OnEnemyHit); }
	// Asked for previews too, so an answer must not change any state.
	virtual bool LetsThrough(const EnemyHit&) const = 0;
	virtual bool BreaksByHits() const { return false; }

	// Only the team's attack of this turn can break some of them.
	bool IsTurnRunning() const { return battle.board.actionPending; }

private:
	void OnEnemyHit(EnemyHit& hit) {
		// The event reports hits on other enemies as well.
		if (&hit.target != enemy) return;
		if (!LetsThrough(hit))
			Shield(hit, countsDown);
		else if (BreaksByHits())
			Break(hit);
	}

	bool countsDown;
};

// Only elements of which enhanced gems were cleared this turn get through. It flares before a skill strikes.
class EnemyAttributeExtraElementShield : public EnemyShield {
public:
	EnemyAttributeExtraElementShield(Battle& battle, const Numbers&, int mark = 87)
		: EnemyShield(battle, mark, false) {}

protected:
	bool LetsThrough(const EnemyHit& hit) const override { return IsEnhanced(hit); }

private:
	void Begin(AttachReason reason) override {
		EnemyShield::Begin(reason);
		Listen(battle.events.activeSkillUsed, &EnemyAttributeExtraElementShield::OnSkillUsed);
	}
	bool BreaksByHits() const override { return true; }
	void OnSkillUsed(ActiveSkill& skill) {
		// This is just the effect; the skill's damage is still judged hit by hit in OnEnemyHit.
		if (skill.DealsDamage() && enemy->IsActive())
			battle.observer.ShowEffect({.name = "shield", .enemy = enemy});
	}
};

// The same, and only the enemy's own element.
class EnemyAttributeConvertedElementShield : public EnemyAttributeExtraElementShield {
public:
	EnemyAttributeConvertedElementShield(Battle& battle, const Numbers& n)
		: EnemyAttributeExtraElementShield(battle, n, 194) {}
	int GetWeakness(int) const override { return Element::none; }

private:
	bool LetsThrough(const EnemyHit& hit) const override {
		// stats.element is read at the time of the hit, so the rule follows a change of the
		// enemy's element.
		return EnemyAttributeExtraElementShield::LetsThrough(hit) && hit.element == enemy->stats.element;
	}
};

// Asks for a number of combos: just so many, at least or at most.
class EnemyAttributeComboShield : public EnemyShield {
public:
	// The mark is a first mark plus the count: at least 7 gives 107, at most 4 gives 148, exactly
	// 5 gives 68. If both n[1] and n[2] are set, at least wins, here as in the tests below.
	EnemyAttributeComboShield(Battle& battle, const Numbers& n)
		: EnemyShield(battle, FirstMark(n[1], n[2]) + int(n[0])), count(int(n[0])), atLeast(n[1]),
		  atMost(n[2]) {}
	EnemyDemand GetDemand() const override {
		using enum EnemyDemand::Measure;
		return CountCombos(count, atLeast ? AtLeast : atMost ? AtMost : Exactly);
	}

private:
	static int FirstMark(bool atLeast, bool atMost) {
		if (atLeast) return 100;
		return atMost ? 144 : 63;
	}
	bool LetsThrough(const EnemyHit&) const override {
		const int combos = battle.board.comboCount;
		// For a count of 5, 6 combos pass only as at least, 4 only as at most, and 5 in all three
		// cases. With no action pending nothing passes, even if the last combo count would fit.
		return IsTurnRunning() && (atLeast ? combos >= count : atMost ? combos <= count : combos == count);
	}

	int count;
	bool atLeast, atMost;
};

// Protects all enemies while the team is healthy.
class EnemyAttributeTeamHpShield : public EnemyRule {
public:
	EnemyAttributeTeamHpShield(Battle& battle, const Numbers& n) : EnemyRule(battle, 45), ratio(n[0]) {}

private:
	void Begin(AttachReason) override {
		Listen(battle.events.moveEnded, &EnemyAttributeTeamHpShield::OnMoveEnded);
		// The handler doesn't compare the target with its own enemy, which is why this rule
		// doesn't build on EnemyShield.
		Listen(battle.events.enemyHit, &EnemyAttributeTeamHpShield::OnEnemyHit);
	}
	bool IsTeamWeak() const { return battle.team.hp <= ratio * battle.team.maxHp; }
	void OnMoveEnded() { wasWeak = IsTeamWeak(); }
	void OnEnemyHit(EnemyHit& hit) {
		// While the attack runs, the state at the end of the move counts, so healing or damage in
		// between can't switch the shield halfway. With a ratio of 0.5 and 2000 maxHp, the team is
		// weak at 1000 or less.
		if (!(battle.board.attackRunning ? wasWeak : IsTeamWeak())) Shield(hit, true);
	}

	float ratio;
	bool wasWeak = false; // at the end of this turn's move
};

// All of its elements must be cleared in one turn.
class EnemyAttributeElementSetShield : public EnemyShield {
public:
	// The mark follows from the number of elements: 2 give 93, 3 give 92, 5 give 94. Four give 0,
	// for which Attach shows no mark. With any other number at() throws.
	EnemyAttributeElementSetShield(Battle& battle, const Numbers& n)
		: EnemyShield(battle, std::array{93, 92, 0, 94}.at(n.size() - 2)), elements(n.begin(), n.end()) {}
	EnemyDemand GetDemand() const override {
		EnemyDemand demand;
		// If 0, 1 and 2 are asked for and 1 has been cleared, cleared gets 1 and elements keeps 0
		// and 2.
		for (const int element : elements)
			(cleared[element] ? demand.cleared : demand.elements).push_back(element);
		if (demand.elements.empty()) demand.state = EnemyDemand::State::Met;
		return demand;
	}

private:
	void Begin(AttachReason reason) override {
		EnemyShield::Begin(reason);
		Listen(battle.events.gemsCleared, &EnemyAttributeElementSetShield::OnGemsCleared);
		Listen(battle.events.turnStarted, &EnemyAttributeElementSetShield::OnTurnStarted);
	}
	void Save(WordWriter& words) const override {
		// Only the flags of its own elements are written, in their order, which Load repeats; the
		// others have no part in LetsThrough.
		for (const int element : elements) words.Add(cleared[element]);
	}
	void Load(WordReader& words) override {
		for (const int element : elements) cleared[element] = words.Next();
	}
	bool LetsThrough(const EnemyHit&) const override {
		return std::ranges::all_of(elements, [this](int element) { return cleared[element]; });
	}
	bool BreaksByHits() const override { return true; }
	void OnGemsCleared(GemsCleared& gems) { cleared[gems.element] = true; }
	void OnTurnStarted() { cleared.fill(false); }

	std::vector<int> elements;
	std::array<bool, Element::count> cleared{};
};

// Breaks for good at the turn after the enemy has first acted.
class EnemyAttributeBarrier : public EnemyShield {
public:
	EnemyAttributeBarrier(Battle& battle, const Numbers&) : EnemyShield(battle, 28) {}

private:
	void TakeForm(AttachReason) override {
		// Attach shows the mark again with each form, before it calls this, so a broken barrier
		// has to take it off anew.
		if (broken) enemy->RemoveAttributeMark();
	}
	void Begin(AttachReason reason) override {
		EnemyShield::Begin(reason);
		Listen(battle.events.enemyActing, &EnemyAttributeBarrier::OnEnemyActing);
		Listen(battle.events.turnStarted, &EnemyAttributeBarrier::OnTurnStarted);
	}
	void Save(WordWriter& words) const override { words.Add(broken); }
	void Load(WordReader& words) override {
		broken = words.Next();
		if (broken) enemy->RemoveAttributeMark();
	}
	bool LetsThrough(const EnemyHit&) const override { return broken; }
	// Other enemies act too; once set, the flag stays.
	void OnEnemyActing(EnemyActing& acting) { acted |= &acting.enemy == enemy; }
	void OnTurnStarted() {
		// The enemy acts first and the barrier falls at a later turn start, so hits between the
		// two are still held. The exchange lets the effect appear just once.
		if (!acted || std::exchange(broken, true)) return;
		enemy->RemoveAttributeMark();
		battle.observer.ShowEffect({.name = "shieldBreak", .enemy = enemy});
	}

	bool acted = false, broken = false;
};

// Hangs on some gems; clearing one of them opens it for the turn.
class EnemyAttributeMarkedCells : public EnemyShield {
public:
	EnemyAttributeMarkedCells(Battle& battle, const Numbers& n)
		: EnemyShield(battle, 200), count(int(n[0])) {}
	EnemyDemand GetDemand() const override {
		if (open) return {.state = EnemyDemand::State::Met};
		return {.cells = MarkedCells()};
	}

private:
	void Begin(AttachReason reason) override {
		EnemyShield::Begin(reason);
		Listen(battle.events.gemsCleared, &EnemyAttributeMarkedCells::OnGemsCleared);
		Listen(battle.events.turnStarted, &EnemyAttributeMarkedCells::MarkGems);
		// Marks at once, without waiting for the next turn to start.
		MarkGems();
	}
	void End() override { marked.clear(); }
	void Save(WordWriter& words) const override {
		words.Add(open);
		const auto cells = MarkedCells();
		words.Add(int(cells.size()));
		// Gems are saved by cell, as pointers mean nothing after loading. Load looks them up by
		// that cell, so the board must be restored before it.
		for (const int cell : cells) words.Add(cell);
	}
	void Load(WordReader& words) override {
		open = words.Next();
		marked.resize(words.NextCount());
		for (auto*& gem : marked) gem = battle.board.gems.at(words.Next());
	}
	bool LetsThrough(const EnemyHit&) const override { return open; }
	// Of those still on the board: a gem may have been moved into rows that have left since.
	std::vector<int> MarkedCells() const {
		std::vector<int> cells;
		const auto& gems = battle.board.gems;
		// The pointer is compared with those on the board before it is followed, since a gem that
		// has left may no longer exist.
		for (const auto* gem : marked)
			if (std::ranges::count(gems, gem)) cells.push_back(gem->cell);
		return cells;
	}
	void MarkGems() {
		open = false;
		// Of the lower rows: the others may leave with this turn.
		const auto lower = battle.board.LowerGems();
		const std::vector gems(lower.begin(), lower.end());
		marked = battle.random.PickRandomFromList(gems, count, BattleRandom::Attributes);
	}
	void OnGemsCleared(GemsCleared& cleared) {
		// The loop doesn't stop at the first find, so that each cleared gem is also dropped from
		// marked.
		for (auto* gem : cleared.gems) open |= std::erase(marked, gem) > 0;
	}

	int count;
	std::vector<PuzzleGem*> marked;
	bool open = false;
};

// Only healing beyond the team's greatest hit points hurts it.
class EnemyAttributeOverhealOnly : public EnemyShield {
public:
	EnemyAttributeOverhealOnly(Battle& battle, const Numbers&) : EnemyShield(battle, 85, false) {}
	int GetWeakness(int) const override { return Element::none; }

private:
	void Begin(AttachReason reason) override {
		EnemyShield::Begin(reason);
		Listen(battle.events.teamHpChanged, &EnemyAttributeOverhealOnly::OnTeamHpChanged);
		// Takes the first of these skills that the team has; without one pulse stays null, and
		// Strike makes a plain hit instead.
		for (const int id : PulseStrikePartySkill::ids)
			if (!pulse)
				pulse = std::dynamic_pointer_cast<PulseStrikePartySkill>(battle.team.FindPartySkill(id));
		if (pulse) ++pulse->pauses;
	}
	void End() override {
		if (pulse) --pulse->pauses;
	}
	bool LetsThrough(const EnemyHit&) const override { return striking; }
	void OnTeamHpChanged(float change) {
		// The change is added here, so hp must still be the value before it: 950 + 100 with a
		// maxHp of 1000 leaves 50 for the strike. An excess of 0.95 or less starts nothing.
		const float above = battle.team.hp + change - battle.team.maxHp;
		if (change > 0 && above > 0.95f && enemy->IsActive()) Run(Strike(above));
	}
	// The team's own skill for it makes more of it.
	Coroutine Strike(float above) {
		BattleHold hold = battle.TakeHold();
		const Hit hit =
			pulse ? pulse->MakeHit(above) : Hit{.amount = above, .kind = skillHit, .direct = true};
		battle.observer.TeamShot({*enemy, hit, 0.35f});
		co_await Seconds(0.35f);
		// Open just for this hit: there is no co_await before the flag falls again, so the
		// coroutine can't pause with the shield down.
		striking = true;
		battle.rules.ReduceGauge(enemy->TakeHit(hit), *enemy);
		striking = false;
		// Moving the hold hands it on, so it isn't released when this coroutine ends but stays
		// until the defeats are dealt with.
		battle.time.StartCoroutine(battle.rules.ResolveDefeatsThenContinue(std::move(hold), 0));
	}

	std::shared_ptr<PulseStrikePartySkill> pulse;
	bool striking = false;
};
