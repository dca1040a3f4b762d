/*
 * Hooks leader skills into battle events to scale attacks and hits, heal, strike, and change move
 * time or the supply of gems. Begin registers the listeners and can run again after a seal, so
 * values it works out or hands out once are guarded against a second time. What gemsCleared
 * reports is kept in a flag or count until the attack is computed or the clearing ends. Where two
 * skills may stack, they share totals in battle.skills or battle.rules, or let Claim decide which
 * of them acts.
 */
#pragma once

#include "game/battle/rules/snapshot.h"
#include "game/battle/skills/element_conversion.h"
#include "game/battle/skills/leader_skills.h"

#include <algorithm>
#include <cmath>

// Leader skills that change what the team deals, and the player's moves.

// A leader skill that raises all attacks of the turn by a factor of its own.
class TurnBoost : public LeaderSkill {
public:
	using LeaderSkill::LeaderSkill;

protected:
	// A subclass with a Begin of its own must call this one, or its Factor is not asked for.
	void Begin() override { Listen(battle.events.teamAttackComputed, &TurnBoost::OnTeamAttackComputed); }
	// 0: no boost. One by 1 is shown all the same.
	virtual float Factor() = 0;
	virtual bool IsBoosted(const PlayerMonsterInstance&) const { return true; }
	float HpRatio() const { return battle.team.hp / battle.team.maxHp; }

private:
	// Asks for the factor once per event and not once per member, because a subclass may use up a
	// flag or roll a chance in Factor.
	void OnTeamAttackComputed() {
		const float factor = Factor();
		if (factor > 0)
			Boost(factor, [this](const PlayerMonsterInstance& member) { return IsBoosted(member); });
	}
};

// One that may give more time for every move as well.
class TimeBoost : public TurnBoost {
public:
	using TurnBoost::TurnBoost;

protected:
	// A seal takes it from the next turn on, so the running one doesn't get it again.
	void GiveTime(float more) {
		seconds = more;
		Listen(battle.events.turnStarted, &TimeBoost::AddTime);
		// The running turn gets the time at once, unless it had it before. When Begin runs twice
		// in turn 5, lastTurn is already 5 the second time and nothing is added.
		if (lastTurn != battle.state.turnCount) AddTime();
	}

private:
	void AddTime() {
		battle.board.ChangeMoveTime(seconds);
		lastTurn = battle.state.turnCount;
	}

	float seconds = 0;
	int lastTurn = -1; // that got it
};

// Boosts by a fixed factor while the hit points are at or below a share of the maximum. With a
// threshold of 0.5 and a maximum of 1000, 500 still counts and 501 doesn't. The aura uses the same
// share.
class PassiveSkill2LowHealthBoost : public TurnBoost {
public:
	PassiveSkill2LowHealthBoost(Battle& battle, const Numbers& n)
		: TurnBoost(battle), hpThreshold(n[0]), factor(n[1]) {}

private:
	void Begin() override {
		TurnBoost::Begin();
		ShowAuraUpTo(hpThreshold);
	}
	float Factor() override { return battle.team.hp <= battle.team.maxHp * hpThreshold ? factor : 0; }

	float hpThreshold, factor;
};

// Takes the type first and passes the other two numbers on as threshold and factor, so only whom
// it boosts differs from the base.
class PassiveSkill2TypeLowHealthAttack : public PassiveSkill2LowHealthBoost {
public:
	PassiveSkill2TypeLowHealthAttack(Battle& battle, const Numbers& n)
		: PassiveSkill2LowHealthBoost(battle, {n[1], n[2]}), type(int(n[0])) {}

private:
	bool IsBoosted(const PlayerMonsterInstance& member) const override { return member.stats.type == type; }

	int type;
};

class PassiveSkill2MissingHealthBoost : public TurnBoost {
public:
	PassiveSkill2MissingHealthBoost(Battle& battle, const Numbers& n) : TurnBoost(battle), peak(n[0]) {}

private:
	float Factor() override {
		// Less than one missing hit point counts as full health and gives no boost. Below that the
		// factor rises in a straight line: with a peak of 3 and half the hit points left it is 1 +
		// 2 * 0.5 = 2.
		return battle.team.hp > battle.team.maxHp - 1 ? 0 : 1 + (peak - 1) * (1 - HpRatio());
	}

