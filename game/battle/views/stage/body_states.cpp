/*
 * Dresses an enemy's picture in its states: a tint, a light around it, rising motes and a cover
 * before it. Show compares the wanted states with those worn, and calls TakeOff, PutOn and Land
 * just for the differences. Update then works on what is worn every frame, and Tint mixes one
 * colour of it for the picture. `picture`, set by Dress, gives size and visibility to nearly all
 * of this, so Dress has to come first.
 */
#include "game/battle/views/stage/body_states.h"

#include "engine/engine.h"
#include "engine/tween.h"
#include "game/battle/views/stage/effects.h"
#include "game/ui/effects/effect_table.h"
#include "game/ui/effects/glow.h"
#include "game/ui/effects/group_fader.h"
#include "game/ui/effects/motions.h"
#include "game/ui/effects/shards.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <array>
#include <fmt/format.h>

namespace {

constexpr Colour white(1), none(0);

struct Dress {
	Colour tint = white;   // of the body
	Colour light = none;   // around it
	const char* mote = ""; // rises from it
	Colour moteColour = white;
	float rise = 40; // pixels a second
	float density = 1;
	const char* cover = "";         // before it
	float coverWidth = 1;           // to one of the body's
	const char* landing = "ripple"; // the effect with which it comes
};

// By BodyState::Kind. Where a colour has no light of its own, it is the element's.
const std::array<Dress, 14> dresses{{
	{.tint = {0.62f, 0.84f, 1, 1},
		.light = {0.5f, 0.8f, 1, 0.4f},
		.mote = "spark",
		.moteColour = {0.9f, 0.98f, 1, 1},
		.rise = 14,
		.cover = "ice",
		.coverWidth = 1.06f,
		.landing = "flash"},
	{.tint = {0.86f, 0.82f, 0.78f, 1}, .landing = "dust"},
	{.tint = {0.66f, 0.7f, 0.95f, 1}, .mote = "sleep", .moteColour = {0.86f, 0.92f, 1, 1}, .rise = 46},
	{.tint = {0.95f, 0.82f, 1, 1},
		.mote = "shape_4",
		.moteColour = {1, 0.9f, 0.3f, 1},
		.rise = 24,
		.landing = "orbit"},
	{.tint = {0.7f, 1, 0.55f, 1},
		.light = {0.35f, 0.9f, 0.2f, 0.4f},
		.mote = "dot",
		.moteColour = {0.55f, 1, 0.25f, 1},
		.rise = 52,
		.landing = "puff"},
	{.tint = {1, 0.74f, 0.58f, 1},
		.light = {1, 0.42f, 0.1f, 0.55f},
		.mote = "shape_2",
		.moteColour = {1, 0.62f, 0.18f, 1},
		.rise = 95,
		.landing = "embers"},
	{.light = {1, 1, 1, 0.5f}, .rise = 42, .landing = "whirl"},
	{.tint = {1, 0.7f, 0.66f, 1},
		.light = {1, 0.12f, 0.06f, 0.6f},
		.mote = "smoke",
		.moteColour = {1, 0.3f, 0.2f, 0.8f},
		.rise = 80,
		.landing = "gather"},
	{.light = {1, 1, 1, 0.65f}, .rise = 60, .landing = ""},
	{.cover = "bubble", .coverWidth = 1.2f, .landing = ""},
	{.tint = {1, 0.93f, 0.72f, 1},
		.light = {1, 0.82f, 0, 0.7f},
		.mote = "spark",
		.moteColour = {1, 0.85f, 0.35f, 1},
		.rise = 90,
		.landing = "whirl"},
	{.light = {1, 1, 1, 0.5f}, .rise = 50, .landing = "whirl"},
	{.mote = "smoke", .moteColour = {0.5f, 0.95f, 0.3f, 0.7f}, .rise = 36, .landing = ""},
	{.tint = {0.86f, 1, 0.78f, 1},
		.light = {0.3f, 0.75f, 0.1f, 0.45f},
		.mote = "smoke",
		.moteColour = {0.42f, 0.9f, 0.2f, 0.85f},
		.rise = 46,
		.density = 2.5f,
		.landing = ""},
}};

constexpr float mostMotes = 9, motesASecond = 7; // of a state of usual density

// The kind is the index, so the table must keep the order of the kinds and have an entry for each.
const Dress& DressOf(BodyState state) { return dresses[state.kind]; }

bool HasElement(BodyState state) { return state.element != Element::none; }

Colour ColourOf(BodyState state, Colour plain) {
	// The element gives the colour, but the strength stays that of `plain`.
	return HasElement(state) ? Colour(Vec3(Effects::Tint(state.element)), plain.a) : plain;
}

} // namespace

// This method hides the struct of the same name, which is why the others write ::Dress.
void BodyStates::Dress(Sprite& shown) { picture = shown; }

void BodyStates::Show(const std::vector<BodyState>& states) {
	// What has ended goes before anything new is put on. States that remain are left alone, so
	// their light and motes do not start again.
	std::erase_if(worn, [&](const Worn& old) {
		const bool ends = !std::ranges::count(states, old.state);
		if (ends) TakeOff(old);
		return ends;
	});
	for (const BodyState state : states)
		if (!std::ranges::count(worn, state, &Worn::state)) {
			// Added at once, so a state listed twice is worn once.
			worn.push_back(PutOn(state));
			Land(state);
		}
}

