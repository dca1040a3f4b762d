#include "game/battle/views/stage/drop_token.h"

#include "engine/engine.h"
#include "game/battle/views/battle_sound.h"
#include "game/battle/views/digits.h"
#include "game/battle/views/stage/effects.h"
#include "game/battle/views/stage/parabola_mover.h"
#include "game/net/monster.h"
#include "game/ui/ui_parts.h"

#include <fmt/format.h>

namespace {

constexpr const char* atlas = "battle/drops";
constexpr float size = 46, dropHeight = 90, dropSeconds = 0.4f;
constexpr float hopSeconds = 0.67f, flightSeconds = 0.75f, flightGravity = 1280;

std::string PictureOf(const Drop& drop) {
	if (drop.kind == Drop::Card) return fmt::format("egg_{}", Monster(drop.item).element);
	return drop.kind == Drop::Amount ? "purse" : "chest";
}

} // namespace

void DropToken::Build(const FieldDrop& field) {
	drop = field.drop;
	enemySlot = field.enemySlot;
	auto& picture = AddSprite(Object(), atlas, PictureOf(drop), 0, 0, 0, Anchor::Lower);
	picture.scale = Vec2(size / picture.Size().y);

	GameObject& body = picture.Object();
	body.SetLocalPosition({0, dropHeight, 0});
	Tween(body).MoveY(0, dropSeconds).Ease(Ease::InCubic).Then([&body] {
		Tween(body).Scale({1.25f, 0.75f, 1}, 0.08f).Then([&body] {
			Tween(body).Scale(1, 0.3f).Ease(Ease::OutBack);
		});
	});
}

void DropToken::Collect(Vec2 counter) {
	collected = true;
	StartCoroutine(FlyToCounter(counter));
}

// Hops for joy, shows what it is worth, and flies off.
Coroutine DropToken::FlyToCounter(Vec2 counter) {
	auto& mover = Object().Add<ParabolaMover>();
	const Vec3 place = Object().LocalPosition();
	mover.Launch(place, hopSeconds / 2, 4000);
	Effects::AddGlow(Object(), "ring", Look::accent, Vec2(30), Vec2(120), 0.4f);
	if (drop.kind == Drop::Amount) {
		AddDigits(Object(), 0, -size - 16, -1, 26, 4).Write(fmt::format("+{}", drop.amount));
	}
	co_await Seconds(hopSeconds);
	PlayBattleSound("collect");
	Tween(Object()).Scale(0.6f, flightSeconds);
	mover.Launch({counter, place.z}, flightSeconds, flightGravity, [this] { Destroy(Object()); });
}
