#pragma once

#include "engine/particles.h"
#include "game/battle/views/battle_cameras.h"

// Something that flies to a local place and is gone. It only shows what the rules do at that time.
class FlightEffect : public BehaviourBase {
public:
	Ref<Particles> trail;
	Ref<EnemyLayer> layer; // on which its goal lies, if that moves with the enemies

	// Lightly over its goal and down onto it.
	void Fly(Vec2 to, float seconds);
	// Draws back and swings out to its side of the screen before it strikes.
	void FlyAside(Vec2 to, float seconds);

private:
	void Follow(Curve x, Curve y, float seconds);
};
