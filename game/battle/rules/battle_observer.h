#pragma once

#include "game/battle/rules/hit.h"

#include <array>
#include <span>
#include <string_view>

class ActiveSkill;
class EnemyInstance;
class PuzzleGem;
struct FieldDrop;

struct GemSwap {
	const PuzzleGem& dragged;
	const PuzzleGem& crossed; // now where the dragged one was
	int from, to;             // cells of the dragged gem
	bool lastOfStep;          // false: a quick finger passes over it
};

struct GemChange {
	const PuzzleGem& gem; // has its new face already
	int oldKind, oldLevel;
};

struct GemFall {
	const PuzzleGem& gem; // stands in its new cell already
	int fromRow;          // below 0 above the board
};

struct GroupClear {
	std::span<PuzzleGem* const> gems;
	int kind, enhancedCount;
	int comboCount; // this group included
	bool large;
	Vec2 centre;   // column and row
	float seconds; // until its gems are gone
};

struct ShotAtEnemy {
	const EnemyInstance& enemy;
	const Hit& hit;
	float seconds;                       // until it lands
	const EnemyInstance* from = nullptr; // a confused one strikes another
};

struct HitOnEnemy {
	const EnemyInstance& enemy; // hit points as they are now
	const Hit& hit;
	float shown, damage; // without and with the element's factor
	bool first;          // of this turn on this enemy: the large effect
};

struct ShotAtTeam {
	const EnemyInstance& enemy;
	float amount; // below 0 hurts
	int element;
	float seconds;
};

// The names of all effects, and what they tell besides.
inline constexpr std::array<std::string_view, 23> effectNames{
	"enemyAction",   // enemy, element: it does something else than attack
	"element",       // enemy, element: which it takes now
	"absorb",        // enemy, element: it feeds on gems that were cleared
	"bind",          // enemy, member, amount: for so many turns
	"drain",         // enemy, member: the charge of its skill is gone
	"deathStrike",   // enemy, element: its last blow, at the team
	"rise",          // enemy, element: stronger than before
	"revive",        // enemy: brings another back, or is brought back
	"shield",        // enemy: a hit hardly hurts it
	"shieldBreak",   // enemy: hits hurt it now
	"strangeBoard",  // enemy, amount: 1 on, 0 off
	"turnsLeft",     // amount: until the floor must be cleared
	"limit",         // it was not
	"show",          // member, element: a skill that does nothing else
	"strikeAll",     // member, element: a skill strikes all enemies
	"gemBurst",      // cell, element, seconds: until another gem is there
	"sacrifice",     // member, seconds: until the team pays
	"heal",          // amount, seconds: until the team has it; an enemy may give it
	"leech",         // enemy, seconds: until the team has what the enemy loses
	"waitingStreak", // member, amount: the factor for its next attack has grown
	"charge",        // enemy, member, seconds: until the skill is ready, which the enemy gives
	"feast",         // enemy, seconds: until it has what its hit has taken from the team
	"stance",        // enemy, element: it fights in another way now
};

// Something that a skill, status or attribute shows, by name. Whoever it belongs to may be missing.
struct BattleEffect {
	std::string_view name;
	int element = Element::none;
	const EnemyInstance* enemy = nullptr;
	const PlayerMonsterInstance* member = nullptr;
	int cell = -1;
	float seconds = 0;
	float amount = 0;
};

enum class DefeatManner { Falls, ChangesForm, Hides, HidesAtOnce };

// Sees everything that happens in a battle, at the moment it happens. It never changes a number, and no rule
// waits for it; what it doesn't hear of here can be read from the battle at any time. This one sees nothing.
class BattleObserver {
public:
	virtual ~BattleObserver() = default;

	// --- Input. The player may touch gems, enemies and members, or may not.
	virtual void InputChanged(bool /*free*/) {}

	// --- Board
	// New in its cells, to be shown diagonal by diagonal in this time.
	virtual void BoardRevealed(float /*seconds*/) {}
	virtual void GemPicked(const PuzzleGem&) {}
	// The first cell was entered: the time runs.
	virtual void MoveStarted(float /*seconds*/) {}
	virtual void GemSwapped(const GemSwap&) {}
	virtual void GemDropped(const PuzzleGem&) {}
	virtual void MoveEnded() {}
	virtual void GroupCleared(const GroupClear&) {}
	virtual void GemsFalling(std::span<const GemFall>, float /*seconds*/) {}
	// A skill or attribute turned it into another; hidden for half a second while that is shown.
	virtual void GemConverted(const GemChange&) {}
	// Redraw its face.
	virtual void GemChanged(const PuzzleGem&) {}
	virtual void BoardDimmed() {}
	virtual void BoardBrightened() {}
	// Whoever dimmed it.
	virtual void DimReset() {}
	virtual void BoardCollapsed() {}
	// With other gems.
	virtual void BoardRestored(float /*seconds*/) {}
	virtual void RowsChanged(int /*rowCount*/) {}

