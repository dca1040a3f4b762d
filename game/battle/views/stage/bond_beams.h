#pragma once

#include "engine/render.h"

#include <vector>

// Lights that run between enemies who have to do with each other. Places are in the design space.
class BondBeams : public Sprite {
public:
	void Clear() { beams.clear(); }
	void Tie(Vec2 one, Vec2 other);       // twins: to and fro
	void Guard(Vec2 guard, Vec2 guarded); // from the one to the other

	void Awake() override;
	void Update() override;
	void Paint(Painter&) const override;

private:
	struct Beam {
		Vec2 from, to;
		Colour colour;
	};
	std::vector<Beam> beams;
	float seconds = 0;
};
