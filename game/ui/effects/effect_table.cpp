/*
 * Holds the effects as rows of a table and plays them by name. PlayEffect finds the row, scales a
 * root to the wanted size and adds the row's glows, its sprays and then whatever its own function
 * builds. ScatterEffect starts many of these over a while within an area, and EffectNames lists
 * the table in its order. Everything an effect adds hangs below its root, so it goes when the root
 * does.
 */
#include "game/ui/effects/effect_table.h"

#include "engine/engine.h"
#include "engine/geometry.h"
#include "engine/particles.h"
#include "game/ui/effects/courses.h"
#include "game/ui/effects/emitters.h"
#include "game/ui/effects/glow.h"
#include "game/ui/effects/motions.h"
#include "game/ui/effects/ribbon.h"
#include "game/ui/ui_parts.h"
#include "platform/log.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <fmt/format.h>

namespace {

// `seconds` is the life of the whole effect, so it must outlast what the row adds. `more` may stay
// null; it is for what glows and sprays can't express, and gets the root already scaled.
struct Row {
	std::string_view name;
	float seconds;
	std::vector<Glow> glows;
	std::vector<Spray> sprays;
	void (*more)(GameObject& root, Colour) = nullptr;
};

// Grows out of its foot, stands for a moment, and goes as it widens.
void AddBeam(GameObject& root, Colour colour) {
	constexpr float height = 9, grow = 0.25f, stand = 0.15f, widen = 0.35f;
	// A wide beam in the colour and a narrow white one as its core. Each is done after 0.25 + 0.15
	// + 0.35 = 0.75 seconds, within the row's one second.
	for (const float width : {2.2f, 0.8f}) {
		Sprite& beam = AddSprite(root, Look::shapes, "dot", 0, 0, 0, Anchor::Lower);
		beam.OwnMaterial().shader = Shader::Additive;
		beam.colour = width < 1 ? Colour(1) : colour;
		GameObject& object = beam.Object();
		// No height at first; with the anchor at the lower edge it then grows upwards only.
		object.SetLocalScale({width, 0, 1});
		const auto end = [&object, width] {
			Tween(object).Scale({2.5f * width, height, 1}, widen).Delay(stand).Ease(Ease::OutCubic);
			Tween(object).Fade(0, widen).Delay(stand).Ease(Ease::OutCubic);
		};
		Tween(object).Scale({width, height, 1}, grow).Ease(Ease::OutCubic).Then(end);
	}
}

// Lights on a ring that opens, turns and closes.
void AddOrbit(GameObject& root, Colour colour) {
	constexpr int count = 6;
	constexpr float radius = 90, come = 0.45f, stay = 0.5f, go = 0.4f;
	for (int i = 0; i < count; ++i) {
		const Vec2 place = Geometry::DirectionOf(360.0f / count * float(i)) * radius;
		Sprite& light = AddSprite(root, Look::shapes, "spark", place.x, place.y);
		light.OwnMaterial().shader = Shader::Additive;
		light.colour = colour;
		// Begins unseen. The light fades in for 0.45 seconds, stays for 0.5 and is gone at 1.35,
		// just before the row's 1.4 are over.
		light.colour.a = 0;
		Tween(light.Object()).Fade(1, come);
		Tween(light.Object()).Fade(0, go).Delay(come + stay);
	}
	Motion::Spin(root, -100);
	// The root already has the size that PlayEffect gave it, so the ring opens and closes in parts
	// of that and not of 1.
	const Vec3 size = root.LocalScale();
	root.SetLocalScale(size * 0.3f);
	Tween(root).Scale(size, come).Ease(Ease::OutBack);
	Tween(root).Scale(size * 0.2f, go).Delay(come + stay).Ease(Ease::InCubic);
}

void AddBolts(GameObject& root, Colour colour) {
	// The speeds serve as directions here, 150 long, one in each sector of 72 degrees.
	for (const Vec3 way : Motion::SpeedsAround(5, 150))
		Bolt::Strike(root, {}, way, colour, Engine::Get().random.Range(0.3f, 0.5f));
}

void AddPuff(GameObject& root, Colour colour) {
	Sprite& puff = AddSprite(root, Look::shapes, "puff_1", 0, 0);
	puff.colour = colour;
	puff.scale = Vec2(2.4f);
	Motion::Tilt(puff.Object(), 180);
	Motion::PlayFrames(puff, {"puff_1", "puff_2", "puff_3", "puff_4", "puff_5", "puff_6"}, 0.06f);
}

// Sparks come for a while, and ever fewer.
void AddFountain(GameObject& root, Colour colour) {
	constexpr Spray spray{.sprite = "spark",
		.count = 0,
		.speed = {260, 420},
		.size = {10, 26},
		.life = {0.5f, 0.9f},
		.gravity = 500,
		.spread = 22,
		.rate = 40};
	GameObject& sparks = AddSpray(root, spray, colour).Object();
	sparks.Add<EmissionTimer>().duration = 0.5f;
	sparks.Add<ParticleAutoDestroy>();
}

// Bands of light, each higher than the one before, sweep half round an upright axis and rise.
void AddWhirl(GameObject& root, Colour colour) {
	constexpr int count = 5;
	constexpr float seconds = 0.8f, radius = 60;
	for (int i = 0; i < count; ++i) {
		Sprite& band = AddSprite(root, Look::shapes, "dot", 0, 0, 0, Anchor::Lower);
		band.OwnMaterial().shader = Shader::Additive;
		const auto sweep = [&band, colour, i](float share) {
			// Each band starts a little later but sweeps equally fast: the first from share 0 to
			// 0.67, the fifth from 0.27 to 0.93, so all are through before the tween ends.
			const float angle =
				glm::radians(-90 + 180 * std::clamp(1.5f * share - 0.1f * float(i), 0.0f, 1.0f));
			band.Object().SetLocalPosition({radius * std::sin(angle), 40 * share - 60, 0});
			band.Object().SetLocalScale({0.3f + std::cos(angle), 2.8f + 0.4f * float(i), 1});
			// The cosine is 0 at both ends of the sweep and 1 in the middle, so a band is unseen
			// while it waits and after it is done, and is widest and brightest in front.
			band.colour = colour * Colour(1, 1, 1, std::cos(angle));
		};
		// Puts the band in its first state at once, so that it isn't seen full and unscaled before
		// the tween's first step.
		sweep(0);
		Tween(band).Value(0, 1, seconds, sweep);
	}
}

// The seconds of a row leave time for its longest particle: embers live up to 1.7 of 1.8, confetti
// up to 2.3 of 2.4. Names have to differ, as the first match is played, and no row may last longer
// than `longest` in ScatterEffect.
const std::vector<Row> rows{
	// Something was touched, or is worth a look.
	{"ring", 0.5f, {{"ring", {0.4f, 0.4f}, {3, 3}, 0.5f}}},
	{"ripple", 1.2f,
		{{"ring", {0.4f, 0.4f}, {3, 3}, 0.7f}, {"ring", {0.4f, 0.4f}, {3, 3}, 0.7f, 0.25f, 0.7f},
			{"ring", {0.4f, 0.4f}, {3, 3}, 0.7f, 0.5f, 0.4f}}},
	{"flash", 0.6f,
		{{"dot", {1, 1}, {5, 5}, 0.35f}, {"spark", {1, 1}, {6, 6}, 0.5f, 0, 0.9f, 60},
			{"spark", {0.5f, 0.5f}, {4, 4}, 0.6f, 0, 0.7f, -90}}},
	// Something is about to break out, and does.
	{"bloom", 0.9f,
		{{"dot", {0.2f, 0.2f}, {7, 7}, 0.9f, 0, 1, 0, Ease::InCubic},
			{"ring", {0.2f, 0.2f}, {6, 6}, 0.4f, 0.5f}}},
	{"gather", 1, {{"dot", {3, 3}, {0.4f, 0.4f}, 0.9f, 0, 0.5f, 0, Ease::InCubic}},
		{{"spark", 26, {350, 950}, {12, 26}, {0.7f, 0.95f}, 0, {0, 1, 0}, 180, {}, 3, 0.5f}}},
	{"burst", 1.2f, {{"dot", {1, 1}, {7, 7}, 0.3f, 0, 0.8f}, {"ring", {0.6f, 0.6f}, {6, 6}, 0.45f}},
		{{"spark", 34, {160, 520}, {14, 38}, {0.5f, 1.1f}, 0, {0, 1, 0}, 180, {}, 2}}},
	{"beam", 1, {{"ring", {0.5f, 0.2f}, {4, 1.2f}, 0.6f}}, {}, AddBeam},
	{"bolts", 0.6f, {{"dot", {2, 2}, {3, 3}, 0.5f}}, {}, AddBolts},
	{"orbit", 1.4f, {}, {}, AddOrbit},
	// Something goes, or has landed.
	{"puff", 0.5f, {}, {}, AddPuff},
	{"dust", 0.9f, {},
		{{"smoke", 12, {60, 170}, {30, 70}, {0.4f, 0.8f}, -40, {0, 0.3f, 0}, 85, {}, 3, 0, {-40, 40}}}},
	{"embers", 1.8f, {},
		{{"spark", 18, {60, 260}, {8, 22}, {0.8f, 1.7f}, -80, {0, 1, 0}, 60, {25, 0, 0}, 1}}},
	// Something is won.
	{"fountain", 2.4f, {}, {}, AddFountain},
	{"whirl", 0.8f, {{"ring", {0.5f, 0.2f}, {4, 1.2f}, 0.6f}}, {}, AddWhirl},
	{"confetti", 2.4f, {},
		{{"shard", 40, {260, 620}, {12, 22}, {1.4f, 2.3f}, 420, {0, 1, 0}, 40, {}, 0.8f, 0, {-500, 500}}}},
	{"leaves", 2.4f, {},
		{{"shape_3", 14, {140, 380}, {16, 30}, {1.5f, 2.3f}, 70, {0, 1, 0}, 80, {-30, 0, 0}, 1.4f}}},
};

} // namespace

