/*
 * Runs the machine from which drawn cards come: its handle is pulled, balls fly into a ring and
 * show their rarity, and then everything vanishes. Load hands over the rarities and two callbacks
 * and sets the mode to Waiting, in which the handle can be grabbed. A firm pull, or a light touch
 * that PullAlone finishes, ends in Release, which calls onPulled and starts the reveal. Meanwhile
 * Update lets the handle spring back. ClosingSequence returns the mode to Idle and calls
 * onGathered last.
 */
#include "game/cards/draw_carousel.h"

#include "engine/engine.h"
#include "game/cards/draw_light.h"
#include "game/ui/effects/effect_table.h"
#include "game/ui/effects/ribbon.h"
#include "game/ui/effects/shake_effect.h"
#include "game/ui/effects/sparks.h"
#include "game/ui/framework/touch_router.h"
#include "game/ui/framework/tutorial.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <cmath>

namespace {

// Measured downwards: the handle travels from 164 to 306.
constexpr float restY = 164, deepest = 142; // of the handle
constexpr float tickLength = 60;            // of travel, for each tick of the ratchet
constexpr float firmPull = 15;              // less is no more than a touch
constexpr Vec2 glassPlace{0, 434};
constexpr Vec3 ringPlace{0, 250, -40};
constexpr Vec2 ringSize{225, 62};
constexpr float stripTop = 214, stripLength = 256;

} // namespace

void DrawCarousel::Awake() {
	// grip and ring must be set by now; AddDrawMachine fills them in after adding the component.
	// Moves and the end of a touch come from the router, so a pull goes on when the finger slides
	// off the handle.
	grip->onTouchDown = [this](Vec2 at) { Grab(at); };
	ring->onHit = [this](int index, GameObject& ball) { Tell(ball, rarities[index]); };
	Own(TouchRouter::touchMoved.Connect([this](float x, float y) { Drag({x, y}); }));
	Own(TouchRouter::touchEnded.Connect([this] { LetGo(); }));
}

void DrawCarousel::Load(std::vector<int> given, Fn pulled, Fn gathered) {
	rarities = std::move(given);
	onPulled = std::move(pulled);
	onGathered = std::move(gathered);
	mode = Mode::Waiting;
	GuidePointer::Drag(*machine, {{0, restY}, {0, restY + deepest / 2}, {0, restY + deepest}}, -12);
}

// The handle

void DrawCarousel::Grab(Vec2 at) {
	// A handle that is still springing back can't be taken. Starting from 0 also keeps it from
	// jumping to the finger.
	if (mode != Mode::Waiting || pull != 0) return;
	grabbed = true;
	touchStart = at.y;
	travel = 0;
}

void DrawCarousel::Drag(Vec2 at) {
	if (!grabbed) return;
	// Pushing up from the start gives 0, and pulling beyond the stop stays at 142.
	const float next = std::clamp(at.y - touchStart, 0.0f, deepest);
	Tick(next - pull);
	SetPull(next);
}

void DrawCarousel::Tick(float way) {
	// Both directions count, and what exceeds 60 is dropped: steps of 50 and 25 make one tick, and
	// the next needs a full 60 again.
	travel += std::abs(way);
	if (travel < tickLength) return;
	travel = 0;
	SoundManager::Se().Play(SoundId::VolumeSample);
}

void DrawCarousel::LetGo() {
	// The router reports the end of touches that never held the handle; the exchange ignores those
	// and lets go in one step.
	if (!std::exchange(grabbed, false)) return;
	if (pull <= firmPull) return PullAlone();
	Release();
}

// Whoever only touches it sees how it moves.
void DrawCarousel::PullAlone() {
	constexpr float seconds = 0.4f;
	// Leaves Waiting at once, so that the handle can't be grabbed while it moves by itself.
	mode = Mode::Pulled;
	const auto follow = [this](float next) {
		Tick(next - pull);
		SetPull(next);
	};
	Tween(*handle).Value(pull, deepest, seconds, follow).Ease(Ease::InCubic).Then([this] { Release(); });
}

void DrawCarousel::Release() {
	// A twentieth of the depth for each Update, so the way back takes about 20 of them from any
	// depth: 7.1 a step from the full 142.
	springSpeed = pull / 20;
	mode = Mode::Released;
	GuidePointer::Hide();
	onPulled();
	StartCoroutine(RevealSequence());
}

