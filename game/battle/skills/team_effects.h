/*
 * Changes hits, attacks, healing and new gems for as long as an active skill's effect lasts. An
 * effect hooks itself into the battle in Attach, mostly by listening to events, and does its work
 * when they come. CountDown takes off a turn and calls End at zero, where effects that altered
 * shared state in Attach put it back. Progress that the constructor can't supply goes through
 * SaveState and LoadState, which must write and read the same values in the same order. Attack
 * boosts build on AttackBoostStatus and changes to new gems on GemKindStatus.
 */
#pragma once

#include "game/battle/rules/battle.h"
#include "game/battle/rules/rule_table.h"
#include "game/battle/rules/snapshot.h"
#include "game/battle/rules/status.h"
#include "game/battle/skills/element_conversion.h"
#include "game/battle/skills/match_condition.h"

#include <algorithm>
#include <cmath>

// What active skills leave on the team for some turns. Each reads the numbers of its skill in its
// constructor.

class TeamEffect : public CountdownStatus {
public:
	// turns is a float because it comes straight from the skill's numbers; a fraction is cut off.
	TeamEffect(Battle& battle, int kind, int iconId, float turns) : CountdownStatus(battle) {
		this->kind = kind;
		this->iconId = iconId;
		this->turns = int(turns);
	}

protected:
	static bool IsOfType(const PlayerMonsterInstance& member, const std::vector<int>& types) {
		return std::ranges::find(types, member.stats.type) != types.end();
	}
	// The open-ended tail of a skill's numbers, as whole numbers: {0.1, 3, 2, 5} from index 2
	// gives {2, 5}. There must be at least first numbers, or the range would begin past the end.
	static std::vector<int> List(const Numbers& numbers, int first) {
		return {numbers.begin() + first, numbers.end()};
	}
};

// Takes a fixed share off hits on the team. SoftenBySkill wants the factor that remains, so a
// share of 0.3 is handed over as 0.7.
class DamageCutStatus : public TeamEffect {
public:
	DamageCutStatus(Battle& battle, const Numbers& n) : TeamEffect(battle, 1, 3, n[0]), share(n[1]) {}
	void Attach() override { Listen(battle.events.teamHitIncoming, &DamageCutStatus::OnTeamHit); }

private:
	void OnTeamHit(TeamHitIncoming& hit) { SoftenBySkill(hit, 1 - share); }

	float share;
};

// Hits on the team come to nothing.
class NullifyFieldStatus : public TeamEffect {
public:
	NullifyFieldStatus(Battle& battle, const Numbers& n) : TeamEffect(battle, 17, 151, n[0]) {}
	void Attach() override { Listen(battle.events.teamHitIncoming, &NullifyFieldStatus::OnTeamHit); }

private:
	void OnTeamHit(TeamHitIncoming& hit) { SoftenBySkill(hit, 0); }
};

// The more members of some types, the less the team is hurt.
class DamageGuardStatus : public TeamEffect {
public:
	// The order is share, turns, then any number of types, so the turns are not in front here.
	DamageGuardStatus(Battle& battle, const Numbers& n)
		: TeamEffect(battle, 26, 120, n[1]), share(n[0]), types(List(n, 2)) {}
	void Attach() override { Listen(battle.events.teamHitIncoming, &DamageGuardStatus::OnTeamHit); }

private:
	void OnTeamHit(TeamHitIncoming& hit) {
		// Counted anew for each hit. With a share of 0.05 and four matching members the factor is
		// 0.8; with none it is 1.
		const auto count = std::ranges::count_if(
			battle.rules.members, [this](const auto& member) { return IsOfType(*member, types); });
		SoftenBySkill(hit, 1 - share * float(count));
	}

	float share;
	std::vector<int> types;
};

// A fatal hit leaves the team one hit point, as long as it has a share of them.
class ThresholdFieldStatus : public TeamEffect {
public:
	ThresholdFieldStatus(Battle& battle, const Numbers& n) : TeamEffect(battle, 19, 152, n[0]), ratio(n[1]) {}
	void Attach() override {
		Listen(battle.events.teamHitIncomingLast, &ThresholdFieldStatus::OnTeamHit);
		Listen(battle.events.enemyActing, &ThresholdFieldStatus::OnEnemyActing);
	}

private:
	void OnTeamHit(TeamHitIncoming& hit) { Survive(hit, ratio); }
	// Time to see who has survived what.
	void OnEnemyActing(EnemyActing& acting) { acting.extraWait += 0.3f; }