	float peak;
};

// Rolls for its boost each time the team's attack is computed. If desperate, a low chance is
// raised to 0.5 at a tenth of the hit points or less: 0.3 becomes 0.5, while 0.7 stays as it is.
class PassiveSkill2ChanceBoost : public TurnBoost {
public:
	PassiveSkill2ChanceBoost(Battle& battle, const Numbers& n)
		: TurnBoost(battle), chance(n[0]), factor(n[1]), desperate(n[2]) {}

private:
	static constexpr float despair = 0.1f; // of the hit points; the chance is even then

	void Begin() override {
		TurnBoost::Begin();
		if (desperate) ShowAuraUpTo(despair);
	}
	float Factor() override {
		const bool isEven = desperate && battle.team.hp <= battle.team.maxHp * despair;
		return battle.random.RandomChance(isEven ? std::max(chance, 0.5f) : chance, BattleRandom::Skills)
				   ? factor
				   : 0;
	}

	float chance, factor;
	bool desperate;
};

// The fuller the hit points, the stronger.
class PassiveSkill2CubicHealthAttack : public TurnBoost {
public:
	PassiveSkill2CubicHealthAttack(Battle& battle, const Numbers& n) : TurnBoost(battle), peak(n[0]) {}

private:
	// The cube makes the boost fall quickly with the first wounds. With a peak of 5 it is 5 at
	// full health, but only 1 + 0.125 * 4 = 1.5 at half.
	float Factor() override { return 1 + std::pow(HpRatio(), 3.f) * (peak - 1); }

	float peak;
};

// The fewer, the stronger: from nothing at full health over twice at half of it.
class PassiveSkill2LowHealthAttack : public TurnBoost {
public:
	PassiveSkill2LowHealthAttack(Battle& battle, const Numbers& n) : TurnBoost(battle), peak(n[0]) {}

private:
	void Begin() override {
		TurnBoost::Begin();
		ShowAuraUpTo(0.2f);
	}
	float Factor() override {
		const float ratio = HpRatio();
		// The last line would give 1 here, which TurnBoost shows as a boost, so full health has to
		// return 0 instead.
		if (ratio == 1) return 0;
		if (ratio <= 0.2f) return peak;
		if (ratio <= 0.5f) return std::lerp(peak, 2.f, (ratio - 0.2f) / 0.3f);
		return std::lerp(2.f, 1.f, (ratio - 0.5f) / 0.5f);
	}

	float peak;
};

// After a large group, which may have to be of the owner's element.
class PassiveSkill2LargeGroupAttack : public TimeBoost {
public:
	PassiveSkill2LargeGroupAttack(Battle& battle, const Numbers& n)
		: TimeBoost(battle), minCount(int(n[0])), factor(n[1]), ownElementOnly(n[2]), heartsCount(n[3]),
		  requiredType(int(n[4])), extraTime(n[5]), otherFactor(n[6]) {}
	// The flag is set while gems are cleared and used when the attack is computed, so a save
	// between the two has to carry it.
	void SaveState(WordWriter& words) const override { words.Add(triggered); }
	void LoadState(WordReader& words) override { triggered = words.Next(); }

private:
	void Begin() override {
		TurnBoost::Begin();
		Listen(battle.events.gemsCleared, &PassiveSkill2LargeGroupAttack::OnGemsCleared);
		if (extraTime > 0) GiveTime(extraTime);
	}
	void OnGemsCleared(GemsCleared& cleared) {
		// Hearts are let through only with heartsCount, and even then the element test below still
		// applies to them.
		if (cleared.gemCount < minCount || (cleared.element == Element::heal && !heartsCount)) return;
		if (!ownElementOnly || cleared.element == owner->stats.element) triggered = true;
	}
	float Factor() override {
		// Uses up the trigger, so a large group counts for one attack only. Without one,
		// otherFactor applies if it is above 1.
		if (std::exchange(triggered, false)) return factor;
		return otherFactor > 1 ? otherFactor : 0;
	}
	bool IsBoosted(const PlayerMonsterInstance& member) const override {
		// A negative requiredType means that all members are boosted.
		return requiredType < 0 || member.stats.type == requiredType;
	}

