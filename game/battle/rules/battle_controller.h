#pragma once

#include "engine/scheduler.h"
#include "game/battle/rules/battle_hold.h"
#include "game/battle/rules/battle_setup.h"
#include "game/battle/rules/hit.h"

#include <array>
#include <memory>
#include <optional>
#include <span>
#include <vector>

class Battle;
class CountdownStatus;
class EnemyInstance;
class PassiveSkill2;
class PlayerMonsterInstance;

// Something an enemy left on the field.
struct FieldDrop {
	Drop drop;
	int enemySlot = 0; // place in the wave of the enemy that left it
};

// Members, enemies, waves, attacks and the team's hit points.
class BattleController {
public:
	static constexpr int enemySlotCount = 8, panelSize = 4;

	explicit BattleController(Battle&);
	~BattleController();

	void BeginBattle();

	// --- Charge: from cleared gems to the members' attacks and the turn's healing.
	// `centre` is the column and row from which the charge flies.
	void ChargeFromMatch(
		int gemCount, int enhancedCount, int element, Vec2 centre, bool large, float factor, float extra);
	// For extra elements that skills make.
	void ChargeFromMatchQuick(
		int gemCount, int enhancedCount, int element, Vec2 centre, bool large, float factor, float extra);
	void FinishCombo();
	void AddTurnRecovery(float amount);

	// --- The turn.
	void BeginTeamAttack();
	void QueueActingEnemy(EnemyInstance&);

	// --- Hits on enemies. Those of the first group only book the damage on shownHitPoints, so that the next
	// attacker of the turn knows who is spoken for.
	float ComputeDamage(const Hit&, EnemyInstance&) const;
	// On this enemy, or on the best one when it is spoken for. Returns who takes it, if any.
	EnemyInstance* DamageEnemy(EnemyInstance&, const Hit&);
	EnemyInstance* DamageBestTarget(const Hit&);
	void DamageEnemyDirect(EnemyInstance&, const Hit&);
	void DamageAllEnemies(const Hit&);
	void ReduceGauge(float amount, EnemyInstance&);

	// Shots land a quarter of a second later. These take the member's attack of this turn with them.
	void ShootEnemy(EnemyInstance&, PlayerMonsterInstance&, HitKind, int element = -1);
	bool ShootAllEnemies(PlayerMonsterInstance&, HitKind, int element = -1);
	void ShootEnemyWith(EnemyInstance&, const Hit&);

	// At once. The wave goes on when what falls has fallen.
	void HitAllEnemies(Hit);
	void HitAllEnemiesEach(std::span<const float> amounts, Hit);
	// The picked enemy or the best one. Returns the damage, 0 without a target.
	float HitTarget(Hit);

	// --- Hits on the team and its hit points.
	void EnemyShootsTeam(EnemyInstance&, float extraFlight = 0);
	void EnemyShootsTeamWith(EnemyInstance&, float amount, float extraFlight = 0);
	// `amount` below 0 hurts.
	void HitTeam(float amount, EnemyInstance*, int element, bool real);
	// The only road to the team's hit points.
	void ChangeTeamHp(float change, bool forced);
	// In whole points, and nobody answers it as a hit.
	void DamageTeamDirect(float change);
	bool WouldKillTeam(EnemyInstance&) const;
	void UpdateDangerMarks();
	void UpdateDangerMark(EnemyInstance&);

	// --- The wave.
	EnemyInstance* FindEnemyInSlot(int slot) const;
	bool HasOtherActiveEnemy(const EnemyInstance&) const;
	bool IsLastActiveEnemy(const EnemyInstance& enemy) const { return !HasOtherActiveEnemy(enemy); }
	int CountActiveEnemies() const;
	bool AreAllEnemiesOutOfPlay() const;
	// Every other enemy falls for good with its next defeat.
	void MarkForRealDefeat(const EnemyInstance&);
	void RemoveEnemy(EnemyInstance&, bool checkWaveEnd);
	void ReplaceEnemy(EnemyInstance&);
	void SyncShownHitPoints();
	void CheckWaveEnd();
	void CheckWaveEndNow();
	void AdvanceWave(bool shown);
	Coroutine ResolveDefeatsAfter(BattleHold, float seconds);
	Coroutine ResolveDefeatsThenContinue(BattleHold, float seconds);

	// --- The enemy the player has picked.
	void PressEnemy(EnemyInstance&); // picks it, or lets go of it
	void AddLock(EnemyInstance&);
	void RemoveLock(const EnemyInstance&);
	void ClearLocks();
	EnemyInstance* GetFirstLivingTarget() const { return targetEnemy; }