	float ratio;
};

// Whatever hurts the team hurts all enemies too.
class EffectFieldStatus : public TeamEffect {
public:
	EffectFieldStatus(Battle& battle, const Numbers& n) : TeamEffect(battle, 4, 7, n[0]), share(n[1]) {}
	void Attach() override { Listen(battle.events.teamHitIncomingLate, &EffectFieldStatus::OnTeamHit); }

private:
	void OnTeamHit(TeamHitIncoming& hit) {
		// Harm is a negative number here, so 0 or more leaves nothing to give back. A preview must
		// not strike anybody, as it is no hit yet.
		if (hit.preview || hit.noReaction || !hit.real || hit.damage >= 0) return;
		// The sign is turned for the enemies: damage of -200 at a share of 0.5 strikes for 100.
		Run(StrikeBack(-hit.damage * share));
	}
	Coroutine StrikeBack(float amount) {
		// Taken before the pause, so that the hold covers the delay as well as the strike.
		BattleHold hold = battle.TakeHold();
		co_await Seconds(0.1f);
		// Asked after the pause, since the team may have fallen in the meantime; a fallen team
		// strikes nobody.
		if (battle.team.hp <= 0) co_return;
		Shoot(ActiveEnemies(),
			{.amount = amount, .element = user->stats.element, .attacker = user, .kind = skillHit});
		hold.Release();
	}

	float share;
};

// Heals the team after its attack by the user's recovery times n[1]. It needs no events, as
// OnAttackEnd does all the work.
class RegenerationStatus : public TeamEffect {
public:
	RegenerationStatus(Battle& battle, const Numbers& n) : TeamEffect(battle, 2, 12, n[0]), factor(n[1]) {}
	void Attach() override {}
	void OnAttackEnd(float& wait) override {
		// The wait is shared with other effects, so it is only ever raised: 0.2 becomes 0.7, but
		// 1.2 stays.
		wait = std::max(wait, 0.7f);
		const float amount = user->stats.recovery * factor;
		// Shows the healing in sight together with this amount and clears it in the same step, so
		// that it isn't counted into a later display. Only the amount itself is added to the hit
		// points below.
		battle.observer.TurnRecoveryChanged(std::exchange(battle.rules.recoveryInSight, 0.f) + amount);
		battle.rules.ChangeTeamHp(amount, false);
		battle.observer.TurnRecoveryChanged(0);
	}

private:
	float factor;
};

// Multiplies the turn's attacks.
class AttackBoostStatus : public TeamEffect {
public:
	AttackBoostStatus(Battle& battle, int kind, int iconId, float turns, float factor)
		: TeamEffect(battle, kind, iconId, turns), factor(factor) {}
	void Attach() override {
		Listen(battle.events.teamAttackComputed, &AttackBoostStatus::OnTeamAttackComputed);
	}

protected:
	// Subclasses narrow the boost with these two. IsDue is asked first and can drop it for the
	// whole turn; IsBoosted then picks the members. Left as they are, the whole team is boosted
	// every turn.
	virtual bool IsDue() const { return true; }
	virtual bool IsBoosted(const PlayerMonsterInstance&) const { return true; }

private:
	void OnTeamAttackComputed() {
		if (!IsDue()) return;
		const auto isBoosted = [this](const PlayerMonsterInstance& member) { return IsBoosted(member); };
		if (ScaleAttacks(factor, isBoosted)) battle.observer.PlaySound("skillBoost");
	}

	float factor;
};

// Boosts the whole team. The factor comes before the turns in its numbers, the other way round
// than in TeamBoostFieldStatus.
class TeamScaleFieldStatus : public AttackBoostStatus {
public:
	TeamScaleFieldStatus(Battle& battle, const Numbers& n) : AttackBoostStatus(battle, 10, 112, n[1], n[0]) {}
};

// The user alone attacks harder.
class TeamBoostFieldStatus : public AttackBoostStatus {
public:
	TeamBoostFieldStatus(Battle& battle, const Numbers& n) : AttackBoostStatus(battle, 6, 153, n[0], n[1]) {}

private:
	// Compared by address, so a second member with the same card is not boosted along with the
	// user.
	bool IsBoosted(const PlayerMonsterInstance& member) const override { return &member == user; }
};