	int minCount;
	float factor;
	bool ownElementOnly, heartsCount;
	int requiredType;
	float extraTime, otherFactor;
	bool triggered = false;
};

// Charges with every turn in which nobody attacks, and boosts the next attack.
class PassiveSkill2ChargeAttack : public LeaderSkill {
public:
	PassiveSkill2ChargeAttack(Battle& battle, const Numbers& n)
		: LeaderSkill(battle), factors(n.begin() + 1, n.end()) {
		stackGroup = int(n[0]);
	}
	float GetWaitingFactor() const override { return step > 0 ? factors[step] : 0; }
	void SaveState(WordWriter& words) const override { words.Add(step); }
	void LoadState(WordReader& words) override {
		// A saved step outside the table is brought back into it, since step is used as an index.
		step = std::clamp(words.Next(), 0, int(factors.size()) - 1);
		ShowAura(step > 0);
	}

private:
	void Begin() override {
		// Beginning again loses the charge. The skill whose Claim fails doesn't listen, so it
		// neither charges nor boosts.
		step = 0;
		if (Claim())
			Listen(battle.events.teamAttackComputed, &PassiveSkill2ChargeAttack::OnTeamAttackComputed);
	}
	void OnTeamAttackComputed() {
		const bool anyAttack = std::ranges::any_of(
			battle.rules.members, [](const auto& member) { return member->stats.attackTarget > 0.1f; });
		// A turn without attacks moves one step up and stays at the last one; an attack spends the
		// whole charge. With factors 1, 2, 3, two idle turns lead to step 2, and the next attack
		// is boosted by 3 and goes back to step 0.
		if (!anyAttack)
			step = std::min(step + 1, int(factors.size()) - 1);
		else if (const int charged = std::exchange(step, 0))
			Boost(factors[charged]);
		ShowAura(step > 0);
	}

	// Indexed by step. The first entry belongs to the uncharged state and is not applied, but it
	// must be there, as the last index serves as the upper bound for step.
	std::vector<float> factors;
	int step = 0;
};

// The same up to 16 times, but only for turns that clear something.
class PassiveSkill2WaitingStreak : public LeaderSkill {
public:
	PassiveSkill2WaitingStreak(Battle& battle, const Numbers& n) : LeaderSkill(battle), step(n[0]) {
		stackGroup = int(n[1]);
	}
	// The factor lives in battle.skills, so two of these skills grow and report the same one.
	float GetWaitingFactor() const override { return battle.skills.waitingFactor; }
	void SaveState(WordWriter& words) const override {
		words.AddFloat(battle.skills.waitingFactor);
		words.Add(attacked);
	}
	void LoadState(WordReader& words) override {
		battle.skills.waitingFactor = words.NextFloat();
		attacked = words.Next();
	}

private:
	void Begin() override {
		battle.skills.waitingFactor = 0;
		// Both of two skills listen and add their step, but only the one that claimed boosts.
		// Otherwise the shared factor would be applied twice.
		boosts = Claim();
		Listen(battle.events.turnStarted, &PassiveSkill2WaitingStreak::OnTurnStarted);
		Listen(battle.events.teamAttackComputed, &PassiveSkill2WaitingStreak::OnTeamAttackComputed);
	}
	void OnTurnStarted() {
		if (!battle.board.turnPlayed) return;
		auto& factor = battle.skills.waitingFactor;
		// Judges the turn just played. An attack clears the factor, a turn that matched without
		// one adds a step, and a turn without matches leaves it alone. A step of 4 gives 4, 8, 12
		// and 16, then growth stops.
		if (std::exchange(attacked, false))
			factor = 0;
		else if (factor < 16 && battle.board.matched)
			Grow();
	}
	void Grow() {
		const float factor = battle.skills.waitingFactor += step;
		battle.observer.ShowEffect({.name = "waitingStreak", .member = owner, .amount = factor});
	}
	void OnTeamAttackComputed() {
		const float factor = battle.skills.waitingFactor;
		// Noted even by a skill that doesn't boost. Without its own flag, the second skill would
		// grow the shared factor right after the first had cleared it.
		for (const auto& member : battle.rules.members)
			if (member->stats.attackTarget > 0) attacked = true;
		if (boosts && factor > 0) Boost(factor);
	}

