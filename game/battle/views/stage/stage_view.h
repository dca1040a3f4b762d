#pragma once

#include "game/battle/rules/battle_setup.h"
#include "game/battle/views/battle_view.h"
#include "game/battle/views/stage/volley.h"

#include <vector>

class Backdrop;
class BondBeams;
class CameraMoves;
class DropToken;
class EnemyLayer;
class EnemyView;
class FlightEffect;
class ObjectPool;
class StageHeader;
class UnitInfoPopup;

// The upper part of the screen: the enemies in their landscape, and all that flies, bursts and drops.
class StageView : public BattleView {
public:
	void Show(Battle&) override;

	void InputChanged(bool free) override;
	void WaveBuilt() override;
	void EnemyAppearing(const EnemyInstance&, float seconds) override;
	void LastWaveStarted(bool resumed) override;
	void WaveAdvancing(bool boss, float seconds) override;
	void FloorCleared() override;
	void TeamDefeated() override;
	void TeamRevived() override;

	void CountdownChanged(const EnemyInstance&, int turns) override;
	void EnemyChanged(const EnemyInstance&) override;
	void EnemyStatusesChanged(const EnemyInstance&) override;
	void DangerChanged(const EnemyInstance&) override;
	void AttributeMarkChanged(const EnemyInstance&) override;
	void TargetChanged(const EnemyInstance*) override;
	void SignsChanged() override;
	void PanelsChanged() override { SignsChanged(); }
	void PlayerTurnStarted() override { SignsChanged(); }
	void GemPicked(const PuzzleGem&) override;
	void GemDropped(const PuzzleGem&) override;
	void EnemyDefeated(const EnemyInstance&, DefeatManner) override;
	void EnemyRemoved(const EnemyInstance&) override;
	void EnemyReplaced(const EnemyInstance&, float seconds) override;
	void EnemyRevived(const EnemyInstance&, float seconds) override;

	void SkillStarted(const PlayerMonsterInstance&, const ActiveSkill&, float seconds) override;
	void MemberCharged(const PlayerMonsterInstance&, int element, Vec2 centre) override;
	void RecoveryCharged(float amount, int element, Vec2 centre) override;
	void TeamShot(const ShotAtEnemy&) override;
	void EnemyHit(const HitOnEnemy&) override;
	void EnemyHealed(const EnemyInstance&, float amount) override;
	void EnemyActing(const EnemyInstance&) override;
	void EnemyShot(const ShotAtTeam&) override;
	void TeamHit(float damage, const EnemyInstance*, int element) override;
	void TeamHpChanged(float change) override;
	void TeamDodged() override;

	void DropSpawned(const FieldDrop&) override;
	void DropCollected(const FieldDrop&) override;
	void CoinsChanged() override;

	void PlaySound(std::string_view name) override;
	void ShowEffect(const BattleEffect&) override;

private:
	struct RowPlace {
		float centre; // in the design space
		float scale;  // pixels to one of an enemy's width and height
		Vec2 column;  // from where to where no neighbour stands
	};
	RowPlace PlaceInRow(int slot, const EnemyUnit&) const;
	EnemyView& AddEnemy(const EnemyInstance&);
	EnemyView* Find(const EnemyInstance*) const;
	bool AreAllWarded() const;
	std::string TellWave() const;
	void PlayMusic();
	Coroutine PlayLastWaveIntro();

	// A place in the design space, which may belong to the enemies' layer.
	struct Spot {
		Spot(Vec2 place, bool isOnLayer = false) : place(place), isOnLayer(isOnLayer) {}
		Vec2 place;
		bool isOnLayer;
	};
	Spot SpotOf(const EnemyView&) const; // the middle of its body
	Spot SpotOf(const BattleEffect&) const;
	Vec2 Seen(Spot) const; // now
	Vec2 PlaceOnBoard(Vec2 cell) const;
	GameObject& Spawn(const char* effect, int element, Spot);
	FlightEffect& Shoot(int element, Spot from, Spot to);
	void Fly(int element, Spot from, Spot to, float seconds);
	void FlyAside(int element, Spot from, Spot to, float seconds);
	void ShowActionOf(const BattleEffect&);
	void ShowElementOf(const BattleEffect&);
	void Absorb(const BattleEffect&);
	void StrikeFromDeath(const BattleEffect&);
	void Sacrifice(const BattleEffect&);
	void TieToFallen(const BattleEffect&);
	void StrikeAll(int element);
	void Land(const HitOnEnemy&);

	Battle* battle = nullptr;
	Ref<Backdrop> backdrop;
	Ref<CameraMoves> camera;
	Ref<EnemyLayer> layer;               // enemies, and all that belongs to them
	std::shared_ptr<ObjectPool> numbers; // of hits
	Ref<BondBeams> bonds;
	Ref<StageHeader> header;
	Ref<UnitInfoPopup> info;
	Ref<GameObject> banners, partyDown;
	Routine falling; // of the banner over a team that is down
	std::vector<Ref<EnemyView>> enemies;
	std::vector<Ref<DropToken>> drops;
	int skill = 0;           // that was used last
	Volley volley;           // of the last strike on all …
	double volleyStart = -1; // … which began then
};