// Waits, then boosts its last turn.
class LastTurnScaleFieldStatus : public AttackBoostStatus {
public:
	LastTurnScaleFieldStatus(Battle& battle, const Numbers& n)
		: AttackBoostStatus(battle, 16, 154, n[0], n[1]) {}

private:
	// The running turn is still included in turns: an effect of three turns reads 3, 2 and 1, and
	// boosts at 1.
	bool IsDue() const override { return turns == 1; }
};

// Harder attacks for less damage.
class AttackGuardStatus : public AttackBoostStatus {
public:
	// The order is attack factor, damage factor, turns.
	AttackGuardStatus(Battle& battle, const Numbers& n)
		: AttackBoostStatus(battle, 27, 119, n[2], n[0]), damageFactor(n[1]) {}
	void Attach() override {
		// This sets up the boost itself; without it only the hits on the team would change.
		AttackBoostStatus::Attach();
		Listen(battle.events.teamHitIncoming, &AttackGuardStatus::OnTeamHit);
	}

private:
	// Unlike the share in DamageCutStatus, this is already what remains: 0.7 lets 70 of 100
	// through.
	void OnTeamHit(TeamHitIncoming& hit) { SoftenBySkill(hit, damageFactor); }

	float damageFactor;
};

// Boosts turns in which enough elements attack.
class AttributeFieldStatus : public AttackBoostStatus {
public:
	AttributeFieldStatus(Battle& battle, const Numbers& n)
		: AttackBoostStatus(battle, 23, 155, n[0], n[2]), count(int(n[1])) {}

private:
	bool IsDue() const override {
		const auto& attacking = battle.board.attackingElements;
		// The flags are indexed by element. Index 0 and everything from heal on are left out, so
		// hearts don't help to reach the count. With a count of 3, any three flags set in between
		// are enough.
		return std::count(attacking.begin() + 1, attacking.begin() + Element::heal, true) >= count;
	}

	int count;
};

// For some types of members. Only elements whose own gems were cleared count.
class DelayedEffectStatus : public AttackBoostStatus {
public:
	// The order is turns, factor, three numbers for the condition, then the types.
	DelayedEffectStatus(Battle& battle, const Numbers& n)
		: AttackBoostStatus(battle, 24, 156, n[0], n[1]), condition(int(n[2]), n[3], n[4]),
		  types(List(n, 5)) {}
	void Attach() override {
		AttackBoostStatus::Attach();
		Listen(battle.events.gemsCleared, &DelayedEffectStatus::OnGemsCleared);
	}
	bool CountDown() override {
		// What was cleared counts for one turn only. Without the reset, elements from earlier
		// turns would help to meet the condition in the next one.
		condition.Reset();
		return AttackBoostStatus::CountDown();
	}

private:
	// Only the progress of the condition is written; factor and types come from the constructor.
	void SaveState(WordWriter& words) const override { condition.Save(words); }
	void LoadState(WordReader& words) override { condition.Load(words); }
	void OnGemsCleared(GemsCleared& group) { condition.Count(group); }
	bool IsDue() const override { return condition.IsMet(); }
	bool IsBoosted(const PlayerMonsterInstance& member) const override { return IsOfType(member, types); }

	DistinctElementMatchCondition condition;
	std::vector<int> types;
};

// Scales every normal attack when it lands.
class AttackScaleFieldStatus : public TeamEffect {
public:
	AttackScaleFieldStatus(Battle& battle, const Numbers& n)
		: TeamEffect(battle, 11, 157, n[1]), factor(n[0]) {}
	// Works on the damage of the single hit, so the attack values of the members stay as they are.
	void Attach() override { Listen(battle.events.enemyHitting, &AttackScaleFieldStatus::OnEnemyHitting); }

private:
	void OnEnemyHitting(EnemyHitting& hit) {
		// hitKind is a set of bits: a hit with further kinds counts too, as long as normalHit is
		// among them.
		if (hit.attacker && hit.hitKind & normalHit) hit.damage *= factor;
	}

	float factor;
};