	float step;
	bool boosts = false; // the first of two does it for both
	bool attacked = false;
};

// --- Hits

// The owner's element hurts the enemies it beats far more.
class PassiveSkill2OwnElementAdvantage : public LeaderSkill {
public:
	PassiveSkill2OwnElementAdvantage(Battle& battle, const Numbers& n)
		: LeaderSkill(battle), advantageFactor(n[0]), sameFactor(n[1]) {}

private:
	void Begin() override {
		Listen(battle.events.teamAttackComputed, &PassiveSkill2OwnElementAdvantage::OnTeamAttackComputed);
		Listen(battle.events.enemyHitting, &PassiveSkill2OwnElementAdvantage::OnEnemyHitting);
	}
	void OnTeamAttackComputed() {
		if (battle.board.attackingElements[owner->stats.element]) Announce();
	}
	void OnEnemyHitting(EnemyHitting& hit) {
		const int element = owner->stats.element;
		if (!hit.attacker || hit.element != element) return;
		// Set for every attacker's hit of this element, even when neither factor below applies.
		// PassiveSkill2ElementAdvantage sets it only along with its factor.
		hit.skipElement = true;
		if (hit.target.stats.element == element) hit.damage *= sameFactor;
		if (Element::IsAdvantage(element, hit.target.stats.element)) hit.damage *= advantageFactor;
	}

	float advantageFactor, sameFactor;
};

class PassiveSkill2ElementAdvantage : public LeaderSkill {
public:
	PassiveSkill2ElementAdvantage(Battle& battle, const Numbers& n)
		: LeaderSkill(battle), element(int(n[0])), factor(n[1]) {}

private:
	void Begin() override {
		Listen(battle.events.teamAttackComputed, &PassiveSkill2ElementAdvantage::OnTeamAttackComputed);
		Listen(battle.events.enemyHitting, &PassiveSkill2ElementAdvantage::OnEnemyHitting);
	}
	void OnTeamAttackComputed() {
		if (battle.board.attackingElements[element]) Announce();
	}
	void OnEnemyHitting(EnemyHitting& hit) {
		// Damage without an attacker is left alone, as are hits of other elements.
		if (!hit.attacker || hit.element != element) return;
		if (!Element::IsAdvantage(element, hit.target.stats.element)) return;
		hit.skipElement = true;
		hit.damage *= factor;
	}

	int element;
	float factor;
};

// Members of one type heal the team by a share of what they deal, up to a part of its hit points a turn.
class PassiveSkill2TypeDrain : public LeaderSkill {
public:
	PassiveSkill2TypeDrain(Battle& battle, const Numbers& n)
		: LeaderSkill(battle), type(int(n[0])), rate(n[1]), cap(n[2]), noOverkill(n[3]),
		  doubleOnLastEnemy(n[4]) {}

private:
	void Begin() override {
		Listen(battle.events.enemyDamageDealt, &PassiveSkill2TypeDrain::OnDamageDealt);
		Listen(battle.events.turnStarted, &PassiveSkill2TypeDrain::OnTurnStarted);
	}
	// The total is shared, so what one drain heals leaves less for a second. Both reset it, which
	// does no harm as the turn starts.
	void OnTurnStarted() { battle.skills.drainedThisTurn = 0; }
	void OnDamageDealt(EnemyDamageDealt& hit) {
		if (!(hit.hitKind & normalHit) || !hit.attacker || hit.attacker->stats.type != type) return;
		// With noOverkill, a hit of 500 on a target with 200 hit points counts as 200.
		float amount = noOverkill ? std::min(hit.damage, hit.target.stats.hp) : hit.damage;
		amount *= doubleOnLastEnemy && battle.rules.enemies.size() == 1 ? rate * 2 : rate;
		auto& drained = battle.skills.drainedThisTurn;
		// With a maximum of 1000, a cap of 0.1 and 80 already drained, at most 20 more can be
		// healed this turn.
		amount = std::min(amount, battle.team.maxHp * cap - drained);
		drained += amount;
		// Smaller amounts heal nothing, yet they have been counted towards the cap.
		if (amount >= 1) battle.rules.ChangeTeamHp(amount, false);
	}

