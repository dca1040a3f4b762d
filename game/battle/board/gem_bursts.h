#pragma once

#include "engine/atlas.h"
#include "engine/particles.h"

#include <array>

// What flies about when gems break: pieces of their faces, sparks and rings. Places are in the design space.
class GemBursts : public Renderer {
public:
	std::shared_ptr<Atlas> gems;
	Ref<Particles> sparks;

	void Break(Vec2 place, std::string_view face, Colour);
	void Ring(Vec2 place, float size, Colour); // around a whole group
	void Twinkle(Vec2 place);

	void Update() override;
	void Paint(Painter&) const override;

private:
	struct Piece {
		Vec2 place, velocity;
		float angle, spin, left;
		std::array<Vec2, 4> corners, uvs; // the corners counted from its middle
	};
	void Emit(Vec2 place, Colour, int count);

	std::vector<Piece> pieces;
};
