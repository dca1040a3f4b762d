#pragma once

#include "game/battle/rules/battle_observer.h"
#include "game/battle/views/battle_cameras.h"
#include "game/battle/views/stage/enemy_body.h"

#include <array>

class BoardButton;
class Digits;
class GaugeBar;
class GroupFader;
class HitNumbers;
class Shards;
class WishView;
struct EnemyTerms;

// One enemy: its body stands in the landscape, and what the player must know of it hangs before it on the
// board's plane. Its place there is between its feet.
class EnemyView : public BehaviourBase {
public:
	Ref<BoardButton> button;
	bool isWarded = false; // another enemy protects all of them

	// `scale` is pixels to one of its width and height.
	void Build(const EnemyInstance&, float scale, BattleCameras&);
	const EnemyInstance& Enemy() const { return *enemy; }
	EnemyBody& Body() const { return *body; }
	float Middle() const; // of its body, above its feet

	void Hide();
	void Appear(float seconds);
	void HideSigns(float seconds);
	void ShowHit(const HitOnEnemy&);
	void ShowHealing(float amount);
	// A hit that came through has broken its shield. It stands again when the player may act.
	void MendShield();
	// Many hits of one element at a time show one burst.
	bool MayBurst(int element);

	void Refresh(float seconds = 0); // all there is
	void RefreshCountdown(int turns);
	void RefreshStatuses();
	void RefreshMarks();
	void RefreshWish();
	// Clear of the row of signs, which ends there.
	void PlaceWish(float signsEnd);
	// Its sign, large above it: it does what that tells.
	void ShowAction();
	// It takes this one.
	void ShowElement(int element);
	void ShowPicked(bool);
	// How this element does against it.
	void ShowArrow(int element);
	void HideArrow();

	void OnDestroy() override;

	struct StatusSlot {
		Ref<Sprite> icon;
		Ref<Digits> count;
	};
	Ref<HitNumbers> numbers;
	Ref<GaugeBar> gauge;
	Ref<Digits> turnsLabel;
	std::array<StatusSlot, 4> slots;
	Ref<Sprite> danger, mark, pick, arrow; // while they are seen
	Ref<WishView> wish;

private:
	void RefreshGauge(float seconds);
	void RefreshStates(), RefreshStack();
	void AddMadeGem(const EnemyTerms&);
	bool IsShielded() const;
	void PopUp(Sprite&);
	void AddStatusSlots(), AddRing();

	const EnemyInstance* enemy = nullptr;
	Ref<EnemyBody> body;
	Ref<GroupFader> signs;          // all that comes and goes with the enemy
	Ref<Shards> shards;             // of its mark
	std::vector<Ref<Sprite>> stack; // behind its mark
	Ref<Sprite> turnsPlate, gem;
	float halfWidth = 0;
	bool isShieldBroken = false;
	std::array<double, Element::count> lastBurst{};
};
