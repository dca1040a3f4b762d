#pragma once

#include "engine/render.h"

#include <array>

// Pieces of broken pictures: they fly apart, tumble and are gone. Its object is neither turned nor scaled.
class Shards : public Renderer {
public:
	// Breaks what the sprite shows where it stands; to hide the sprite itself is the caller's business.
	void Break(const Sprite&);

	void Update() override;
	void Paint(Painter&) const override;

private:
	struct Piece {
		std::shared_ptr<Texture> texture;
		Vec2 place, velocity;
		float angle, spin, left;
		std::array<Vec2, 4> corners, uvs; // the corners counted from its middle
	};
	std::vector<Piece> pieces;
};
