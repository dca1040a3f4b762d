/*
 * Puts an enemy together from shadow, picture, rim, pieces and states, and plays its movements.
 * Build comes first, as all else uses these parts and the resting place it notes. Breathing scales
 * the picture, while flinching, lunging and the like move the whole object, so the two don't
 * disturb each other. Update sets the colours in each frame, and fades own the alpha. Once still
 * is set, breath and anger end; isBroken keeps Fall from breaking a shattered body again. Form
 * clears both.
 */
#include "game/battle/views/stage/enemy_body.h"

#include "engine/engine.h"
#include "game/battle/views/battle_cameras.h"
#include "game/battle/views/battle_palette.h"
#include "game/battle/views/stage/effects.h"
#include "game/ui/effects/outline.h"
#include "game/ui/effects/shards.h"
#include "game/ui/texture_loader.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <fmt/format.h>
#include <numbers>

namespace {

constexpr float pi = std::numbers::pi_v<float>;
constexpr float shadowAlpha = 0.45f, groundAngle = 95.6f;
constexpr Colour rimColour{1, 0.3f, 0.16f, 1};
constexpr float breathSeconds = 2.6f, breathDepth = 0.022f;

// How those of each element end.
const std::array<Breakage, Element::count> falls{{
	{.push = {1, 2.5f}, .rise = {0.3f, 1}, .gravity = 900, .seconds = 0.7f},
	// Water runs down in drops.
	{.cut = {9, 6, 0.2f},
		.push = {0.1f, 0.6f},
		.rise = {-0.3f, 0.5f},
		.gravity = 650,
		.spin = 60,
		.seconds = 0.85f},
	// Fire burns up.
	{.cut = {4, 4}, .push = {0.2f, 1}, .rise = {0.2f, 1.3f}, .gravity = -420, .spin = 230, .seconds = 0.8f},
	// Wood whirls away as leaves.
	{.cut = {3, 3, 0.4f, true},
		.push = {1, 3},
		.rise = {0.4f, 1.4f},
		.gravity = 260,
		.spin = 570,
		.seconds = 0.9f},
	// Light bursts into four.
	{.cut = {2, 2, 0.6f}, .push = {2.5f, 4}, .rise = {0.5f, 1}, .gravity = 500, .spin = 140, .seconds = 0.7f},
	// Darkness is drawn into its own middle.
	{.cut = {5, 5}, .push = {-1.7f, -1.1f}, .rise = {0, 0.1f}, .gravity = 0, .spin = 520, .seconds = 0.75f},
	{},
}};

} // namespace

void EnemyBody::Build(int monster, float side) {
	home = Object().LocalPosition();
	// A random start, so that enemies side by side don't breathe in step.
	breath = Engine::Get().random.Range(0.0f, breathSeconds);

	shadow = AddSprite(Object(), Look::shapes, "dot", 0, 0);
	shadow->colour = BattlePalette::Shade(shadowAlpha);
	shadow->Object().SetAngles({groundAngle, 0, 0});
	shadow->Object().Move({0, 0.02f, 0}, Space::World); // off the ground

	picture = AddPart(Object(), "picture").Add<Sprite>();
	const auto texture = TextureLoader::Get(fmt::format("monster_{}", monster));
	picture->Show(texture ? texture : Resources::Missing());
	picture->anchor = Anchor::Lower;
	picture->OwnMaterial().shader = Shader::Flash;
	// Capped before use, so shadow and rim go by the height that is really shown.
	side = std::min(side, mostHeight);
	picture->FitTo({0, side});
	shadow->FitTo({side * 1.1f, 0});
	size = picture->Size();
	// The rim is 3 percent of the height within limits: 3 at 100, never more than 4.5, which is
	// reached at 150.
	rim = Outline::Around(*picture, rimColour, std::clamp(0.03f * side, 2.5f, 4.5f));
	pieces = AddPart(Object(), "pieces", 0, 0, -2).Add<Shards>();
	states = AddPart(Object(), "states").Add<BodyStates>();
	states->Dress(*picture);
}