// The gears turn with it, and the arm glows the more the deeper it is.
void DrawCarousel::SetPull(float next) {
	pull = next;
	// Local y points up, while restY and pull count downwards, hence the minus signs.
	handle->SetLocalPosition({0, -restY - pull, -6});
	constexpr std::array turnsLeft{true, true, true, false, false, true, false};
	for (std::size_t i = 0; i < gears.size(); ++i)
		gears[i]->SetLocalAngles({0, 0, turnsLeft[i] ? 180 - pull : 180 + pull});
	const float depth = pull / deepest;
	arm->colour = glm::mix(Colour(0.55f, 0.55f, 0.7f, 1), Colour(1, 0.86f, 0.35f, 1), depth);
	// From 0.25 at rest to 0.85 at the stop. Once released, the glass belongs to the fade in
	// RevealSequence, which the returning handle would otherwise undo.
	if (mode != Mode::Released) glass->colour.a = 0.25f + 0.6f * depth;
}

void DrawCarousel::Update() {
	ScrollLights();
	if (!grabbed && springSpeed != 0) {
		const float next = std::max(pull - springSpeed, 0.0f);
		Tick(pull - next);
		SetPull(next);
		if (next == 0) springSpeed = 0;
	}
}

// One light runs up the left strip, then one up the right.
void DrawCarousel::ScrollLights() {
	// The phase runs from 0 to 2, one unit for each strip, and more slowly when idle.
	lightPhase += Time().Delta() / (mode == Mode::Idle ? 5.0f : 2.0f);
	if (lightPhase >= 2) lightPhase = 0;
	for (std::size_t i = 0; i < strips.size(); ++i) {
		// At phase 1.3 the first strip has share 1 and has faded out, while the second is at 0.3
		// of its way up. The sine makes a light invisible at both ends, so its jump back down
		// isn't seen.
		const float share = std::clamp(lightPhase - float(i), 0.0f, 1.0f);
		GameObject& light = strips[i]->Object();
		light.SetLocalPosition({light.LocalPosition().x, -(stripTop + stripLength * (1 - share)), -1});
		strips[i]->colour.a = std::sin(share * 3.14159f);
	}
}

// What comes out

Coroutine DrawCarousel::RevealSequence() {
	player->PlaySound(SoundId::GaugeFills);
	ShakeEffect::Begin(*machine, 9, 14, 0.7f);
	ThrowSparks(*machine, {glassPlace.x, glassPlace.y, -30}, 40, 420, LightOfRarity(highestRarity));
	for (const float side : {-130.0f, 130.0f}) PlayEffect("dust", *machine, {side, 560, -20}, Look::quiet);
	Tween(glass->Object()).Fade(1, 0.5f);
	co_await Seconds(0.7f);

	Tween(veil->Object()).Fade(0.72f, 0.4f);
	const int count = int(rarities.size());
	// A single ball has nothing to circle with, so it stays in the middle.
	if (count == 1) ring->reach = Vec2(0);
	for (int i = 0; i < count; ++i) {
		ThrowBall(i, count);
		co_await Seconds(0.25f);
	}
	co_await Seconds(0.6f);
	co_await ClosingSequence();
}

// The rarest don't give themselves away yet.
void DrawCarousel::ThrowBall(int index, int count) {
	constexpr int highestHint = 3;
	constexpr float size = 0.62f;
	player->PlaySound(SoundId::Drop, 0.9f + 0.04f * float(index));
	Sprite& sprite = AddSprite(ring->Object(), "draw", "orb", 0, 0);
	// A rarity of 5 leaves the glass in the light of 3; Tell gives the ball its true colour when
	// the ring reports the hit.
	sprite.colour = LightOfRarity(std::min(rarities[index], highestHint));
	sprite.scale = Vec2(size);
	Colour end = sprite.colour;
	end.a = 0;
	Trail::Follow(sprite.Object(), {.width = 50, .seconds = 0.35f, .colours = {sprite.colour, end}});
	// The ball is a child of the ring, so the glass lies at 434 - 250 = 184 below it.
	const Vec2 glass{0, glassPlace.y - ringPlace.y}; // seen from the ring
	ring->Join(sprite.Object(), index, count, glass, 0.5f);
}