// Grows with every long combo. The first short one turns it into a penalty of four turns.
class GambleFieldStatus : public TeamEffect {
public:
	// Takes no numbers from its skill. endless has to be above 99, because that is how
	// OnTeamAttackComputed knows that the penalty hasn't begun.
	GambleFieldStatus(Battle& battle, const Numbers&) : TeamEffect(battle, 8, 158, endless) {}
	void Attach() override {
		Listen(battle.events.enemyHitting, &GambleFieldStatus::OnEnemyHitting);
		Listen(battle.events.teamAttackComputed, &GambleFieldStatus::OnTeamAttackComputed);
	}
	void End() override {
		TeamEffect::End();
		battle.observer.PlaySound("skillBoost");
	}

private:
	// The sign of the bonus also tells the phase, so this one number brings back both.
	void SaveState(WordWriter& words) const override { words.AddFloat(bonus); }
	void LoadState(WordReader& words) override { bonus = words.NextFloat(); }
	void OnEnemyHitting(EnemyHitting& hit) {
		// A bonus of 0.3 makes 100 into 130, the penalty of -0.3 makes it 70.
		if (hit.attacker) hit.damage *= 1 + bonus;
	}
	void OnTeamAttackComputed() {
		// Each combo of 5 or more adds 0.1, so the ceiling of 0.5 is reached after five of them.
		// Once the bonus is negative, long combos no longer raise it.
		if (battle.board.comboCount >= 5) {
			if (bonus >= 0) bonus = std::min(bonus + 0.1f, 0.5f);
		} else if (turns > 99) {
			// Setting turns to 4 also closes this branch, so further short combos can't prolong
			// the penalty. From here on the ordinary countdown ends the effect.
			bonus = -0.3f;
			turns = 4;
		}
	}

	float bonus = 0;
};

// Members of some types all attack like the strongest of them.
class SharedAttackStatus : public TeamEffect {
public:
	SharedAttackStatus(Battle& battle, const Numbers& n)
		: TeamEffect(battle, 22, 113, n[1]), factor(n[0]), types(List(n, 2)) {
		// The order of these two checks matters, as the second may overrule the first: {5} gets
		// 114, {3} gets 127, and {3, 5} keeps 113. There must be at least one type, since front()
		// needs one.
		if (types.size() == 1) iconId = 127;
		if (types.front() == 5) iconId = 114;
	}
	void Attach() override {
		Listen(battle.events.teamAttackComputedThird, &SharedAttackStatus::OnTeamAttackComputed);
	}

private:
	void OnTeamAttackComputed() {
		std::vector<PlayerMonsterInstance*> sharers;
		float best = 0;
		// The best attack must be known before any is overwritten, hence two passes. Attacks of
		// 300 and 500 with a factor of 1.2 both become 600.
		for (const auto& member : battle.rules.members) {
			if (!IsOfType(*member, types)) continue;
			sharers.push_back(member.get());
			best = std::max(best, member->stats.attackTarget);
		}
		for (auto* member : sharers) {
			member->stats.attackTarget = best * factor;
			member->StartCountUp();
		}
		if (sharers.size() < 2) return;
		battle.observer.PlaySound("skillBoost");
		battle.rules.attacksChanged = true;
	}

	float factor;
	std::vector<int> types;
};

// Remembers the attacks and the healing of its turns, and adds them all to the last one.
class StoredAttackStatus : public TeamEffect {
public:
	StoredAttackStatus(Battle& battle, const Numbers& n) : TeamEffect(battle, 24, 159, n[0]) {
		// One slot for each member, starting at 0 and found by listIndex. LoadState reads as many
		// values as there are slots, so they must exist before it runs.
		attacks.resize(battle.rules.members.size());
	}
	void Attach() override {
		// Adding and remembering hang on separate events: Release acts in the last turn only,
		// Store in each turn.
		Listen(battle.events.teamAttackComputedSecond, &StoredAttackStatus::Release);
		Listen(battle.events.teamAttackComputedFourth, &StoredAttackStatus::Store);
	}

private:
	void SaveState(WordWriter& words) const override {
		for (const float attack : attacks) words.AddFloat(attack);
		words.AddFloat(recovery);
	}
	void LoadState(WordReader& words) override {
		for (float& attack : attacks) attack = words.NextFloat();
		recovery = words.NextFloat();
	}
	void Store() {
		// Attacks are cut to whole numbers before they are added up: 120.7 and 80.9 are kept as
		// 200, not 201.6. Healing is added uncut.
		for (const auto& member : battle.rules.members)
			attacks[member->listIndex] += std::trunc(member->stats.attackTarget);
		recovery += battle.rules.turnRecovery;
	}
	void Release() {
		// Until the last turn the sums only grow. With three turns, attacks of 100 and 150 in the
		// first two add 250 to the member's third.
		if (turns != 1) return;
		for (const auto& member : battle.rules.members) {
			member->stats.attackTarget += attacks[member->listIndex];
			member->StartCountUp();
		}
		if (recovery > 0) battle.rules.AddTurnRecovery(recovery);
		battle.rules.attacksChanged = true;
	}