	int type;
	float rate, cap;
	bool noOverkill, doubleOnLastEnemy;
};

// --- After the team's attack

class PassiveSkill2TurnEndHeal : public LeaderSkill {
public:
	PassiveSkill2TurnEndHeal(Battle& battle, const Numbers& n) : LeaderSkill(battle), factor(n[0]) {}

private:
	void Begin() override {
		Listen(battle.events.teamAttackFinished, &PassiveSkill2TurnEndHeal::OnAttackFinished);
	}
	void OnAttackFinished(float&) {
		// A turn without a match gives no heal.
		if (!battle.board.matched) return;
		owner->Bounce();
		battle.rules.ChangeTeamHp(owner->stats.recovery * factor, false);
	}

	float factor;
};

// Strikes all enemies, whatever their element.
class PassiveSkill2TurnEndStrike : public LeaderSkill {
public:
	PassiveSkill2TurnEndStrike(Battle& battle, const Numbers& n) : LeaderSkill(battle), factor(n[0]) {}

protected:
	// These three are what a subclass can change: whether to strike at all, whom, and whether
	// defence counts.
	virtual bool IsDue() const { return battle.board.matched; }
	virtual bool IsStruck(const EnemyInstance&) const { return true; }
	virtual bool SubtractsDefence() const { return true; }

private:
	void Begin() override {
		Listen(battle.events.teamAttackFinished, &PassiveSkill2TurnEndStrike::OnAttackFinished);
	}
	void OnAttackFinished(float& wait) {
		if (!IsDue()) return;
		// Raised but not shortened, in case another listener asked for more. The strike itself
		// needs 0.1 + 0.25 seconds up to its sound.
		wait = std::max(wait, 0.6f);
		Run(Strike());
	}
	Coroutine Strike() {
		BattleHold hold = battle.TakeHold();
		co_await Seconds(0.1f);
		auto targets = ActiveEnemies();
		// Chosen after the wait, so a subclass that goes by hit points sees them as they are just
		// before the shot.
		std::erase_if(targets, [this](const EnemyInstance* enemy) { return !IsStruck(*enemy); });
		Shoot(targets, {.amount = owner->Attack() * factor,
						   .element = owner->stats.element,
						   .attacker = owner,
						   .kind = skillHit,
						   .subtractDefence = SubtractsDefence(),
						   .allowZero = SubtractsDefence(),
						   .ignoreAttribute = true});
		// The shots are out by now, and what follows is only the bounce and the sound, so the
		// battle needn't be held for it.
		hold.Release();
		if (targets.empty()) co_return;
		owner->Bounce();
		constexpr float flightSeconds = 0.25f; // it is heard as it lands
		co_await Seconds(flightSeconds);
		battle.observer.PlaySound("strike");
	}

	float factor;
};

// Only those who are nearly done for, and past their defence.
class PassiveSkill2FinishingStrike : public PassiveSkill2TurnEndStrike {
public:
	PassiveSkill2FinishingStrike(Battle& battle, const Numbers& n)
		: PassiveSkill2TurnEndStrike(battle, n), hpThreshold(n[1]) {}

private:
	// Doesn't depend on a match. With nobody below the threshold, the strike ends without a bounce
	// or a sound.
	bool IsDue() const override { return true; }
	bool IsStruck(const EnemyInstance& enemy) const override {
		return enemy.stats.hp <= enemy.stats.maxHp * hpThreshold;
	}
	bool SubtractsDefence() const override { return false; }

	float hpThreshold;
};

// --- Board and moves

class PassiveSkill2ComboRate : public LeaderSkill {
public:
	PassiveSkill2ComboRate(Battle& battle, const Numbers& n) : LeaderSkill(battle), bonus(n[0]) {}
	// Takes back what Begin added, so the two must come in pairs or comboRate drifts.
	void Detach() override {
		LeaderSkill::Detach();
		battle.board.comboRate -= bonus;
	}

private:
	void Begin() override { battle.board.comboRate += bonus; }

	float bonus;
};

