/*
 * Builds the stage's effects out of glows and particle sprays, and registers them as prefabs.
 * RegisterStageEffects pairs each builder with each element under a name such as battle/burst_2,
 * and Cover spawns by that same name, so registration has to come first. The builders share the
 * table of natures, which gives an element its colours and the way its pieces fly. All but the
 * shot destroy their root after a fixed time; the shot is handed to a FlightEffect.
 */
#include "game/battle/views/stage/effects.h"

#include "engine/atlas.h"
#include "engine/engine.h"
#include "game/battle/rules/element.h"
#include "game/battle/views/battle_palette.h"
#include "game/battle/views/stage/flight_effect.h"
#include "game/ui/effects/glow.h"
#include "game/ui/placing.h"

#include <algorithm>
#include <array>
#include <fmt/format.h>

namespace {

using BattlePalette::Rgb;

// How its pieces fly, in pixels and seconds.
struct Nature {
	Colour tint, light;
	Interval speed, size, lifetime;
	float spread, gravity;
	Interval spin;
};

// Indexed by element, so the order of the rows matters. Negative gravity lets pieces rise.
const std::array<Nature, Element::count> natures{{
	{Rgb(0xffffff), Rgb(0xffffff), {80, 260}, {10, 24}, {0.3f, 0.5f}, 180, 0, {0, 0}},
	{Rgb(0x12b3ff), Rgb(0x89d9ff), {160, 460}, {14, 34}, {0.4f, 0.7f}, 75, 1100, {0, 0}},
	{Rgb(0xf77712), Rgb(0xffc293), {60, 320}, {18, 46}, {0.3f, 0.65f}, 85, -300, {0, 0}},
	{Rgb(0x64ff64), Rgb(0x82ff83), {110, 380}, {18, 36}, {0.4f, 0.8f}, 180, 180, {-500, 500}},
	{Rgb(0xffdc00), Rgb(0xffff80), {200, 520}, {16, 34}, {0.3f, 0.6f}, 180, 0, {-300, 300}},
	{Rgb(0xbe3cff), Rgb(0xee96ff), {60, 300}, {20, 40}, {0.4f, 0.8f}, 180, -60, {-420, -240}},
	{Rgb(0xff82b4), Rgb(0xffc8dc), {40, 150}, {14, 30}, {0.5f, 0.9f}, 70, -100, {0, 0}},
}};

std::shared_ptr<Material> CutShape(const char* name, Shader shader) {
	return Engine::Get().resources.Load<Atlas>(Look::shapes)->Cut(name, shader);
}

constexpr const char* gems = "battle/gems";
constexpr float effectSeconds = 1.2f;

// What strikes with half the force is smaller, and sends out fewer pieces.
void BuildBurst(GameObject& root, int element, float force) {
	// Multiplies only the alpha and keeps the colour.
	const auto tint = [element](float alpha) { return Effects::Tint(element) * Colour(1, 1, 1, alpha); };
	constexpr float dim = 0.25f; // whoever is struck stays in sight
	Effects::AddGlow(root, "dot", tint(dim), Vec2(90 * force), Vec2(190 * force), 0.22f);
	Effects::AddGlow(root, "ring", tint(0.7f), Vec2(40 * force), Vec2(170 * force), 0.35f);
	// Counts are cut to whole numbers: a force of 0.7 gives 6 pieces and 11 sparks, 1.3 gives 11
	// and 20.
	Effects::AddSpray(root, element, int(9 * force), force);
	auto& sparks = Effects::AddSpray(root, Element::none, int(16 * force), 1.3f * force);
	// Replaces the material that AddSpray has chosen for element none; the dots are then coloured
	// like the element.
	sparks.SetMaterial(CutShape("dot", Shader::Additive));
	sparks.colour = tint(0.6f);
	// Must outlast the longest life of a piece, 0.9 seconds, or the last ones would vanish in
	// flight. Builders that call this one need no Destroy of their own.
	Destroy(root, effectSeconds);
}

void BuildSpark(GameObject& root, int element) {
	BuildBurst(root, element, 1.3f);
	constexpr int rays = 6;
	// The rays stand 60 degrees apart, so a turn of up to 60 covers every position of the star.
	const float turn = Engine::Get().random.Range(0.0f, 60.0f);
	for (int i = 0; i < rays; ++i) {
		auto& ray = Effects::AddGlow(root, "ray", natures[element].light, {24, 40}, {10, 230}, 0.28f);
		// The lower end stays at the root, so a ray grows outwards only.
		ray.anchor = Anchor::Lower;
		ray.Object().SetLocalAngles({0, 0, turn + 360.0f / rays * float(i)});
	}
}

// A pillar of light around whoever stands there.
void BuildFlash(GameObject& root, int element) {
	const Colour tint = Effects::Tint(element);
	for (const float width : {170.0f, 90.0f}) {
		// Narrows to 60 percent of its width while it shoots up from 120 to 420.
		auto& pillar = Effects::AddGlow(root, "ray", tint, {width, 120}, {width * 0.6f, 420}, 0.5f);
		pillar.anchor = Anchor::Lower;
		pillar.Object().SetLocalPosition({0, -60, 0});
	}
	BuildBurst(root, element, 1.1f);
}

void BuildShot(GameObject& root, int element) {
	const Nature& nature = natures[element];
	auto& trail = AddPart(root, "trail", 0, 0, 0.2f).Add<Particles>();
	trail.SetMaterial(CutShape("dot", Shader::Additive));
	trail.colour = nature.tint;
	// Particles stay where they were let out, which makes a trail behind the moving root.
	trail.inWorld = true;
	trail.rate = 60;
	trail.lifetime = {0.12f, 0.3f};
	trail.speed = {0, 30};
	trail.size = {16, 34};

	auto& glow = AddSprite(root, Look::shapes, "dot", 0, 0, 0.1f);
	glow.OwnMaterial().shader = Shader::Additive;
	glow.colour = nature.tint;
	glow.scale = Vec2(1.1f);
	// Held by its right end, so it stretches to the left of the root.
	auto& streak = AddSprite(root, Look::shapes, "streak", 0, 0, 0.15f, Anchor::Right);
	streak.OwnMaterial().shader = Shader::Additive;
	streak.colour = nature.light;
	streak.scale = {2.2f, 3};
	if (element != Element::none) {
		auto& core = AddSprite(root, gems, fmt::format("gem_{}", element), 0, 0);
		core.FitTo({38, 0});
	}

	auto& flight = root.Add<FlightEffect>();
	flight.trail = trail;
}

// What a shield throws back.
void BuildGuard(GameObject& root, int) {
	constexpr Colour steel{0.65f, 0.8f, 1, 1};
	Effects::AddGlow(root, "ring", steel, Vec2(150), Vec2(185), 0.3f);
	Effects::AddGlow(root, "dot", steel * Colour(1, 1, 1, 0.4f), Vec2(190), Vec2(150), 0.25f);
	Destroy(root, effectSeconds);
}

void BuildShatter(GameObject& root, int) {
	// Also sets the time at which the root is destroyed.
	BuildGuard(root, 0);
	auto& shards = Effects::AddSpray(root, Element::none, 18, 1.6f);
	shards.SetMaterial(CutShape("shard", Shader::Sprite));
	shards.colour = {0.7f, 0.88f, 1, 1};
	// Overrides the nature of element none, whose pieces have neither weight nor spin.
	shards.gravity = 900;
	shards.spin = {-600, 600};
}

void BuildGather(GameObject& root, int element) {
	// The rings shrink to a sixth, 230 to about 38, and so seem to be drawn in.
	for (const float size : {230.0f, 150.0f})
		Effects::AddGlow(root, "ring", Effects::Tint(element), Vec2(size), Vec2(size / 6), 0.45f);
	Destroy(root, effectSeconds);
}

void BuildRecovery(GameObject& root, int) {
	constexpr int places = 5;
	for (int i = 0; i < places; ++i) {
		// The whole-number division is needed: 5 / 2 is 2, so the places are -220, -110, 0, 110
		// and 220. With 2.5 the row would stand off centre.
		const float x = (float(i) - places / 2) * 110;
		// The last spray starts after 0.24 seconds and lives up to 0.9 more, just within the 1.2
		// of the root. More places or longer delays need a longer effectSeconds.
		Effects::AddSpray(AddPart(root, "hearts", x), Element::heal, 4).delay = 0.06f * float(i);
	}
	Effects::AddGlow(root, "dot", Effects::Tint(Element::heal), {500, 60}, {900, 90}, 0.5f);
	Destroy(root, effectSeconds);
}

} // namespace

