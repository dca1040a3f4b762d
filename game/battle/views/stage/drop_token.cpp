/*
 * Shows one drop of an enemy from its fall to its end. Build lets it come down, and a purse then
 * idles until Collect. Collect parts the ways: a purse goes through Open and Pay and throws coins,
 * while an egg or a chest flies to the counter in a coroutine. Either way the token removes
 * itself, so nobody should use it long after Collect.
 */
#include "game/battle/views/stage/drop_token.h"

#include "engine/engine.h"
#include "game/battle/views/battle_layout.h"
#include "game/battle/views/battle_sound.h"
#include "game/battle/views/digits.h"
#include "game/battle/views/stage/effects.h"
#include "game/battle/views/stage/stage_header.h"
#include "game/net/monster.h"
#include "game/ui/effects/courses.h"
#include "game/ui/effects/group_fader.h"
#include "game/ui/effects/motions.h"
#include "game/ui/effects/parabola_mover.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <fmt/format.h>

constexpr float tokenHeight = 46;

static std::string PictureOf(const Drop& drop) {
	if (drop.kind == Drop::Card) return fmt::format("egg_{}", Monster(drop.item).element);
	return drop.kind == Drop::Amount ? "purse" : "chest";
}

// As if it had just come down.
static void Squash(GameObject& object) {
	object.SetLocalScale({1.25f, 0.75f, 1});
	Tween(object).Scale(1, 0.35f).Ease(Ease::OutBack);
}

void DropToken::Build(const FieldDrop& left) {
	constexpr float from = 90, seconds = 0.4f;
	field = left;
	// Here y runs downwards: it starts 90 above the ground, and its lower anchor makes it stand
	// there at 0.
	picture = AddSprite(Object(), "battle/drops", PictureOf(field.drop), 0, -from, 0, Anchor::Lower);
	picture->FitTo({0, tokenHeight});
	GameObject& body = picture->Object();
	Tween(body).MoveY(0, seconds).Ease(Ease::InCubic).Then([&body] { Squash(body); });
	if (field.drop.kind == Drop::Amount) idling = After(2 * seconds, [this] { Idle(); });
}

// It can hardly hold what is in it.
void DropToken::Idle() {
	constexpr float rest = 2, gape = 0.25f; // as long as a pulse takes
	Motion::Pulse(picture->Object());
	// Takes the place of the delay in the same handle, so that Open can stop whichever of the two
	// is pending.
	idling = Every(rest, rest + 2 * gape, [this] {
		Motion::PlayFrames(*picture, {"purse", "purse_half"}, gape, 1, Motion::FramesEnd::Rewind);
	});
}

void DropToken::Collect() {
	Effects::AddGlow(Object(), "ring", Look::accent, Vec2(30), Vec2(120), 0.4f);
	// Both branches must be void, hence the cast of the coroutine's handle.
	field.drop.kind == Drop::Amount ? Open() : void(StartCoroutine(FlyToCounter()));
}

// Its strings come loose, then it pays.
void DropToken::Open() {
	constexpr float looseSeconds = 0.12f, soundSeconds = 0.2f;
	// Otherwise the idle frames would close the purse again, and a running pulse would pull at the
	// scale that Squash sets.
	Stop(idling);
	StopTweens(picture->Object());
	Motion::PlayFrames(*picture, {"purse_half", "purse_open"}, looseSeconds, 1, Motion::FramesEnd::Stay);
	Squash(picture->Object());
	PlayBattleSound("collect", soundSeconds);
	After(looseSeconds, [this] { Pay(); });
}

void DropToken::Pay() {
	constexpr float readSeconds = 0.9f, fadeSeconds = 0.3f;
	Squash(picture->Object());
	AddDigits(Object(), 0, -tokenHeight - 16, -1, 26, 4).Write(fmt::format("+{}", field.drop.amount));
	// They hang on the token's parent, not on the token, so they fly on after it has faded.
	ThrowCoins(*Object().Parent(), Object().LocalPosition() + Vec3(0, tokenHeight, 0), field.drop.amount);
	After(readSeconds, [this] { GroupFader::FadeAway(Object(), fadeSeconds); });
}

Coroutine DropToken::FlyToCounter() {
	constexpr float hopSeconds = 0.67f, hopGravity = 4000, flightSeconds = 0.75f, flightGravity = 1280;
	// Taken before the hop moves the token, to put it back at the same spot with the depth of
	// found things.
	const Vec3 place = Object().LocalPosition();
	auto& mover = Object().Add<ParabolaMover>();
	mover.Hop(1, hopSeconds / 2, hopGravity);
	co_await Seconds(hopSeconds);
	PlayBattleSound("collect");
	Object().SetLocalPosition({Vec2(place), BattleDepth::found});
	Tween(Object()).Scale(0.6f, flightSeconds);
	mover.Launch(BattleLayout::At(StageHeader::dropPlace, BattleDepth::found), flightSeconds, flightGravity,
		[this] { Destroy(Object()); });
}

void ThrowCoins(GameObject& parent, Vec3 from, int coins) {
	constexpr int worth = 10, most = 6; // of one that is seen
	constexpr float size = 26, gravity = 1800, flySeconds = 0.45f, restSeconds = 0.7f, step = 0.05f;
	Random& random = Engine::Get().random;
	// One coin for each full 10, but at least one if there is anything, and at most six: 7 gives
	// 1, 35 gives 3, 200 gives 6, 0 gives none.
	const int count = std::clamp(coins / worth, coins > 0 ? 1 : 0, most);
	for (int i = 0; i < count; ++i) {
		auto& coin = AddSprite(parent, Look::common, "coin", from.x, -from.y, from.z);
		coin.FitTo({size, 0});
		Motion::Tumble(coin.Object(), {0, random.Range(250.0f, 500.0f), 0});
		auto& mover = coin.Object().Add<ParabolaMover>();
		const Vec2 ground{
			from.x + random.Range(-70.0f, 70.0f), BattleLayout::enemyGround - random.Range(8.0f, 30.0f)};
		mover.Launch(BattleLayout::At(ground, from.z), flySeconds, gravity);
		// The rest counts from the throw, so a coin lies still for 0.25 seconds or more after its
		// flight of 0.45. Each leaves 0.05 after the one before.
		mover.After(restSeconds + step * float(i), [&mover] {
			mover.Object().SetLocalPosition({Vec2(mover.Object().LocalPosition()), BattleDepth::found});
			mover.Launch(BattleLayout::At(StageHeader::coinPlace, BattleDepth::found), flySeconds,
				-gravity / 2, [&mover] { Destroy(mover.Object()); });
		});
	}
}