	std::vector<float> attacks; // by member
	float recovery = 0;
};

// More healing, until a turn without hearts.
class TeamStatBoostStatus : public TeamEffect {
public:
	// The turns are just a number too high to run out; a turn without hearts is what ends the
	// effect. The kind is a parameter so that a subclass can count as another one.
	TeamStatBoostStatus(Battle& battle, const Numbers& n, int kind = 25)
		: TeamEffect(battle, kind, 116, 999999), factor(n[0]) {}
	void Attach() override {
		// Multiplied here and divided in End, so that several such factors can come and go in any
		// order.
		for (const auto& member : battle.rules.members) member->stats.recoveryFactor *= factor;
		Listen(battle.events.gemsCleared, &TeamStatBoostStatus::OnGemsCleared);
	}
	void End() override {
		StopListening();
		for (const auto& member : battle.rules.members) member->stats.recoveryFactor /= factor;
	}
	bool CountDown() override {
		// Reads the mark and clears it for the next turn in one step. If no hearts were cleared,
		// turns is set to 0, and the base class, finding it no longer above 0, calls End.
		if (!std::exchange(healed, false)) turns = 0;
		return TeamEffect::CountDown();
	}

private:
	// Hearts cleared before the battle is saved must still count for that turn after it is
	// restored.
	void SaveState(WordWriter& words) const override { words.Add(healed); }
	void LoadState(WordReader& words) override { healed = words.Next(); }
	void OnGemsCleared(GemsCleared& cleared) {
		if (cleared.element == Element::heal) healed = true;
	}

	float factor;
	bool healed = false;
};

// The same effect under kind 30 instead of 25, so it isn't refused while the other runs. Together
// their factors multiply: 1.5 and 2 give 3.
class TeamStatBonusStatus : public TeamStatBoostStatus {
public:
	TeamStatBonusStatus(Battle& battle, const Numbers& n) : TeamStatBoostStatus(battle, n, 30) {}
};

// Every member's attacks strike all enemies, however few gems were cleared.
class BattleFlagFieldStatus : public TeamEffect {
public:
	BattleFlagFieldStatus(Battle& battle, const Numbers& n) : TeamEffect(battle, 9, 20, n[0]) {}
	// A plain switch, not a counter: with two such effects, the first to end would switch it off
	// for both. That a second one of kind 9 is refused keeps this in order.
	void Attach() override { battle.rules.everyColourHitsAll = true; }
	void End() override { battle.rules.everyColourHitsAll = false; }
};

// Charges all skills by one more turn when its last turn begins.
class TurnFieldStatus : public TeamEffect {
public:
	TurnFieldStatus(Battle& battle, const Numbers& n) : TeamEffect(battle, 20, 160, n[0]) {}
	void Attach() override {}
	bool CountDown() override {
		// Counted down first, so that 1 means the last turn is about to begin. With three turns,
		// the step from 3 to 2 does nothing, the one from 2 to 1 charges, and the one to 0 ends
		// the effect.
		const bool ended = TeamEffect::CountDown();
		if (turns == 1)
			for (const auto& member : battle.rules.members) member->ChargeTurn();
		return ended;
	}
};

// Changes the kinds of new gems.
class GemKindStatus : public TeamEffect {
public:
	using TeamEffect::TeamEffect;
	void Attach() override {
		// The board keeps a function that points to this object, so End must remove it by the
		// number kept in modifier before the object goes away.
		modifier = battle.board.PushModifier([this](std::vector<int>& kinds) { Change(kinds); }, 3);
	}
	void End() override { battle.board.RemoveModifier(modifier); }

private:
	virtual void Change(std::vector<int>& kinds) const = 0;

