#pragma once

#include "engine/signal.h"
#include "game/battle/rules/hit.h"

#include <span>
#include <vector>

class ActiveSkill;
class Battle;
class EnemyInstance;
class PuzzleGem;

// In all events: what isn't const may be changed, and whoever raises the event goes on with the change.
// `preview` is a mere prediction: no sound, no flash, and no counter may move.

struct EnemyHitting {
	PlayerMonsterInstance* const attacker; // none: not a member
	float damage;
	const float damageOnEntry;
	const int element;
	EnemyInstance& target;
	bool skipElement;
	const bool preview;
	const HitKind hitKind;
};

struct EnemyHit {
	PlayerMonsterInstance* const attacker;
	float damage;
	float plainDamage; // without the element's factor: the number shown
	const int element;
	EnemyInstance& target;
	const bool preview;
	const HitKind hitKind;
};

// Who can't soften a hit on the team. They add up.
enum TeamHitKind { OrdinaryTeamHit = 0, UncutTeamHit = 2, PastSkillGuards = 4, PastLeaderGuards = 8 };

struct TeamHitSetup {
	float damage; // below 0
	EnemyInstance* const attacker;
	const int element;
	const bool real; // by a living enemy's attack, so it may be answered
	int hitKind;
	bool fixedAmount;
	bool noReaction;
	const bool preview;
};

struct TeamHitIncoming {
	float damage;
	EnemyInstance* const attacker;
	const int element;
	const bool real;
	const int hitKind;
	const bool fixedAmount;
	const bool noReaction;
	const bool preview;
	float drained = 0; // above 0: what it takes besides, which nothing softens or answers
};

struct TeamHpChanging {
	float change;
	const bool forced;
};

struct GemsCleared {
	const int gemCount;
	const int enhancedCount;
	const int element;
	const Vec2 centre; // column and row
	const std::span<PuzzleGem* const> gems;
	float factor; // of the charge
	float extra;  // power for each gem
};

struct EnemyActing {
	EnemyInstance& enemy;
	bool attacks;
	float extraWait;
};

struct EnemyDamageDealt {
	PlayerMonsterInstance* const attacker;
	EnemyInstance& target;
	const float damage;
	const int element;
	const HitKind hitKind;
};

struct EnemyDamageApplying {
	EnemyInstance& target;
	const float damage;
	const int element;
};

struct EnemyStatusApplied {
	EnemyInstance& enemy;
	const int value;
};

// What happens in a battle, for the skills, statuses and attributes that answer it.
class SkillEvents {
public:
	explicit SkillEvents(Battle& battle) : battle(battle) {}

	// A hit on an enemy: before element and defence, then after them.
	Signal<EnemyHitting&> enemyHittingEarly, enemyHittingBase, enemyHitting;
	Signal<EnemyHit&> enemyHit;

	// A hit on the team.
	Signal<TeamHitSetup&> teamHitSetup;
	Signal<TeamHitIncoming&> teamHitIncoming, teamHitIncomingLate, teamHitIncomingLast;
	// Before the hit points change.
	Signal<TeamHpChanging&> teamHpChanging;
	Signal<float> teamHpChanged;

	Signal<> teamAttackStarting;
	// The members' attacks of the turn are known; later ones see what the earlier made of them.
	Signal<> teamAttackComputed, teamAttackComputedSecond, teamAttackComputedThird, teamAttackComputedFourth;

	Signal<> moveStarted;              // the first cell was entered
	Signal<GemsCleared&> gemsCleared;  // one group; its gems still stand in their cells
	Signal<> clearingFinished;         // before the new gems come
	Signal<> turnStarted;              // not for the first turn of a wave, which has begun already
	Signal<float&> teamAttackFinished; // all hits landed; the wait may be raised
	Signal<> enemyPhaseStarted;
	Signal<EnemyActing&> enemyActing;
	Signal<EnemyDamageDealt&> enemyDamageDealt;
	Signal<EnemyDamageApplying&> enemyDamageApplying; // before the hit points drop
	Signal<ActiveSkill&> activeSkillUsed;             // before its effect
	Signal<> waveStarted;
	Signal<bool&> waveCleared; // true: handled, the wave goes on
	Signal<> battleCleared;    // the end, before eventsClearing
	Signal<> eventsClearing;
	Signal<EnemyStatusApplied&> enemyStatusApplied;
	Signal<> moveEnded; // before the first match is looked for
	Signal<> enemiesAppeared;
	Signal<> teamRevived;
	Signal<> waveSetupFinished; // right after waveStarted

	void RaiseEnemyHitting(EnemyHitting&);
	// The four events of a hit on the team; what is left is the damage.
	float RaiseTeamHit(TeamHitSetup);
	// What is left of the change.
	float RaiseTeamHpChange(float change, bool forced);
	void RaiseTeamAttackComputed();
	// Tells everybody, then forgets all subscribers.
	void ClearEvents();

	// Outside a running turn every hit counts as primary.
	bool IsPrimaryHit(HitKind) const;

	// Multiplies the turn's attack of the members of two elements, or at some places of the team, as far as
	// gems of their element were cleared.
	void BoostAttackingElements(float factor, PlayerMonsterInstance* owner, int a, int b);
	void BoostMembersAt(float factor, std::span<const int> positions, PlayerMonsterInstance* owner);

private:
	template <class Chosen> void Boost(float factor, PlayerMonsterInstance* owner, Chosen);

	Battle& battle;
};