WidgetEffect& PlayEffect(std::string_view name, GameObject& parent, Vec3 place, Colour colour, float size) {
	// Stands in for an unknown name, so that the caller still gets an effect to hold, an empty one
	// that ends almost at once.
	static const Row none{.seconds = 0.01f};
	const auto found = std::ranges::find(rows, name, &Row::name);
	if (found == rows.end()) LogOnce(fmt::format("There is no effect {}", name));
	const Row& row = found == rows.end() ? none : *found;
	// Refers to the row without a copy, which is fine as the table and `none` live as long as the
	// program. The scale has to be set before `more`, because AddOrbit reads it.
	const auto play = [&row, colour, size](GameObject& root) {
		root.SetLocalScale({size, size, 1});
		for (const Glow& glow : row.glows) AddGlow(root, glow, colour);
		for (const Spray& spray : row.sprays) AddSpray(root, spray, colour);
		if (row.more) row.more(root, colour);
	};
	return WidgetEffect::Play(parent, place, row.seconds, play);
}

Colour KindTint(int kind) {
	constexpr Colour none{1}, fire{1, 0.458f, 0.294f, 1}, violet{1, 0.392f, 1, 1}, gold{1, 0.862f, 0.294f, 1},
		leaf{0.588f, 1, 0.392f, 1}, water{0.403f, 1, 0.925f, 1};
	constexpr std::array tints{
		none, fire, fire, violet, violet, gold, gold, gold, violet, leaf, leaf, water, water};
	// Kinds 1 to 12 have a tint, so 9 gives `leaf`; 0, negative numbers and 13 or more give white,
	// which changes nothing.
	return kind > 0 && kind < int(tints.size()) ? tints[kind] : none;
}

