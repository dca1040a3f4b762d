#pragma once

#include "engine/scheduler.h"
#include "game/battle/rules/battle_hold.h"
#include "game/battle/rules/battle_setup.h"
#include "game/battle/rules/combine_skill_entry.h"
#include "game/battle/rules/hit.h"
#include "game/battle/rules/saved_battle.h"

#include <array>
#include <memory>
#include <span>
#include <vector>

class Battle;
class CountdownStatus;
class EnemyInstance;
class PassiveSkill2;
class PlayerMonsterInstance;
enum class Danger;

// Something an enemy left on the field.
struct FieldDrop {
	Drop drop;
	int enemySlot = 0; // place in the wave of the enemy that left it
};

// Members, enemies, waves, attacks and the team's hit points.
class BattleController {
public:
	static constexpr int enemySlotCount = 8, panelSize = 4;
	static constexpr float countUpDuration = 0.46f; // of the members' numbers

	explicit BattleController(Battle&);
	~BattleController();

	// With what was saved, if the battle was interrupted.
	void BeginBattle(std::unique_ptr<SavedBattle>);

	// Between turns: its relief comes in its place, charged, until the floor ends. What the member's skills
	// still do for the team ends; everything else goes on, and the enemies hear nothing of it.
	void Relieve(PlayerMonsterInstance&);

	// --- Charge: from cleared gems to the members' attacks and the turn's healing.
	// `centre` is the column and row from which the charge flies.
	void ChargeFromMatch(
		int gemCount, int enhancedCount, int element, Vec2 centre, bool large, float factor, float extra);
	// For extra elements that skills make.
	void ChargeFromMatchQuick(
		int gemCount, int enhancedCount, int element, Vec2 centre, bool large, float factor, float extra);
	void FinishCombo();
	void AddTurnRecovery(float amount);

	// --- The turn
	void BeginTeamAttack();
	void QueueActingEnemy(EnemyInstance& enemy) { actingEnemies.push_back(&enemy); }
	void ForgetTurn();
	void CountStatusesDown();

	// --- Hits on enemies. Those of the first group only book the damage on shownHitPoints, so that the next
	// attacker of the turn knows who is spoken for.
	float ComputeDamage(const Hit&, EnemyInstance&) const;
	// On the enemy the player has picked, or on the best one when that is spoken for. Returns who takes it,
	// if any.
	EnemyInstance* DamageTarget(const Hit&);
	EnemyInstance* DamageBestTarget(const Hit&);
	void DamageEnemyDirect(EnemyInstance&, const Hit&);
	void DamageAllEnemies(const Hit&);
	void ReduceGauge(float amount, EnemyInstance&);

	// Lands a quarter of a second later. After a normal hit the member's attack of this turn is gone.
	void ShootEnemyWith(EnemyInstance&, const Hit&);

	// At once, as a skill. The battle goes on when those who fall have fallen.
	void HitAllEnemies(const Hit&);
	void HitAllEnemiesEach(std::span<const float> amounts, Hit);
	// One after the other.
	void HitEnemiesInTurn(Hit);
	// The picked enemy or the best one. Returns the damage, 0 without a target.
	float HitTarget(Hit);

	// --- Hits on the team and its hit points
	void EnemyShootsTeam(EnemyInstance&, float extraFlight = 0);
	void EnemyShootsTeamWith(EnemyInstance&, float amount, float extraFlight = 0);
	// `amount` below 0 hurts.
	void HitTeam(float amount, EnemyInstance*, int element, bool real);
	// The only road to the team's hit points.
	void ChangeTeamHp(float change, bool forced);
	// In whole points. Nobody answers it as a hit, but it is seen like one.
	void DamageTeamDirect(float change);
	Danger DangerFrom(EnemyInstance&) const;
	void UpdateDangerMarks();

	// --- The wave
	bool IsLastActiveEnemy(const EnemyInstance&) const;
	// Whether somebody is left to fight, or will be when it has changed its form.
	bool IsAnyEnemyLeft() const;
	EnemyInstance* FindEnemyInSlot(int slot) const;
	// The others, who only hide, fall for good.
	void MarkForRealDefeat(const EnemyInstance&);
	void RemoveEnemy(EnemyInstance&, bool checkWaveEnd);
	void ReplaceEnemy(EnemyInstance&);
	void SyncShownHitPoints();
	void CheckWaveEnd();
	void CheckWaveEndNow();
	// For a skill that kept the wave from ending.
	void FinishWave();
	void AdvanceWave();
	Coroutine ResolveDefeatsThenContinue(BattleHold, float seconds);
	// Coins of a defeated enemy, and what it drops.
	void TakeReward(const EnemyInstance&);
	// For the last blow; once a wave, and again for a second form.
	void SlowDown(float scale, float seconds);

	// --- The enemy the player has picked
	void PressEnemy(EnemyInstance&); // picks it, or lets go of it
	void AddLock(EnemyInstance&);
	void RemoveLock(const EnemyInstance&);
	void ClearLocks();

	// --- Lasting effects. A fifth one ends the oldest.
	void AddTeamEffect(std::shared_ptr<CountdownStatus>, bool save);
	void AddFieldEffect(std::shared_ptr<CountdownStatus>, bool save);
	CountdownStatus* FindFieldEffect(int skillId) const;
	bool HasTeamEffect(int skillId) const;
	void ClearFieldEffects();
	void ClearStatusPanels();
	void UpdateStatusPanels();