void EnemyBody::Update() {
	// Before the check, because a still body must go on changing its tint and losing its rim.
	ShowColours();
	if (still) return;
	breath += Time().Delta();
	const float depth = breathDepth * std::sin(breath / breathSeconds * 2 * pi);
	// It grows taller and half as much narrower, with its feet on the ground thanks to the lower
	// anchor.
	picture->Object().SetLocalScale({1 - depth / 2, 1 + depth, 1});
}

void EnemyBody::ShowColours() {
	constexpr float pace = 5; // of a change, a second
	// At 60 frames a second this covers a twelfth of what is left in each frame. The limit of 1
	// keeps a long frame from overshooting.
	tint = glm::mix(tint, states->Tint(), std::min(pace * Time().Delta(), 1.0f));
	// Alpha is carried over, or this would undo the fades and SetAlpha each frame.
	picture->colour = Colour(Vec3(tint * Anger()), picture->colour.a);
	picture->OwnMaterial().shader = states->IsStone() ? Shader::Greyed : Shader::Flash;
}

// The nearer its attack, the faster it beats.
Colour EnemyBody::Anger() {
	constexpr float beatSeconds = 1.25f;
	constexpr Colour red{1, 0.35f, 0.3f, 1};
	// Four turns or more give 0, three give 1, two give 2, one or none gives 3. That is also the
	// number of beats in 1.25 seconds. Only at 3 does the rim show, and the red then reaches 0.48.
	const auto nearness = still ? 0 : float(std::clamp(4 - turnsToAttack, 0, 3));
	const float beat = std::abs(std::sin(float(Time().Now()) / beatSeconds * pi * nearness));
	const bool isSeen = picture->colour.a > 0.95f; // else it would show through
	rim->OwnMaterial().colour.a = nearness == 3 && isSeen ? 1 - 0.35f * beat : 0;
	return glm::mix(Colour(1), red, 0.16f * nearness * (1 - beat));
}

void EnemyBody::SetAlpha(float alpha) {
	picture->colour.a = alpha;
	shadow->colour.a = alpha * shadowAlpha;
}

void EnemyBody::FadeTo(float alpha, float seconds) {
	Tween(picture->Object()).Fade(alpha, seconds);
	Tween(shadow->Object()).Fade(alpha * shadowAlpha, seconds);
}

void EnemyBody::Glow(float from, float to, float seconds) {
	const auto show = [this](float amount) { picture->OwnMaterial().amount = amount; };
	Tween(picture->Object()).Value(from, to, seconds, show);
}

void EnemyBody::Shine(Colour colour) {
	constexpr float seconds = 0.8f, width = 9;
	// An outline of its own, since Anger sets the alpha of the rim in each frame and would spoil
	// the fade.
	GameObject& light = Outline::Around(*picture, colour, width).Object();
	Tween(light).Fade(0, seconds).Ease(Ease::InSine);
	Destroy(light, seconds);
}

// Movements are reckoned from home, so each one starts here; a movement cut short then leaves no
// offset behind. Tweens stop first, or they would move the body again.
void EnemyBody::ComeToRest() {
	StopTweens(Object());
	Object().SetLocalPosition(home);
	Object().SetLocalScale(Vec3(1));
}

// Thrown back and squeezed, with less and less swing.
void EnemyBody::Flinch(float force) {
	ComeToRest();
	Glow(0.6f, 0, 0.2f);
	const float side = Engine::Get().random.Value() < 0.5f ? -1 : 1;
	const auto swing = [=, this](float share) {
		// Falls with the square: with a force of 1 the throw is 12 at the start, at most 3 halfway
		// and 0 at the end, where the scale is back at 1 too.
		const float left = (1 - share) * (1 - share) * force;
		Object().SetLocalPosition(home + Vec3(side * 12 * left * std::cos(share * 22), 0, 0));
		Object().SetLocalScale({1 + 0.09f * left, 1 - 0.12f * left, 1});
	};
	Tween(Object()).Value(0, 1, 0.35f, swing);
}

