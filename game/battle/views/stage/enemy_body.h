#pragma once

#include "engine/render.h"
#include "game/battle/rules/battle_setup.h"
#include "game/battle/views/stage/body_states.h"
#include "game/core/behaviour.h"

#include <algorithm>

class Outline;

// An enemy's picture in the landscape, with all its motions. It breathes while nothing else moves it.
class EnemyBody : public BehaviourBase {
public:
	static constexpr float mostHeight = 212;  // below the header
	static constexpr float breakDelay = 0.4f; // after its fall began

	bool still = false;    // frozen
	int turnsToAttack = 9; // from three on it reddens with anger; before its attack it has a rim as well
	Ref<BodyStates> states;

	// Pictures are square, in an enemy's units; what is much higher than wide would be air.
	static float SideOf(const EnemyUnit& unit) {
		return std::min(std::max(unit.width, unit.height), 1.25f * unit.width);
	}
	void Build(int monster, float side);
	Vec2 Size() const { return size; } // in pixels

	void SetAlpha(float);
	void FadeTo(float alpha, float seconds);
	void Shine(Colour);       // for a moment, all around: something touches it
	void Flinch(float force); // 1 for an ordinary hit
	void Lunge();
	// Struck up once more, it breaks, as its element does.
	void Fall(int element);
	// Bursts where it stands, before it has fallen.
	void Shatter();
	bool IsBroken() const { return isBroken; }
	// Into white light and out of it, as another.
	void Dissolve(float seconds);
	void Form(float seconds);

	void Update() override;

private:
	void Glow(float from, float to, float seconds);
	void ComeToRest();
	void ShowColours();
	Colour Anger();

	Ref<Sprite> picture, shadow;
	Ref<Outline> rim;
	Colour tint{1}; // by its states, and on the way to another one
	Ref<Shards> pieces;
	Vec2 size{0};
	Vec3 home{0};
	float breath = 0;
	bool isBroken = false;
};
