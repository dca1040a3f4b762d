#include "game/battle/board/gem_bursts.h"

#include "engine/engine.h"
#include "engine/painter.h"
#include "game/battle/views/battle_layout.h"
#include "game/ui/look.h"

namespace {

constexpr int lines = 3; // of pieces, across and down
constexpr float lifetime = 0.5f, gravity = 1500, push = 330, jitter = 0.3f;
constexpr float ringTime = 0.35f;

Vec3 Local(Vec2 place, float depth = 0) { return {place.x, -place.y, depth}; }

} // namespace

// The face is cut along a crooked grid, and every piece flies away from the middle.
void GemBursts::Break(Vec2 place, std::string_view face, Colour colour) {
	Emit(place, colour, 5);
	const Atlas::Cell* picture = gems->Find(face);
	if (!picture) return;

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
	const Vec2 centre = Local(place);
	for (int column = 0; column < lines; ++column) {
		for (int row = 0; row < lines; ++row) {
			const std::array<Vec2, 4> corners{
				grid[column][row], grid[column][row + 1], grid[column + 1][row + 1], grid[column + 1][row]};
			const Vec2 middle = (corners[0] + corners[1] + corners[2] + corners[3]) / 4.0f;
			const Vec2 away = middle - 0.5f;
			Piece piece{.place = centre + away * BattleLayout::cell,
				.velocity =
					away * 2.0f * push * random.Range(0.7f, 1.5f) + Vec2(0, random.Range(60.0f, 260.0f)),
				.angle = 0,
				.spin = random.Range(-9.0f, 9.0f),
				.left = lifetime * random.Range(0.7f, 1.0f)};
			for (int i = 0; i < 4; ++i) {
				piece.corners[i] = (corners[i] - middle) * BattleLayout::cell;
				piece.uvs[i] = Vec2(picture->uv.x, picture->uv.y) +
							   corners[i] * Vec2(picture->uv.width, picture->uv.height);
			}
			pieces.push_back(piece);
		}
	}
}

void GemBursts::Emit(Vec2 place, Colour colour, int count) {
	sparks->Object().SetLocalPosition(Local(place, -1));
	sparks->colour = colour;
	sparks->Emit(count);
}

void GemBursts::Twinkle(Vec2 place) { Emit(place, {1, 0.97f, 0.75f, 1}, 1); }

void GemBursts::Ring(Vec2 place, float size, Colour colour) {
	auto& ring = GameObject::Create("ring", Object()).Add<Sprite>();
	ring.Show(Engine::Get().resources.Load<Atlas>(Look::shapes), "ring");
	ring.colour = glm::mix(colour, Colour(1), 0.4f);
	ring.Object().SetLocalPosition(Local(place, -2));
	const float scale = size / ring.Size().x;
	ring.Object().SetLocalScale(Vec3(scale * 0.3f));
	Tween(ring).Scale(scale, ringTime);
	Tween(ring).Fade(0, ringTime).Ease(Ease::InSine);
	Destroy(ring.Object(), ringTime);
}

void GemBursts::Update() {
	const float seconds = Time().Delta();
	for (Piece& piece : pieces) {
		piece.velocity.y -= gravity * seconds;
		piece.place += piece.velocity * seconds;
		piece.angle += piece.spin * seconds;
		piece.left -= seconds;
	}
	std::erase_if(pieces, [](const Piece& piece) { return piece.left <= 0; });
}

void GemBursts::Paint(Painter& painter) const {
	if (pieces.empty()) return;
	Quads quads;
	for (const Piece& piece : pieces) {
		const float size = std::min(1.0f, 2.5f * piece.left / lifetime);
		const float c = std::cos(piece.angle) * size, s = std::sin(piece.angle) * size;
		std::array<Vertex, 4> corners;
		for (int i = 0; i < 4; ++i) {
			const Vec2 corner = piece.corners[i];
			const Vec2 at = piece.place + Vec2(corner.x * c - corner.y * s, corner.x * s + corner.y * c);
			corners[i] = {{at, 0}, piece.uvs[i]};
		}
		quads.Add(corners);
	}
	painter.Draw(*gems->SharedMaterial(), gems->Page(), quads.vertices, quads.triangles);
}