	int modifier = 0;
};

// Another element comes in place of hearts.
class GemSwapFieldStatus : public GemKindStatus {
public:
	// The element chooses the icon as well: element 2 gets 162.
	GemSwapFieldStatus(Battle& battle, const Numbers& n)
		: GemKindStatus(battle, 12, 160 + int(n[0]), n[1]), element(int(n[0])) {}

private:
	void Change(std::vector<int>& kinds) const override {
		// The list keeps its length, and the element takes over the places that hearts had in
		// addition to its own.
		std::ranges::replace(kinds, Element::heal, element);
	}

	int element;
};

class GemRemoveFieldStatus : public GemKindStatus {
public:
	// The order is the removed gem kind, turns, and the kind of the status itself. As the skill
	// sets the latter, it also decides which other effects this one excludes.
	GemRemoveFieldStatus(Battle& battle, const Numbers& n)
		: GemKindStatus(battle, int(n[2]), 165 + int(n[0]), n[1]), removed(int(n[0])) {}

private:
	// This shortens the list. SpawnComponentPartySkill leaves any list alone that doesn't have
	// exactly six entries, so the length matters to modifiers that come after this one.
	void Change(std::vector<int>& kinds) const override { std::erase(kinds, removed); }

	int removed;
};

// Cleared gems of some elements attack as another one too, or heal.
class BonusTableStatus : public TeamEffect {
public:
	// The order is turns, a number for the conversion, the element in n[2], then the list of
	// elements from n[3] on.
	BonusTableStatus(Battle& battle, const Numbers& n)
		: TeamEffect(battle, 7, 0, n[0]), conversion{List(n, 3), {int(n[2])}, n[1]} {
		// n[2] is used as an index here and must lie between 0 and 6; 2 gives icon 46.
		constexpr std::array icons{0, 47, 46, 48, 49, 50, 145};
		iconId = icons[int(n[2])];
	}
	void Attach() override { Listen(battle.events.gemsCleared, &BonusTableStatus::OnGemsCleared); }

private:
	void OnGemsCleared(GemsCleared& cleared) { conversion.Apply(battle, cleared); }

	ElementConversion conversion;
};

// What hits one enemy hurts all others a little. An attack on several hurts each of them once more, by what
// the others have taken.
class DamageSpreadStatus : public TeamEffect {
public:
	DamageSpreadStatus(Battle& battle, const Numbers& n) : TeamEffect(battle, 5, 9, n[0]), ratio(n[1]) {}
	void Attach() override { Listen(battle.events.enemyDamageDealt, &DamageSpreadStatus::OnDamageDealt); }

private:
	void OnDamageDealt(EnemyDamageDealt& hit) {
		if (!hit.attacker || !(hit.hitKind & normalHit)) return;
		// A sum of 0 means that no Spread is waiting. So the first hit starts one, and those that
		// land during its pause are merely added up. The check must come before dealt grows.
		if (dealt == 0) Run(Spread(*hit.attacker));
		dealt += hit.damage;
		taken[hit.target.slotIndex] += hit.damage;
	}
	Coroutine Spread(PlayerMonsterInstance& attacker) {
		BattleHold hold = battle.TakeHold();
		co_await Seconds(0.15f);
		// Both sums are emptied before anything is struck, so that a hit from now on belongs to a
		// new attack and starts its own Spread.
		const float whole = std::exchange(dealt, 0.f);
		const auto own = std::exchange(taken, {});
		for (auto* enemy : ActiveEnemies()) {
			// With 100 on the first enemy, 50 on the second, none on the third and a ratio of 0.1,
			// they take 5, 10 and 15. An enemy that alone was hit has no others to suffer for and
			// is skipped.
			const float others = whole - own[enemy->slotIndex];
			if (others <= 0) continue;
			// At least 1, so a small share still hurts: 4 at a ratio of 0.1 would be 0.4 and
			// becomes 1.
			const Hit hit{.amount = std::max(others * ratio, 1.f),
				.element = attacker.stats.element,
				.attacker = &attacker,
				.kind = primaryHit | derivedHit,
				.subtractDefence = false,
				.ignoreAttribute = true};
			battle.rules.ReduceGauge(enemy->TakeHit(hit), *enemy);
		}
		hold.Release();
	}