// Ducks, and comes at the team, past its neighbours.
void EnemyBody::Lunge() {
	constexpr float reach = 0.95f; // in the world, of which it stands five units away
	ComeToRest();
	const auto leap = [this, &plane = *Object().Parent()->Get<BattleViewFrame>()](float share) {
		// Ducks until 0.3 and straightens up by 0.45. The leap begins at 0.3, is farthest at 0.65
		// and is back at 1.
		const float duck = share < 0.3f ? share / 0.3f : std::max(0.0f, 1 - (share - 0.3f) / 0.15f);
		const float forth = share < 0.3f ? 0 : std::sin((share - 0.3f) / 0.7f * pi);
		Object().SetLocalScale({1 + 0.1f * duck, 1 - 0.14f * duck, 1});
		Object().SetLocalPosition(home + Vec3(0, 14 * forth, 0));
		// The local place is set anew just before, so the push starts from there and doesn't add
		// up over the frames.
		Object().SetPosition(plane.PushAlongViewRay(Object().Position(), -reach * forth));
	};
	Tween(Object()).Value(0, 1, 0.4f, leap);
}

void EnemyBody::Shatter() {
	constexpr Breakage burst{.cut = {5, 5, 0.45f},
		.push = {0.8f, 2.6f},
		.rise = {0.1f, 0.9f},
		.gravity = 620,
		.spin = 230,
		.seconds = 1.1f};
	ComeToRest();
	still = isBroken = true;
	// Even a faint enemy goes to Break with an alpha of 0.6 or more; the picture is hidden only
	// after that.
	picture->colour.a = std::max(picture->colour.a, 0.6f);
	pieces->Break(*picture, burst);
	SetAlpha(0);
}

void EnemyBody::Fall(int element) {
	// Who was down already goes with the others.
	if (!isBroken && picture->colour.a < 0.5f) Shatter();
	// Also ends the call when Shatter has just been chosen above, as it sets the flag.
	if (isBroken) return;
	ComeToRest();
	still = true;
	Glow(1, 0, breakDelay);
	const auto recoil = [this](float share) {
		// A parabola: 0 at the start, 1 halfway, 0 at the end, so the body is home when it breaks.
		const float up = 1 - (2 * share - 1) * (2 * share - 1);
		Object().SetLocalPosition(home + Vec3(0, 16 * up, 0));
		Object().SetLocalScale({1 - 0.06f * up, 1 + 0.06f * up, 1});
	};
	Tween(Object()).Value(0, 1, breakDelay, recoil);
	Tween(shadow->Object()).Fade(0, breakDelay);
	// Also if one more hit makes it flinch meanwhile.
	After(breakDelay, [this, element] {
		pieces->Break(*picture, falls[element]);
		picture->colour.a = 0;
	});
}

void EnemyBody::Dissolve(float seconds) {
	ComeToRest();
	still = true;
	Glow(0, 1, seconds * 0.8f);
	const auto tremble = [this](float share) {
		// The trembling grows from nothing to 5 either way. At the end the body stays 18 higher
		// and at 0.88 of its size, until something else places it.
		const float left = Engine::Get().random.Range(-5.0f, 5.0f) * share;
		Object().SetLocalPosition(home + Vec3(left, 18 * share, 0));
		Object().SetLocalScale(Vec3(1 - 0.12f * share));
	};
	Tween(Object()).Value(0, 1, seconds, tremble);
}

void EnemyBody::Form(float seconds) {
	// Lets breath and anger go on, and Fall work again. Alpha isn't touched: after Shatter it
	// stays 0 until SetAlpha or FadeTo.
	isBroken = still = false;
	Object().SetLocalScale({0.3f, 0.3f, 1});
	Tween(Object()).Scale(1, 0.5f).Ease(Ease::OutBack);
	Glow(1, 0, seconds);
}