	// --- Team
	virtual void MemberCharged(const PlayerMonsterInstance&, int /*element*/, Vec2 /*centre*/) {}
	virtual void RecoveryCharged(float /*amount*/, int /*element*/, Vec2 /*centre*/) {}
	// The healing gathered by this turn's matches; 0: paid out.
	virtual void TurnRecoveryChanged(float /*total*/) {}
	// Its turn's attack is another; count up to it.
	virtual void AttackChanged(const PlayerMonsterInstance&, float /*seconds*/) {}
	virtual void AttackTaken(const PlayerMonsterInstance&) {}
	virtual void MemberTouched(const PlayerMonsterInstance&) {}
	virtual void MemberMarked(const PlayerMonsterInstance&, bool /*on*/) {}
	virtual void SkillChargeChanged(const PlayerMonsterInstance&) {}
	virtual void SkillReady(const PlayerMonsterInstance&) {}
	// Its picture, then for special members the cut-in; the effect comes after `seconds`.
	virtual void SkillStarted(const PlayerMonsterInstance&, const ActiveSkill&, float /*seconds*/) {}
	virtual void SkillFinished(const PlayerMonsterInstance&) {}
	// Another has come in its place.
	virtual void MemberRelieved(
		const PlayerMonsterInstance& /*leaving*/, const PlayerMonsterInstance& /*coming*/) {}
	// Before anything is capped; hit points as they are now.
	virtual void TeamHpChanged(float /*change*/) {}
	virtual void TeamDodged() {}

	// --- Attacks
	virtual void ComboFinished(int /*comboCount*/) {}
	virtual void TeamShot(const ShotAtEnemy&) {}
	virtual void EnemyHit(const HitOnEnemy&) {}
	virtual void TeamAttackFinished() {}
	virtual void EnemyActing(const EnemyInstance&) {}
	virtual void EnemyShot(const ShotAtTeam&) {}
	// An enemy's hit arrives, `damage` below 0; the label sums them up until HitsShown.
	virtual void TeamHit(float /*damage*/, const EnemyInstance*, int /*element*/) {}
	virtual void HitsShown() {}
	virtual void PlayerTurnStarted() {}

	// --- Enemies
	virtual void EnemyHealed(const EnemyInstance&, float /*amount*/) {}
	// 0: it will act in this phase.
	virtual void CountdownChanged(const EnemyInstance&, int /*turns*/) {}
	virtual void EnemyDefeated(const EnemyInstance&, DefeatManner) {}
	virtual void EnemyRemoved(const EnemyInstance&) {}
	// In its second form, to be shown in this time.
	virtual void EnemyReplaced(const EnemyInstance&, float /*seconds*/) {}
	virtual void EnemyRevived(const EnemyInstance&, float /*seconds*/) {}
	// Another element, numbers or looks.
	virtual void EnemyChanged(const EnemyInstance&) {}
	virtual void EnemyStatusesChanged(const EnemyInstance&) {}
	virtual void DangerChanged(const EnemyInstance&) {}
	virtual void AttributeMarkChanged(const EnemyInstance&) {}
	virtual void TargetChanged(const EnemyInstance*) {}

	// --- What battle_signs.h tells of may be different now.
	virtual void SignsChanged() {}

	// --- Panels of lasting effects
	virtual void PanelsChanged() {}

	// --- Waves
	// The enemies stand in their places, still unseen unless the battle was resumed.
	virtual void WaveBuilt() {}
	virtual void EnemyAppearing(const EnemyInstance&, float /*seconds*/) {}
	virtual void EntranceFinished() {}
	// A new battle's last wave has its entry; a resumed one has only its music.
	virtual void LastWaveStarted(bool /*resumed*/) {}
	virtual void DropSpawned(const FieldDrop&) {}
	virtual void DropCollected(const FieldDrop&) {}
	virtual void CoinsChanged() {}
	// On the way to the next wave; `boss` is the last of several.
	virtual void WaveAdvancing(bool /*boss*/, float /*seconds*/) {}

	// --- End
	virtual void FloorCleared() {}
	virtual void TeamDefeated() {}
	virtual void TeamRevived() {}

	// --- Skills, statuses and attributes
	virtual void PlaySound(std::string_view /*name*/) {}
	virtual void ShowEffect(const BattleEffect&) {}
};