	// --- Lasting effects. A fifth one ends the oldest.
	void AddTeamEffect(std::shared_ptr<CountdownStatus>, bool save);
	bool HasTeamEffect(int skillId) const;
	void AddFieldEffect(std::shared_ptr<CountdownStatus>, bool save);
	CountdownStatus* FindFieldEffect(int skillId) const;
	void ClearFieldEffects();
	void ClearStatusPanels();
	void UpdateStatusPanels();

	// --- The end. These are the player's answers, and those of the player's purse.
	void FinishFloor();
	void PayContinue();
	void OnContinuePaid();
	void OnContinueFailed();
	void ReviveInTutorial();
	void Retreat(int nextScreen);

	std::vector<std::shared_ptr<PlayerMonsterInstance>> members; // in slot order, the helper last
	PlayerMonsterInstance* leaderMember = nullptr;
	PlayerMonsterInstance* helperMember = nullptr; // the last one, even if it is no helper
	std::shared_ptr<PassiveSkill2> leaderSkill, helperSkill;

	std::vector<EnemyInstance*> enemies; // of the running wave
	std::array<std::unique_ptr<EnemyInstance>, enemySlotCount> enemySlots;
	std::vector<EnemyInstance*> actingEnemies; // their countdown ran out
	EnemyInstance* targetEnemy = nullptr;      // picked by the player

	int waveCount = 0;
	int waveIndex = 0; // the running wave, from 1
	bool waveActive = false;
	bool continuePending = false; // the wave was cleared while the team was down
	float enemyPhaseDelay = -1;   // seconds before the enemies count down; below -0.1 none

	int busyCount = 0;       // sequences that the turn waits for
	int attackHoldCount = 0; // sequences that the team's attack waits for
	int skillBlockCount = 0; // above 0 no member can use its skill
	int healBlockCount = 0;  // above 0 matches heal next to nothing

	bool attacksChanged = false; // by a skill this turn, so the numbers are shown a little longer
	std::array<bool, 6> hitsAllByAttribute{}; // this element's attacks strike every enemy this turn
	std::array<bool, 6> hitsAllBySkill{};     // and only because of a skill
	bool everyColourHitsAll = false;
	float enhancedGemRate = 0.15f;
	float extraHealRate = 0; // healing by matches of the leader pair's elements
	std::array<int, 2> pairElements{-1, -1};
	float turnRecovery = 0; // healing gathered by this turn's matches
	int teamShots = 0;      // under way to an enemy

	std::vector<std::shared_ptr<CountdownStatus>> teamEffects;  // made by the team's skills
	std::vector<std::shared_ptr<CountdownStatus>> fieldEffects; // made by enemies
	std::vector<FieldDrop> fieldObjects;
	int coinTotal = 0, dropCount = 0;

private:
	friend class BattleState;
	friend EnemyInstance;

	void CreateTeam();
	void AttachLeaderSkills();
	void PrepareWaves();
	void BeginWave();
	void BuildLineUp();
	void BuildAttributes();
	Coroutine BeginWaveAfter(float seconds);
	Coroutine RevealEnemies();
	Coroutine RaiseEnemiesAppearedAfter(float seconds);
	Coroutine PlayLastWaveIntro();
	Coroutine ResumeAttackAfterDelay(BattleHold);

	Coroutine ResolveTeamAttack();
	Coroutine CountAttacksUp();
	void Strike(PlayerMonsterInstance&, float attack, HitKind, int element);
	Coroutine FinishTeamAttack();
	Coroutine RunEnemyPhase();
	Coroutine EndEnemyPhase();
	Coroutine LandTeamShot(EnemyInstance& enemy, Hit hit);
	Coroutine LandEnemyShot(BattleHold, EnemyInstance& enemy, float amount, float flight);
	void Charge(float power, int element, Vec2 centre);
	void MarkColour(int element, bool large);

	Coroutine FinishWaveWhenIdle();
	void FinishWave();
	Coroutine CollectDrops();
	void SpawnDrop(const EnemyInstance&);
	Coroutine RunPartyDefeat();
	void OfferContinue();
	Coroutine EndBattleAfter(float seconds);

	template <class Change> void ForEachPanelEffect(Change);

	Battle& battle;
	BattleHold defeatHold;
	int waveNumber = 0; // raised with every line-up, so that what lands late knows its enemy is gone
};