	float ratio, dealt = 0; // by the attack that lands just now
	std::array<float, BattleController::enemySlotCount> taken{};
};

// The members of type 4 lend their attack to the user and keep half of it.
class DamageLinkStatus : public TeamEffect {
public:
	// The action count serves as the key of the loan, so that it can be found again when the
	// effect ends.
	DamageLinkStatus(Battle& battle, const Numbers& n)
		: TeamEffect(battle, 28, 121, n[0]), start(battle.state.actionCount) {}
	void Attach() override { battle.skills.attackLoans[start] = {user, 0.5f, true}; }
	void End() override { battle.skills.attackLoans.erase(start); }

private:
	// A restored effect is built at another action count perhaps, so the key has to be the saved
	// one for End to erase the right loan.
	void SaveState(WordWriter& words) const override { words.Add(start); }
	void LoadState(WordReader& words) override { start = words.Next(); }

	int start; // the action that made it
};

// Strikes at once, or at the end of the turn with what that has dealt. Members of one type attack harder
// while it lasts, and the more there are, the less the team is hurt.
class BoostFieldStatus : public TeamEffect {
public:
	// The order is turns, attack bonus, share, type, deferred, factor, subtractDefence, element.
	// For the two flags, anything but 0 means true.
	BoostFieldStatus(Battle& battle, const Numbers& n)
		: TeamEffect(battle, 15, 172, n[0]), attackBonus(n[1]), share(n[2]), type(int(n[3])), deferred(n[4]),
		  factor(n[5]), subtractDefence(n[6]), element(int(n[7])) {}
	void Attach() override;
	void End() override;

private:
	void Strike(float amount);
	void OnDamageDealt(EnemyDamageDealt&);
	void OnTeamAttackFinished(float& wait);
	// Goes by the members gathered in Attach: three of them at a share of 0.05 give a factor of
	// 0.85.
	void OnTeamHit(TeamHitIncoming& hit) { SoftenBySkill(hit, 1 - share * float(boosted.size())); }

	float attackBonus, share;
	int type;
	bool deferred;
	float factor;
	bool subtractDefence;
	int element;
	float dealt = 0;
	std::vector<PlayerMonsterInstance*> boosted;
};

inline void BoostFieldStatus::Attach() {
	for (const auto& member : battle.rules.members)
		if (member->stats.type == type) boosted.push_back(member.get());
	// Either the strike waits for the end of the team's attack, or it comes now. A restored effect
	// has had its immediate strike already and must not repeat it.
	if (deferred) {
		Listen(battle.events.enemyDamageDealt, &BoostFieldStatus::OnDamageDealt);
		Listen(battle.events.teamAttackFinished, &BoostFieldStatus::OnTeamAttackFinished);
	} else if (!restored) {
		// Stands before the bonus is added below, so the strike uses the user's attack without it.
		Strike(user->Attack() * factor);
	}
	for (auto* member : boosted) member->stats.attack += attackBonus;
	Listen(battle.events.teamHitIncoming, &BoostFieldStatus::OnTeamHit);
}

inline void BoostFieldStatus::End() {
	StopListening();
	// Takes the bonus from the same members that Attach gave it to, so the list must not change in
	// between.
	for (auto* member : boosted) member->stats.attack -= attackBonus;
}

inline void BoostFieldStatus::Strike(float amount) {
	battle.rules.HitAllEnemies(
		{.amount = amount, .element = element, .attacker = user, .subtractDefence = subtractDefence});
}

inline void BoostFieldStatus::OnDamageDealt(EnemyDamageDealt& hit) {
	// Only normal hits are gathered, as the strike is to be measured by what the members' own
	// attacks have dealt.
	if (hit.hitKind & normalHit) dealt += hit.damage;
}

inline void BoostFieldStatus::OnTeamAttackFinished(float&) {
	// Damage of 400 at a factor of 0.5 strikes for 200. Clearing the flag afterwards keeps later
	// turns from striking again; a turn without damage uses the chance up too.
	if (deferred && dealt > 0) Strike(dealt * factor);
	deferred = false;
}