// Less time for a move, but harder attacks.
class PassiveSkill2ShortMoveBoost : public TurnBoost {
public:
	PassiveSkill2ShortMoveBoost(Battle& battle, const Numbers& n)
		: TurnBoost(battle), keptShare(n[0]), factor(n[1]), shortest(n[2]) {}
	void Detach() override {
		TurnBoost::Detach();
		battle.board.ChangeMoveTime(removed);
	}

private:
	void Begin() override {
		TurnBoost::Begin();
		// Worked out once and then kept, so that each turn and Detach use the same amount even if
		// usualMoveTime has changed. A usual time of 5 seconds and a kept share of 0.6 give 2
		// seconds.
		if (removed == 0) removed = battle.board.usualMoveTime * (1 - keptShare);
		ShortenMove();
		Listen(battle.events.turnStarted, &PassiveSkill2ShortMoveBoost::ShortenMove);
	}
	void ShortenMove() { battle.board.ChangeMoveTime(-removed, shortest); }
	float Factor() override { return factor; }

	float keptShare, factor, shortest;
	float removed = 0; // seconds, after a seal as many as before
};

// More time, and harder attacks.
class PassiveSkill2MoveTimeAttack : public TimeBoost {
public:
	PassiveSkill2MoveTimeAttack(Battle& battle, const Numbers& n)
		: TimeBoost(battle), factor(n[0]), moreTime(n[1]) {
		attachOrder = 1;
	}

private:
	void Begin() override {
		TimeBoost::Begin();
		GiveTime(moreTime);
	}
	float Factor() override { return factor; }

	float factor, moreTime;
};

// The same by a multiple of the time, which only the first of two adds.
class PassiveSkill2MoveTimeScaledAttack : public TimeBoost {
public:
	PassiveSkill2MoveTimeScaledAttack(Battle& battle, const Numbers& n)
		: TimeBoost(battle), timeFactor(n[0]), factor(n[1]) {
		stackGroup = int(n[2]);
	}

private:
	void Begin() override {
		TimeBoost::Begin();
		// The skill that fails to claim gives no time, but it already listens by now and still
		// boosts the attacks.
		if (!Claim()) return;
		// A usual time of 5 seconds and a factor of 1.5 give 2.5 seconds more. Not worked out
		// again after a seal.
		if (moreTime == 0) moreTime = battle.board.usualMoveTime * (timeFactor - 1);
		GiveTime(moreTime);
	}
	float Factor() override { return factor; }

	float timeFactor, factor;
	float moreTime = 0; // after a seal as much as before
};

// So many cleared gems of an element bring another one back.
class PassiveSkill2ElementGems : public LeaderSkill {
public:
	PassiveSkill2ElementGems(Battle& battle, const Numbers& n)
		: LeaderSkill(battle), needed(int(n[0])), element(int(n[1])), enhanced(n[2]) {}
	// Gems left over from one clearing count towards the next, so the remainder has to be saved.
	void SaveState(WordWriter& words) const override { words.Add(cleared); }
	void LoadState(WordReader& words) override { cleared = words.Next(); }

private:
	void Begin() override {
		Listen(battle.events.gemsCleared, &PassiveSkill2ElementGems::OnGemsCleared);
		Listen(battle.events.clearingFinished, &PassiveSkill2ElementGems::OnClearingFinished);
	}
	void OnGemsCleared(GemsCleared& group) {
		if (group.element == element) cleared += group.gemCount;
	}
	void OnClearingFinished() {
		auto& queue = enhanced ? battle.board.enhancedQueue : battle.board.normalQueue;
		// With 5 needed and 12 cleared, two gems are queued and 2 remain in the count. The needed
		// number must be above 0, or the loop wouldn't end.
		for (; cleared >= needed; cleared -= needed) {
			owner->Bounce();
			++queue[element];
		}
	}

	int needed, element;
	bool enhanced;
	int cleared = 0;
};

