#pragma once

#include "game/battle/rules/battle_setup.h"
#include "game/battle/views/battle_view.h"

#include <vector>

class Backdrop;
class DropToken;
class EnemyView;
class StageHeader;
class UnitInfoPopup;

// The upper part of the screen: the enemies in their landscape, and all that flies, bursts and drops.
class StageView : public BattleView {
public:
	void Show(Battle&) override;

	void InputChanged(bool free) override { inputFree = free; }
	void GemPicked(const PuzzleGem&) override;
	void GemDropped(const PuzzleGem&) override;

	void MemberCharged(const PlayerMonsterInstance&, int element, Vec2 centre) override;
	void RecoveryCharged(float amount, int element, Vec2 centre) override;
	void TeamShot(const ShotAtEnemy&) override;
	void EnemyHit(const HitOnEnemy&) override;
	void EnemyActing(const EnemyInstance&) override;
	void EnemyShot(const ShotAtTeam&) override;
	void TeamHit(float damage, const EnemyInstance*, int element) override;

	void EnemyHealed(const EnemyInstance&, float amount) override;
	void CountdownChanged(const EnemyInstance&, int turns) override;
	void EnemyDefeated(const EnemyInstance&, DefeatManner) override;
	void EnemyRemoved(const EnemyInstance&) override;
	void EnemyReplaced(const EnemyInstance&, float seconds) override;
	void EnemyRevived(const EnemyInstance&, float seconds) override;
	void EnemyChanged(const EnemyInstance&) override;
	void EnemyStatusesChanged(const EnemyInstance&) override;
	void DangerChanged(const EnemyInstance&) override;
	void AttributeMarkChanged(const EnemyInstance&) override;
	void TargetChanged(const EnemyInstance*) override;

	void WaveBuilt() override;
	void EnemyAppearing(const EnemyInstance&, float seconds) override;
	void LastWaveStarted(bool resumed) override;
	void DropSpawned(const FieldDrop&) override;
	void DropCollected(const FieldDrop&) override;
	void CoinsChanged() override;
	void WaveAdvancing(bool boss, float seconds) override;
	void FloorCleared() override;
	void TeamDefeated() override;
	void TeamRevived() override;

	void PlaySound(std::string_view name) override;
	void ShowEffect(const BattleEffect&) override;

private:
	struct RowPlace {
		float centre, width; // in the design space
	};
	RowPlace PlaceInRow(int slot, const EnemyUnit&) const;
	EnemyView& AddEnemy(const EnemyInstance&);
	EnemyView* Find(const EnemyInstance&) const;
	Vec2 PlaceOf(const EnemyView&) const; // its middle
	Vec2 PlaceOf(const BattleEffect&) const;

	GameObject& Spawn(const char* effect, int element, Vec2 place);
	void Fly(int element, Vec2 from, Vec2 to, float seconds);
	void ThrowCoins(const EnemyView&, int coins);
	void ShakeView(float reach);
	void PlayMusic();
	Coroutine PlayLastWaveIntro();

	Battle* battle = nullptr;
	bool inputFree = false;
	Ref<Backdrop> backdrop;
	Ref<StageHeader> header;
	Ref<UnitInfoPopup> info;
	Ref<GameObject> banners, partyDown;
	Routine falling;
	Vec3 rigHome{0};
	std::vector<Ref<EnemyView>> enemies;
	std::vector<Ref<DropToken>> drops;
};
