#pragma once

#include "engine/scheduler.h"
#include "engine/signal.h"
#include "game/battle/rules/battle_hold.h"
#include "game/battle/rules/hit.h"
#include "game/battle/rules/stat_block.h"

class Battle;
class EnemyStatus;

// When the team would fall: by this enemy's next attack, or by all that comes this turn.
enum class Danger { None, NextAttack, ThisTurn };

// One enemy. The battle has eight of them and fills them anew with every wave; its sequences end then.
class EnemyInstance : public CoroutineHost {
public:
	EnemyInstance(Battle&, int slotIndex);
	~EnemyInstance();

	void Setup(const EnemyUnit&, int slot);
	// Forgets its wave, with all that listened to it.
	void Leave();

	struct Damage {
		float shown; // without the element's factor
		float real;
	};
	// What a hit would do now. Skills may change it, and are told when it is only a prediction.
	Damage ComputeHit(const Hit&, bool preview);
	// The damage done; 0 for an enemy out of play.
	float TakeHit(const Hit&);
	void Heal(float amount);

	// Ends an enemy whose hit points are gone: it falls, turns into its second form, or only hides.
	void Defeat();
	// Brings a hidden enemy back with all its hit points.
	void Revive(BattleHold);
	void HideAsDefeated();
	void HideAsDefeatedQuietly();
	void SwitchToAlternateForm();

	void StartTurn();
	void ArmFirstHit() { firstHitPending = true; }
	// One turn later, once in each countdown.
	void DelayCountdown(bool refresh = true);
	void RefreshCountdown();
	void ShakeLight();

	// Refused while the enemy is out of play. Takes the place of a status of the same kind.
	void AddStatus(std::shared_ptr<EnemyStatus>);
	Coroutine AddStatusAfter(float seconds, std::shared_ptr<EnemyStatus>);
	void RemoveStatus(EnemyStatus&);
	void CountStatusesDown();
	void ClearStatuses();
	// By kind; none: null.
	EnemyStatus* FindStatus(int kind) const;
	bool HasStatus(int kind) const { return FindStatus(kind) != nullptr; }

	void ShowAttributeMark(int id);
	void RemoveAttributeMark();

	Coroutine DefeatAfter(float seconds);
	Coroutine DefeatThenRelease(BattleHold, float seconds);

	// Neither fallen nor about to fall.
	bool IsActive() const { return !outOfPlay && !defeatPending; }
	// As things stand.
	bool StrikesNext() const { return IsActive() && !frozen && stats.turnsToAttack == 1; }
	// The element that hurts it most, if there is one.
	int GetWeakness() const;

	StatBlock stats;
	const int slotIndex; // of the eight
	std::vector<std::shared_ptr<EnemyStatus>> statuses;
	Signal<> onDefeated; // at each defeat; may still decide that the enemy only hides
	Signal<> onFallen;   // for good

	// Hit points that will be left when all hits under way have landed.
	float shownHitPoints = 0;
	bool outOfPlay = true;
	bool defeatPending = false; // its hit points are gone, its defeat still to come
	bool isHidden = false;      // may return; can't be aimed at
	bool hasFallen = false;     // for good; it only fades
	bool fakeDefeat = false;    // its next defeat only hides it
	bool rewardOnDefeat = true; // false: its second form leaves what it carries
	bool diesInOneHit = false;
	bool firstHitPending = true;
	bool elementHeld = false; // its element may not change
	bool frozen = false;      // it neither moves nor acts by its attribute
	bool inSecondForm = false;
	bool changingForm = false;
	bool delayAllowed = true;
	float fadeValue = 0; // how much of it is seen while it hides
	Danger danger = Danger::None;
	int attributeMark = 0; // 0: none

private:
	void End();
	void ApplyDamage(Damage, const Hit&);
	void CheckFallen();
	Coroutine FallThenRemove();
	Coroutine ChangeForm(BattleHold);
	Coroutine FadeBackIn(BattleHold);

	Battle& battle;
};
