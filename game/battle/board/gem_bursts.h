#pragma once

#include "engine/particles.h"
#include "game/core/behaviour.h"
#include "game/ui/effects/shards.h"

class GemView;

// What flies about when gems break: pieces of their faces, sparks and rings. Places are in the design space.
class GemBursts : public BehaviourBase {
public:
	Ref<Shards> shards;
	Ref<Particles> sparks;

	void Break(const GemView&, Colour);
	void Ring(Vec2 place, float size, Colour); // around a whole group
	void Twinkle(Vec2 place);

private:
	void Emit(Vec3 place, Colour, int count);
};
