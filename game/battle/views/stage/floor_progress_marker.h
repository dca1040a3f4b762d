#pragma once

#include "engine/render.h"
#include "game/core/behaviour.h"

#include <vector>

// The way through a floor with a halt for each wave, and a paw that shows how far the team has come.
class FloorProgressMarker : public BehaviourBase {
public:
	static constexpr float width = 130;

	void Build(int waveCount); // around the object's place
	void StandAt(int wave);
	void Advance(int wave, float seconds); // walks there; it hops when that is the last one

private:
	float PlaceOf(int wave) const;
	void Mark(int wave);

	std::vector<Ref<Sprite>> halts;
	Ref<GameObject> paw;
};