// Not when the enemy comes with it.
void BodyStates::Land(BodyState state) {
	constexpr float usualSize = 150;
	const ::Dress& dress = DressOf(state);
	const Vec2 body = picture->Size();
	// isSettled becomes true in the first Update; states shown before that are put on without an
	// effect. A body that is hardly seen gets none either.
	if (!*dress.landing || picture->colour.a < 0.5f || !isSettled) return;
	const Colour colour = ColourOf(state, dress.mote == std::string_view() ? Colour(1) : dress.moteColour);
	// The effect plays at the middle of the body and grows with it: a body 300 wide has it at
	// twice the usual size.
	PlayEffect(dress.landing, *front, {0, -body.y / 2, -2}, Colour(Vec3(colour), 1), body.x / usualSize);
}

BodyStates::Worn BodyStates::PutOn(BodyState state) {
	const ::Dress& dress = DressOf(state);
	const Vec2 body = picture->Size();
	Worn wearing{.state = state};
	if (dress.light.a > 0) {
		auto& light = AddSprite(Object(), Look::shapes, "dot", 0, -body.y / 2, 1.5f);
		light.OwnMaterial().shader = Shader::Additive;
		light.FitTo(1.6f * body, Fit::Stretch);
		light.colour = ColourOf(state, dress.light);
		if (state.kind == BodyState::Fire)
			Motion::Flicker(light);
		else
			Tween(light.Object())
				.Fade(0.5f * dress.light.a, 0.8f)
				.Ease(Ease::InSine)
				.Repeat(Repeat::BackAndForth);
		wearing.light = light;
	}
	// An element brings its own shape, even for a kind that has no motes otherwise.
	const std::string mote = HasElement(state) ? fmt::format("shape_{}", state.element) : dress.mote;
	if (!mote.empty()) {
		// The spray points into `mote`, which therefore has to live until it is added. A count of
		// 0 leaves the emitting to Update.
		const Spray spray{.sprite = mote.c_str(),
			.count = 0,
			.speed = {0.7f * dress.rise, 1.3f * dress.rise},
			.size = {0.07f * body.x, 0.14f * body.x},
			.life = {0.7f, 1.3f},
			.spread = 14,
			.spin = {0, 0}};
		wearing.motes =
			AddSpray(AddPart(Object(), "motes", 0, 0, -1), spray, ColourOf(state, dress.moteColour));
	}
	if (*dress.cover) {
		auto& cover = AddSprite(*front, "battle/sprites", dress.cover, 0, 4, -0.5f, Anchor::Lower);
		cover.FitTo(dress.coverWidth * body, Fit::Stretch);
		if (state.kind == BodyState::Shield)
			cover.Object().SetLocalPosition({0, (1 - dress.coverWidth) / 2 * body.y, -0.5f});
		Tween(cover.Object()).Punch(1.15f, 0.35f);
		wearing.cover = cover;
	}
	return wearing;
}

void BodyStates::TakeOff(const Worn& old) {
	constexpr float seconds = 0.3f;
	// Has to happen before the cover is destroyed, since the shards are made from it. Out of sight
	// it just disappears.
	if (old.cover && old.cover->Object().IsActiveInTree()) shards->Break(*old.cover);
	if (old.cover) Destroy(old.cover->Object());
	if (old.light) GroupFader::FadeAway(old.light->Object(), seconds);
	if (old.motes) GroupFader::FadeAway(old.motes->Object(), seconds);
}

float BodyStates::StrengthOf(const Worn& one) const {
	// Two kinds follow `fury`; the others are at full strength.
	return one.state.kind == BodyState::Rage || one.state.kind == BodyState::Gold ? fury : 1;
}

Colour BodyStates::Tint() const {
	Colour tint(1);
	for (const Worn& one : worn) {
		// Multiplying lets several states add up in any order. The strength fades a tint towards
		// white: with a fury of 0.5 a green of 0.7 becomes 0.85.
		tint *= glm::mix(Colour(1), DressOf(one.state).tint, StrengthOf(one));
		// A foreign element colours the body too, at 0.6 of its strength. The enemy's own does
		// not, nor does that of a stance.
		if (one.state.kind != BodyState::Stance && HasElement(one.state) && one.state.element != ownElement)
			tint *= glm::mix(Colour(1), Colour(Vec3(Effects::Tint(one.state.element)), 1), 0.6f);
	}
	return tint;
}

bool BodyStates::IsStone() const {
	return std::ranges::any_of(worn, [](const Worn& one) { return one.state.kind == BodyState::Stone; });
}

// From anywhere on the body, and only while that is seen.
void BodyStates::Update() {
	isSettled = true;
	Random& random = Engine::Get().random;
	const Vec2 body = picture->Size();
	for (const Worn& one : worn) {
		const float strength = StrengthOf(one), density = DressOf(one.state).density;
		if (one.light) {
			// The light is a sprite of its own and would otherwise go on shining around a body
			// that has faded.
			one.light->SetEnabled(picture->colour.a > 0.5f);
			one.light->Object().SetLocalScale(Vec3(0.5f + 0.5f * strength));
		}
		if (!one.motes || picture->colour.a < 0.5f || float(one.motes->Live().size()) >= mostMotes * density)
			continue;
		// The chance grows with the length of the frame, so the rate does not depend on the frame
		// rate: at usual density and full strength a frame of 0.02 seconds has a chance of 0.14,
		// about 7 motes a second.
		if (random.Value() > motesASecond * density * strength * Time().Delta()) continue;
		one.motes->Emit(1);
		// Moves the mote just emitted, the last of the list, to a random spot on the body.
		one.motes->Live().back().position = {
			random.Range(-0.42f, 0.42f) * body.x, random.Range(0.1f, 0.8f) * body.y, 0};
	}
}