	// --- The end. These are the answers of the player and of the player's purse.
	void PayContinue();
	void OnContinuePaid();
	void OnContinueFailed();
	void ReviveInTutorial();
	void Retreat(int nextScreen);

	void NoteHit(const EnemyInstance&, float damage, const Hit&);

	std::vector<std::shared_ptr<PlayerMonsterInstance>> members; // in slot order, the helper last
	PlayerMonsterInstance* leaderMember = nullptr;
	PlayerMonsterInstance* helperMember = nullptr; // the last one, even if it is no helper
	std::shared_ptr<PassiveSkill2> leaderSkill, helperSkill;
	std::vector<CombineSkillEntry> combineTable;

	std::vector<EnemyInstance*> enemies; // of the running wave
	std::array<std::unique_ptr<EnemyInstance>, enemySlotCount> enemySlots;
	std::vector<EnemyInstance*> actingEnemies; // their countdown ran out
	EnemyInstance* targetEnemy = nullptr;      // picked by the player

	int waveCount = 0;
	int waveIndex = 0; // the running wave, from 1
	bool waveActive = false;
	bool continuePending = false; // the wave was cleared while the team was down
	float enemyPhaseDelay = -1;   // seconds before the enemies count down; below -0.1 none

	int busyCount = 0;                 // sequences that the turn waits for
	int busyAge = 0;                   // raised whenever they are forgotten
	int skillBlockCount = 0;           // above 0 no member can use its skill
	int healBlockCount = 0;            // above 0 matches heal next to nothing
	std::vector<BattleHold> waveHolds; // end with the wave

	bool attacksChanged = false; // by a skill this turn, so the numbers are shown a little longer
	std::array<bool, 6> hitsAllByAttribute{}; // this element's attacks strike every enemy this turn
	std::array<bool, 6> hitsAllBySkill{};     // and only because of a skill
	bool everyColourHitsAll = false;
	float enhancedGemRate = 0.15f;
	float extraHealRate = 0; // healing by matches of the leader pair's elements
	std::array<int, 2> pairElements{-1, -1};
	float turnRecovery = 0;    // healing gathered by this turn's matches
	float recoveryInSight = 0; // what the team has of it, until regeneration has joined it
	int teamShots = 0;         // under way to enemies

	std::vector<std::shared_ptr<CountdownStatus>> teamEffects;  // made by the team's skills
	std::vector<std::shared_ptr<CountdownStatus>> fieldEffects; // made by enemies
	std::vector<FieldDrop> fieldObjects;
	bool dropsCollected = false; // of this wave
	std::vector<Drop> found;     // collected so far
	int coinTotal = 0, dropCount = 0;

private:
	using Panel = std::vector<std::shared_ptr<CountdownStatus>>;

	// By what comes besides, and these attacks.
	bool WouldFell(float harm, const std::vector<EnemyInstance*>& attackers) const;

	void CreateTeam(const SavedBattle*);
	void LookOverTeam();
	void AttachPassiveSkills();
	void DetachPassiveSkills();
	void RestoreTeam(const SavedBattle&);
	static void RestoreCharges(PlayerMonsterInstance&, const SavedMember&);
	void RestoreWhatLasts(const SavedBattle&);
	using EffectAdder = void (BattleController::*)(std::shared_ptr<CountdownStatus>, bool save);
	void RestorePanel(const std::vector<std::vector<int>>& effects, EffectAdder);
	void RestoreSpoils(const SavedBattle&);
	void EndEffectsOf(const PlayerMonsterInstance&);
	void Dismiss(PlayerMonsterInstance& leaving, PlayerMonsterInstance& coming);
	Coroutine BeginWaveAfter(float seconds);
	void BeginWave();
	void ClearLineUp();
	void BuildLineUp();
	void RebuildLineUp(const SavedBattle&);
	Coroutine RevealEnemies();
	Coroutine RaiseEnemiesAppearedAfter(float seconds);
	Coroutine ReleaseAfter(BattleHold, float seconds);

	void Charge(float power, int element, Vec2 centre),
		ChargeRecovery(double power, int element, Vec2 centre);
	void MarkColour(int element, bool large);
	Coroutine ResolveTeamAttack();
	void Strike(PlayerMonsterInstance&, const Hit&);
	Coroutine FinishTeamAttack();
	Coroutine RunEnemyPhase();
	Coroutine EndEnemyPhase();
	bool DefeatFallen();
	Coroutine LandTeamShot(EnemyInstance& enemy, Hit hit);
	Coroutine StrikeEnemyAfter(float seconds, EnemyInstance& enemy, Hit hit);
	void HurtTeam(float change, const EnemyInstance*, int element);
	Coroutine LandEnemyShot(BattleHold, EnemyInstance& enemy, float amount, float flight);

	Coroutine FinishWaveWhenIdle();
	void EndWave();
	Coroutine CollectDrops();
	void FinishFloor();
	Coroutine RunPartyDefeat();
	void OfferContinue();
	Coroutine GoOnAfterContinue();

	void AddEffect(Panel&, std::shared_ptr<CountdownStatus>, bool save);
	static void ClearPanel(Panel&);

	Battle& battle;
	std::vector<std::shared_ptr<PlayerMonsterInstance>> relieved; // who looks at them may go on
	std::unique_ptr<SavedBattle> savedBattle;                     // until the first wave stands again
	bool waveBegun = false;
	bool slowedDown = false;
	bool skipsWalk = false; // the wave had ended when the battle was interrupted
	BattleHold defeatHold;
};
