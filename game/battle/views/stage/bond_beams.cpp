/*
 * Draws chains of glowing dots in arcs between pairs of enemies. Tie and Guard append beams, which
 * stay until Clear. Update only advances a clock, and Paint works out each light's place from it,
 * so no light keeps a state of its own.
 */
#include "game/battle/views/stage/bond_beams.h"

#include "engine/atlas.h"
#include "engine/engine.h"
#include "engine/painter.h"
#include "game/ui/ui_parts.h"

#include <cmath>
#include <numbers>

namespace {

constexpr int lights = 16;
constexpr float size = 17, rise = 34, travelSeconds = 1.3f;
constexpr Colour love{1, 0.5f, 0.78f, 1}, steel{0.55f, 0.85f, 1, 1};

} // namespace

void BondBeams::Awake() {
	Show(Engine::Get().resources.Load<Atlas>(Look::shapes), "dot");
	OwnMaterial().shader = Shader::Additive;
}

// Twins are told by both.
void BondBeams::Tie(Vec2 one, Vec2 other) {
	if (one.x < other.x) beams.push_back({one, other, love});
}

void BondBeams::Guard(Vec2 guard, Vec2 guarded) { beams.push_back({guard, guarded, steel}); }

void BondBeams::Update() { seconds += Time().Delta(); }

// In an arc, larger in its middle.
void BondBeams::Paint(Painter& painter) const {
	// Runs from 0 to 4/16 of the way, then jumps back. As each fourth light is large, the pattern
	// moved by four places equals the first one, and the jump isn't seen.
	const float shift = std::fmod(seconds / travelSeconds, 1.0f) / lights * 4;
	for (const Beam& beam : beams) {
		for (int i = 0; i < lights; ++i) {
			const float share = std::fmod((float(i) + 0.5f) / lights + shift, 1.0f);
			const float arc = std::sin(share * std::numbers::pi_v<float>);
			const Vec2 place = glm::mix(beam.from, beam.to, share) - Vec2(0, rise * arc);
			const Vec2 middle{place.x, -place.y},
				half(size * (0.45f + 0.55f * arc) * (i % 4 == 0 ? 0.9f : 0.5f));
			painter.DrawQuad(*SharedMaterial(), texture, middle - half, middle + half, uv, beam.colour);
		}
	}
}
