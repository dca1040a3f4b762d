#include "game/ui/effects/shards.h"

#include "engine/engine.h"
#include "engine/painter.h"

namespace {

constexpr int lines = 3; // of pieces, across and down
constexpr float lifetime = 0.5f, gravity = 1500, jitter = 0.3f;
constexpr Vec2 rise{0.6f, 2.4f}, push{4.3f, 9.3f}; // sizes of the picture a second

} // namespace

// The picture is cut along a crooked grid, and every piece flies away from the middle.
void Shards::Break(const Sprite& sprite) {
	Random& random = Engine::Get().random;
	std::array<std::array<Vec2, lines + 1>, lines + 1> grid;
	for (int column = 0; column <= lines; ++column) {
		for (int row = 0; row <= lines; ++row) {
			Vec2 shift{random.Range(-jitter, jitter), random.Range(-jitter, jitter)};
			if (column % lines == 0) shift.x = 0;
			if (row % lines == 0) shift.y = 0;
			grid[column][row] = (Vec2(column, row) + shift) / float(lines);
		}
	}
	const Bounds bounds = sprite.WorldBounds();
	const Vec2 centre = bounds.centre - Object().Position(), size = bounds.size;
	const Rect uv = sprite.PictureUv();
	for (int column = 0; column < lines; ++column) {
		for (int row = 0; row < lines; ++row) {
			const std::array<Vec2, 4> corners{
				grid[column][row], grid[column][row + 1], grid[column + 1][row + 1], grid[column + 1][row]};
			const Vec2 middle = (corners[0] + corners[1] + corners[2] + corners[3]) / 4.0f;
			const Vec2 away = (middle - 0.5f) * size;
			Piece piece{.texture = sprite.Picture(),
				.place = centre + away,
				.velocity =
					away * random.Range(push.x, push.y) + Vec2(0, size.y * random.Range(rise.x, rise.y)),
				.angle = 0,
				.spin = random.Range(-9.0f, 9.0f),
				.left = lifetime * random.Range(0.7f, 1.0f)};
			for (int i = 0; i < 4; ++i) {
				piece.corners[i] = (corners[i] - middle) * size;
				piece.uvs[i] = Vec2(uv.x, uv.y) + corners[i] * Vec2(uv.width, uv.height);
			}
			pieces.push_back(piece);
		}
	}
}

void Shards::Update() {
	const float seconds = Time().Delta();
	for (Piece& piece : pieces) {
		piece.velocity.y -= gravity * seconds;
		piece.place += piece.velocity * seconds;
		piece.angle += piece.spin * seconds;
		piece.left -= seconds;
	}
	std::erase_if(pieces, [](const Piece& piece) { return piece.left <= 0; });
}

void Shards::Paint(Painter& painter) const {
	const auto material = SharedMaterial();
	for (const Piece& piece : pieces) {
		const float size = std::min(1.0f, 2.5f * piece.left / lifetime);
		const float c = std::cos(piece.angle) * size, s = std::sin(piece.angle) * size;
		std::array<Vertex, 4> vertices;
		for (int i = 0; i < 4; ++i) {
			const Vec2 corner = piece.corners[i];
			const Vec2 at = piece.place + Vec2(corner.x * c - corner.y * s, corner.x * s + corner.y * c);
			vertices[i] = {{at, 0}, piece.uvs[i]};
		}
		painter.Draw(*material, piece.texture, vertices, std::array{0, 1, 2, 0, 2, 3});
	}
}
