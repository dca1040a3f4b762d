#pragma once

#include "engine/render.h"
#include "game/battle/rules/battle_setup.h"
#include "game/battle/views/stage/body_states.h"
#include "game/core/behaviour.h"

#include <algorithm>

// An enemy's picture in the landscape, with all its motions. It breathes while nothing else moves it.
class EnemyBody : public BehaviourBase {
public:
	static constexpr float mostHeight = 212;  // below the header
	static constexpr float breakDelay = 0.4f; // after its fall began

	bool still = false;    // frozen
	int turnsToAttack = 9; // from three on it glows with anger, more and more
	Ref<BodyStates> states;

	// Pictures are square, in an enemy's units; what is much higher than wide would be air.
	static float SideOf(const EnemyUnit& unit) {
		return std::min(std::max(unit.width, unit.height), 1.25f * unit.width);
	}
	void Build(int monster, float side);
	Vec2 Size() const { return size; } // in pixels

	void SetAlpha(float);
	void FadeTo(float alpha, float seconds);
	void Flinch(float force); // 1 for an ordinary hit
	void Lunge();
	// Struck up once more, it breaks, as its element does.
	void Fall(int element);
	// Into white light and out of it, as another.
	void Dissolve(float seconds);
	void Form(float seconds);

	void Update() override;

private:
	void Glow(float from, float to, float seconds);
	void ShowStates();
	void ComeToRest();
	void ShowAnger();

	Ref<Sprite> picture, shadow, anger;
	Ref<Shards> pieces;
	Vec2 size{0};
	Vec3 home{0};
	float breath = 0;
};