GameObject& Effects::Cover(GameObject& parent, const char* effect, int element, const Rect& area, float z) {
	constexpr float usualSize = 150;
	const Vec2 middle = PointIn(area, Anchor::Centre);
	const Prefab prefab(fmt::format("battle/{}_{}", effect, element));
	GameObject& root = prefab.Spawn(parent, {middle.x, -middle.y, z});
	// Builders draw for a size of 150. The longer side decides, so an area of 300 by 120 gets a
	// scale of 2 and the effect keeps its proportions.
	root.SetLocalScale(Vec3(std::max(area.width, area.height) / usualSize));
	return root;
}

Colour Effects::Tint(int element) { return natures[element].tint; }

Sprite& Effects::AddGlow(
	GameObject& parent, const char* name, Colour colour, Vec2 from, Vec2 to, float seconds) {
	// Callers give sizes, but the shared glow takes scales. Width and height are divided
	// separately, so a glow may be stretched. The name must be in the atlas, as the result is used
	// unchecked.
	const Vec2 natural = Engine::Get().resources.Load<Atlas>(Look::shapes)->Find(name)->size;
	return ::AddGlow(parent, {name, from / natural, to / natural, seconds, 0, colour.a}, colour);
}

Particles& Effects::AddSpray(GameObject& parent, int element, int count, float force) {
	const Nature& nature = natures[element];
	// The leading colons reach the shared function; without them the name would mean this one.
	// Force changes the speed alone, not size, life or count.
	auto& spray = ::AddSpray(parent,
		{.sprite = "spark",
			.count = count,
			.speed = {nature.speed.low * force, nature.speed.high * force},
			.size = nature.size,
			.life = nature.lifetime,
			.gravity = nature.gravity,
			.spread = nature.spread,
			.spin = nature.spin},
		Colour(1));
	spray.SetMaterial(element == Element::none
						  ? CutShape("spark", Shader::Sprite)
						  : Engine::Get().resources.Load<Atlas>(gems)->Cut(fmt::format("gem_{}", element)));
	return spray;
}

void RegisterStageEffects() {
	// The prefab keeps the pointer to the name, not a copy of its text, so pass literals.
	const auto add = [](const char* name, int element, void (*build)(GameObject&, int)) {
		Prefab::Register(
			fmt::format("battle/{}_{}", name, element), [=](GameObject& root) { build(root, element); });
	};
	for (int element = 0; element < Element::count; ++element) {
		add("shot", element, BuildShot);
		// Wrapped because BuildBurst takes a force as well, which the common signature has no room
		// for.
		add("burst", element, [](GameObject& root, int own) { BuildBurst(root, own, 0.7f); });
		add("spark", element, BuildSpark);
		add("flash", element, BuildFlash);
		add("guard", element, BuildGuard);
		add("shatter", element, BuildShatter);
		add("gather", element, BuildGather);
		add("recovery", element, BuildRecovery);
	}
}
