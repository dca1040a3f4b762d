#pragma once

#include "engine/geometry.h"
#include "engine/particles.h"

#include <vector>

// How a picture breaks, and where its pieces fly.
struct Breakage {
	Geometry::Cut cut;
	Interval push{4.3f, 9.3f}; // away from its middle, to the piece's way from there; below 0 into it
	Interval rise{0.6f, 2.4f}; // in its heights a second
	float gravity = 1500, spin = 520, seconds = 0.5f; // it turns by degrees a second
};

// Pieces of broken pictures: they fly apart, tumble and are gone.
class Shards : public Renderer {
public:
	// Breaks what the sprite shows where it stands; to hide the sprite itself is the caller's business.
	void Break(const Sprite&, const Breakage& = {});

	void Update() override;
	void Paint(Painter&) const override;

private:
	struct Piece {
		std::shared_ptr<Texture> texture;
		Vec2 place, velocity;
		float gravity, angle, spin, seconds, left;
		Geometry::Corners corners, uvs; // the corners counted from its middle
		Colour colour;
	};
	std::vector<Piece> pieces;
};
