/*
 * Cuts a sprite's picture into four-cornered pieces and lets them fly, turn and shrink. Break adds
 * to whatever pieces still fly, Update moves them and drops those whose time is up, and Paint
 * draws the rest in this object's space.
 */
#include "game/ui/effects/shards.h"

#include "engine/engine.h"
#include "engine/painter.h"
#include "engine/texture.h"

void Shards::Break(const Sprite& sprite, const Breakage& way) {
	Random& random = Engine::Get().random;
	// The sprite may hang elsewhere in the tree, so its world bounds are brought into this
	// object's units.
	const Bounds bounds = glm::inverse(Object().ToWorld()) * sprite.WorldBounds();
	const Vec2 centre = bounds.centre, size = bounds.size;
	for (const Geometry::Corners& shares : Geometry::Break(way.cut, random)) {
		const auto onPicture = Geometry::MapInto(shares, sprite.PictureUv());
		// Pieces that would show nothing are left out.
		if (!sprite.Picture()->IsVisible(Geometry::Enclosing(onPicture))) continue;

		const Vec2 middle = Geometry::CentroidOf(shares);
		// Shares run from 0 to 1: a piece with its middle at 0.75 across a width of 200 starts 50
		// to the right, and a push of 4.3 gives it 215 units a second.
		const Vec2 away = (middle - 0.5f) * size;
		Piece piece{.texture = sprite.Picture(),
			.place = centre + away,
			.velocity = away * random.Range(way.push.low, way.push.high) +
						Vec2(0, size.y * random.Range(way.rise.low, way.rise.high)),
			.gravity = way.gravity,
			.angle = 0,
			.spin = random.Range(-way.spin, way.spin),
			.seconds = way.seconds,
			.left = way.seconds * random.Range(0.7f, 1.0f),
			.colour = sprite.colour};
		for (std::size_t i = 0; i < shares.size(); ++i) {
			piece.corners[i] = (shares[i] - middle) * size;
			piece.uvs[i] = onPicture[i];
		}
		pieces.push_back(std::move(piece));
	}
}

void Shards::Update() {
	const float seconds = Time().Delta();
	for (Piece& piece : pieces) {
		piece.velocity.y -= piece.gravity * seconds;
		piece.place += piece.velocity * seconds;
		piece.angle += piece.spin * seconds;
		piece.left -= seconds;
	}
	std::erase_if(pieces, [](const Piece& piece) { return piece.left <= 0; });
}

void Shards::Paint(Painter& painter) const {
	const auto material = SharedMaterial();
	for (const Piece& piece : pieces) {
		// Full size until 0.4 of its time is left, then shrinking: at 0.2 it is half as large.
		const float size = std::min(1.0f, 2.5f * piece.left / piece.seconds);
		std::array<Vertex, 4> vertices;
		for (std::size_t i = 0; i < vertices.size(); ++i) {
			const Vec2 at = piece.place + Geometry::RotateAround(piece.corners[i] * size, {}, piece.angle);
			vertices[i] = {{at, 0}, piece.uvs[i], piece.colour};
		}
		painter.Draw(*material, piece.texture, vertices, std::array{0, 1, 2, 0, 2, 3});
	}
}