// Cleared gems of the element heal a little, too.
class PassiveSkill2ElementPair : public LeaderSkill {
public:
	PassiveSkill2ElementPair(Battle& battle, const Numbers& n) : LeaderSkill(battle), element(int(n[0])) {}
	void Detach() override {
		LeaderSkill::Detach();
		// The slot must be emptied before the rate is updated, because UpdateRate reads both
		// slots.
		battle.rules.pairElements[slot] = -1;
		UpdateRate();
	}

private:
	void Begin() override {
		// A negative entry marks a free slot. The number is remembered so that Detach frees the
		// right one.
		slot = battle.rules.pairElements[0] < 0 ? 0 : 1;
		battle.rules.pairElements[slot] = element;
		UpdateRate();
		Listen(battle.events.gemsCleared, &PassiveSkill2ElementPair::OnGemsCleared);
	}
	// Two of one element add up.
	void UpdateRate() {
		const auto [first, second] = battle.rules.pairElements;
		// One skill alone gives 0.5, and so do two of different elements. Two of the same give 1,
		// and two empty slots 0.
		battle.rules.extraHealRate = first < 0 && second < 0 ? 0 : first == second ? 1 : 0.5f;
	}
	void OnGemsCleared(GemsCleared& cleared) {
		if (cleared.element == element) owner->Bounce();
	}

	int element, slot = 0;
};

// Cleared gems of some elements attack as others, too.
class PassiveSkill2ElementConversion : public LeaderSkill {
public:
	PassiveSkill2ElementConversion(Battle& battle, const Numbers& n) : LeaderSkill(battle) {
		stackGroup = int(n[1]);
		conversion.fraction = n[0];
		// The numbers are the fraction, the stack group, the count of sources, then the sources
		// and after them the targets. From 0.5, 7, 1, 2, 3, 4 the source is 2 and the targets are
		// 3 and 4.
		const std::size_t firstTarget = 3 + std::size_t(n[2]);
		for (std::size_t i = 3; i < n.size(); ++i)
			(i < firstTarget ? conversion.sources : conversion.targets).push_back(int(n[i]));
	}

private:
	void Begin() override {
		Listen(battle.events.gemsCleared, &PassiveSkill2ElementConversion::OnGemsCleared);
	}
	void OnGemsCleared(GemsCleared& cleared) { conversion.Apply(battle, cleared); }

	ElementConversion conversion;
};

// Harder attacks of an element, whose gems come more often.
class PassiveSkill2ElementSpawn : public TurnBoost {
public:
	PassiveSkill2ElementSpawn(Battle& battle, const Numbers& n)
		: TurnBoost(battle), element(int(n[0])), factor(n[1]) {}
	void Detach() override {
		TurnBoost::Detach();
		// The modifier holds a pointer to this skill, so it must not stay on the board after the
		// skill is gone.
		battle.board.RemoveModifier(modifier);
	}

private:
	void Begin() override {
		TurnBoost::Begin();
		modifier = battle.board.PushModifier([this](std::vector<int>& kinds) { AddGems(kinds); }, 0);
	}
	// The first of two skills does it for both. A helper's doesn't do it beside another kind of leader skill.
	void AddGems(std::vector<int>& kinds) const {
		const auto& leader = battle.rules.leaderSkill;
		const auto* first = dynamic_cast<PassiveSkill2ElementSpawn*>(leader.get());
		const auto* second = dynamic_cast<PassiveSkill2ElementSpawn*>(battle.rules.helperSkill.get());
		// Once one skill has added its gems, the list is longer than six and the second returns
		// here. A leader skill of another class stops this one only if it shares the stack group.
		if (kinds.size() != 6 || (leader && !first && leader->stackGroup == stackGroup)) return;

		// A copy, because a vector can't safely insert a range of its own elements into itself.
		const std::vector<int> usual = kinds;
		const auto add = [&](int times, const std::vector<int>& more) {
			for (; times > 0; --times) kinds.insert(kinds.end(), more.begin(), more.end());
		};
		// If the six kinds differ, one skill makes 6 + 12 + 2 = 20 entries, 5 of them its element.
		// Two skills make 6 + 18 + 6 = 30, with 7 for each of two elements, or 10 if they share
		// one.
		add(first && second ? 3 : 2, usual);
		if (first && second)
			add(3, {first->element, second->element});
		else
			add(2, {element});
	}
	float Factor() override { return factor; }
	bool IsBoosted(const PlayerMonsterInstance& member) const override {
		return member.stats.element == element;
	}

	int element;
	float factor;
	int modifier = 0;
};