void DrawCarousel::Tell(GameObject& ball, int rarity) {
	player->PlaySound(SoundId::StarAppears, 0.8f + 0.12f * float(rarity));
	const Colour light = ball.Get<Sprite>()->colour = LightOfRarity(rarity);
	const Vec3 place = ball.LocalPosition();
	// The rarer, the more and the faster: 30 sparks at 460 for a rarity of 5. y is turned round
	// because ThrowSparks counts it downwards.
	ThrowSparks(ring->Object(), {place.x, -place.y, -20}, 6 * rarity, 160 + 60 * float(rarity), light);
}

Coroutine DrawCarousel::ClosingSequence() {
	player->PlaySound(SoundId::CardsMerge);
	// A lone ball has no ring to draw together, so a short pause is enough.
	const float gathering = ring->Count() > 1 ? 0.45f : 0.1f;
	if (ring->Count() > 1) Tween(ring->Object()).Scale(0.2f, gathering).Ease(Ease::InCubic);
	co_await Seconds(gathering);
	player->PlaySound(SoundId::ListEnds);
	// Sparks and puff hang on the carousel itself, as ring and machine are switched off here and
	// would take them along.
	ThrowSparks(Object(), {ringPlace.x, ringPlace.y, -50}, 30, 380, Colour(1));
	ring->SetActive(false);
	PlayEffect("puff", Object(), {glassPlace.x, glassPlace.y, -20}, Look::quiet, 3);
	machine->SetActive(false);
	mode = Mode::Idle;
	// One frame passes with the machine gone before the owner goes on.
	co_await NextFrame();
	onGathered();
}

// Building

DrawCarousel& AddDrawMachine(GameObject& parent, Vec2 place, CardSequencePlayer& player) {
	GameObject& root = AddPart(parent, "draw machine", place.x, place.y, 60);
	auto& carousel = root.Add<DrawCarousel>();
	carousel.player = player;
	GameObject& machine = AddPart(root, "machine");
	carousel.machine = machine;

	// Half of each gear hides behind the machine.
	constexpr std::array<Vec3, 7> gearPlaces{Vec3(-196, 236, 1), Vec3(-214, 336, 0.8f), Vec3(-192, 430, 1.1f),
		Vec3(196, 218, 0.9f), Vec3(216, 306, 1), Vec3(190, 396, 0.8f), Vec3(204, 474, 0.9f)};
	// The third number of a gear is its scale, not its depth. Depths from 10 on put the gears
	// behind the machine at 5, and the small steps keep their order fixed.
	for (std::size_t i = 0; i < gearPlaces.size(); ++i) {
		const Vec3 gear = gearPlaces[i];
		Sprite& sprite = AddSprite(machine, "draw", "gear", gear.x, gear.y, 10 + float(i) * 0.1f);
		sprite.scale = Vec2(gear.z);
		carousel.gears[i] = sprite.Object();
	}
	AddSprite(machine, "draw", "machine", 0, 0, 5, Anchor::Upper);
	for (std::size_t i = 0; i < carousel.strips.size(); ++i) {
		Sprite& light = AddSprite(machine, "draw", "light", i ? 151.0f : -151.0f, stripTop, -1);
		light.colour = Look::accent;
		carousel.strips[i] = light;
	}
	carousel.glass = AddSprite(machine, Look::shapes, "dot", glassPlace.x, glassPlace.y, -2);
	carousel.glass->scale = Vec2(2.5f);
	carousel.glass->colour = {0.62f, 0.8f, 1, 0.25f};
	carousel.arm = AddSprite(machine, "draw", "arm", 0, 226, -3);

	GameObject& handle = AddPart(machine, "handle", 0, restY, -6);
	AddSprite(handle, "draw", "handle", 0, 0);
	handle.Add<BoxCollider>().SetSize({290, 150, 0}, {0, 20, 0});
	carousel.handle = handle;
	carousel.grip = handle.Add<TapButton>();
	carousel.grip->autoPress = false;

	// Belongs to the parent, so it covers the screen wherever the machine stands. At depth 40 it
	// lies between the machine, whose root is at 60, and the ring, 40 in front of that root: the
	// machine darkens and the balls stay bright.
	carousel.veil = AddWhite(parent, {0, 0, screenSize.x, screenSize.y}, 40, {0.05f, 0.04f, 0.12f, 0});
	carousel.ring = OrbitRing::Create(root, ringPlace, ringSize);
	carousel.ring->speed = 70;
	return carousel;
}