void ScatterEffect(std::string_view name, GameObject& parent, Rect area, float z, int count, float seconds,
	std::vector<Colour> colours, float size) {
	constexpr Interval sizes{0.75f, 1.25f}, paces{0.7f, 1.5f}; // no two look the same
	GameObject& root = AddPart(parent, "scattered", 0, 0, z);
	// `played` lives on in the function between calls. `name` is kept as a view, so its text must
	// last until the last one has begun.
	const auto play = [=, &root, played = 0](float at) mutable {
		Random& random = Engine::Get().random;
		// Catches up with all that are due: at 3.2 four must have begun. The first comes at once,
		// and the limit matters at the end, when the value reaches `count` itself.
		for (; played < std::min(int(at) + 1, count); ++played) {
			const Vec3 place{
				random.Range(area.x, area.x + area.width), random.Range(area.y, area.y + area.height), 0};
			PlayEffect(
				name, root, place, random.PickAnyElement(colours), size * random.Range(sizes.low, sizes.high))
				.SetPace(random.Range(paces.low, paces.high));
		}
	};
	constexpr float longest = 3; // of all effects
	Tween(root).Value(0, float(count), seconds, play);
	// The last may begin at the very end and run at the slowest pace, so the root stays for
	// another 3 / 0.7, about 4.3 seconds.
	Destroy(root, seconds + longest / paces.low);
}

// The views point at the table's literals and stay valid after the list is gone.
std::vector<std::string_view> EffectNames() {
	std::vector<std::string_view> names;
	for (const Row& row : rows) names.push_back(row.name);
	return names;
}
