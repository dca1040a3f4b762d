/*
 * Moves one gem's picture through a small state machine. The public orders set the target and call
 * Begin, which cleans up after the act that was cut short and starts the clock; Update then
 * advances the clock and Advance draws the act for that moment. An act ends by beginning another,
 * down to Rest or Gone, in which the view is disabled. Since Begin takes the current place as the
 * start of the movement, an order that starts elsewhere has to call Put first.
 */
#include "game/battle/board/gem_view.h"

#include "engine/tween.h"
#include "game/battle/board/gem_bursts.h"
#include "game/battle/rules/element.h"
#include "game/battle/rules/puzzle_gem.h"
#include "game/battle/views/battle_layout.h"
#include "game/battle/views/battle_sound.h"

#include <numbers>

namespace {

using BattleLayout::cell;

constexpr float pi = std::numbers::pi_v<float>;
constexpr float restScale = cell / GemView::pictureSize;
constexpr float faint = 0.3f;
constexpr float gravity = 45 * cell, tumbleGravity = 2600;
constexpr float tilt = 14, settleTime = 0.12f, circleTime = 0.13f, landTime = 0.22f, appearTime = 0.4f,
				turnTime = 0.5f, swellTime = 0.07f, tumbleTime = 1.2f;

} // namespace

std::string GemView::FaceOf(const PuzzleGem& gem) {
	constexpr int hiddenFace = 7;
	// A hidden gem still shows its level: kind 3 at level 2 is "enhanced_3", and "enhanced_7" when
	// hidden.
	return (gem.level == 1 ? "gem_" : "enhanced_") + std::to_string(gem.hidden ? hiddenFace : gem.kind);
}

// Solves the path used by Act::Fall for time. One cell takes sqrt(2 / 45), about 0.21 seconds, and
// four cells twice that.
float GemView::FallTime(float height) { return std::sqrt(2 * height / gravity); }

void GemView::ShowFace(const PuzzleGem& gem) {
	face = FaceOf(gem);
	kind = gem.kind;
	// During a turn the new face waits until the gem has shrunk; Advance shows it then.
	if (act != Act::Turn) sprite->Show(face);
}

Vec2 GemView::Place() const {
	const Vec3 position = Object().LocalPosition();
	return {position.x, -position.y};
}

void GemView::Put(Vec2 at) { Object().SetLocalPosition({at.x, -at.y, Object().LocalPosition().z}); }

void GemView::Look(Vec2 scale, float alpha) {
	Object().SetLocalScale({restScale * scale, 1});
	sprite->colour.a = alpha;
}

void GemView::Begin(Act next, float delay) {
	// A turn that is cut short may not have shown its new face yet.
	if (act == Act::Turn) sprite->Show(face);
	if (act == Act::Tumble || act == Act::Settle) Object().SetLocalAngles({});
	act = next;
	// A negative clock holds the act back, since Update doesn't call Advance before 0.
	clock = -delay;
	from = Place();
	SetEnabled(act != Act::Rest && act != Act::Gone);
	sprite->SetEnabled(act != Act::Gone);
	sprite->SetMaterial(plain);
	// A gem that is to appear stays invisible during its delay; others begin at full size and
	// opacity.
	Look(Vec2(1), act == Act::Appear ? 0 : 1);
}

void GemView::Stand(Vec2 at) {
	Begin(Act::Rest);
	Put(place = at);
}

void GemView::StandFaintly(Vec2 at) {
	Stand(at);
	// This comes after Stand, whose Begin resets scale and alpha.
	Look(Vec2(0.9f), faint);
}

void GemView::Settle(Vec2 hand, Vec2 at) {
	Put(hand);
	place = at;
	Begin(Act::Settle);
}

void GemView::Circle(Vec2 at) {
	place = at;
	Begin(Act::Circle);
}

void GemView::Fall(Vec2 start, Vec2 at) {
	Put(start);
	place = at;
	Begin(Act::Fall);
}

void GemView::Appear(Vec2 at, float delay) {
	Put(place = at);
	Begin(Act::Appear, delay);
}

void GemView::Turn(const PuzzleGem& gem, float delay) {
	Put(place);
	Begin(Act::Turn, delay);
	// Begin has to come first: with act at Turn, ShowFace stores the face without showing it.
	ShowFace(gem);
}

void GemView::Pop(float delay) {
	Put(place);
	Begin(Act::Pop, delay);
}

void GemView::Tumble(float delay, Vec3 degrees) {
	spin = degrees;
	Begin(Act::Tumble, delay);
}

void GemView::Update() {
	clock += Time().Delta();
	if (clock >= 0) Advance(clock);
}

void GemView::Advance(float t) {
	switch (act) {
	case Act::Settle: {
		const float share = std::min(t / settleTime, 1.0f);
		Put(glm::mix(from, place, Eased(Ease::OutCubic, share)));
		Look(Vec2(glm::mix(1.2f, 1.0f, Eased(Ease::OutBack, share))));
		Object().SetLocalAngles({0, 0, tilt * (1 - share)});
		// The comparison is exact because min returns 1 itself once the time is over.
		if (share == 1) Begin(Act::Rest);
		break;
	}
	case Act::Circle: {
		const float share = std::min(t / circleTime, 1.0f), angle = pi * Eased(Ease::OutSine, share);
		const Vec2 middle = (from + place) / 2.0f, arm = from - middle;
		Vec2 aside{-arm.y, arm.x};
		if (aside.x + 2 * aside.y < 0) aside = -aside; // it passes below or on the right
		// Half an ellipse, half as wide as it is long. From (0, 0) to (100, 0) the gem is at (50,
		// 25) midway, which is below, as y grows downwards.
		Put(middle + arm * std::cos(angle) + aside * 0.5f * std::sin(angle));
		Look(Vec2(1 - 0.14f * std::sin(angle)));
		if (share == 1) Stand(place);
		break;
	}
	case Act::Fall: {
		const float y = from.y + gravity / 2 * t * t;
		Put({place.x, std::min(y, place.y)});
		if (y >= place.y) {
			Begin(Act::Land);
			PlayBattleSound("land");
		}
		break;
	}
	case Act::Land: {
		const float share = std::min(t / landTime, 1.0f);
		// A fading swing that starts at about 0.14, so the gem lands 1.1 wide and 0.86 high.
		const float squash = 0.2f * (1 - share) * std::sin(2.5f * pi * share + pi / 4);
		Look({1 + squash * 0.7f, 1 - squash});
		// Lowered by half of the lost height, so that its lower edge stays on the ground.
		Put(place + Vec2(0, squash * cell / 2));
		if (share == 1) Stand(place);
		break;
	}
	case Act::Appear: {
		const float share = std::min(t / appearTime, 1.0f);
		Look(Vec2(glm::mix(0.2f, 1.0f, Eased(Ease::OutBack, share))), std::min(share * 3, 1.0f));
		if (share == 1) Begin(Act::Rest);
		break;
	}
	case Act::Turn: {
		const float share = std::min(t / turnTime, 1.0f);
		if (share < 0.4f) {
			Look(Vec2(1 - Eased(Ease::InCubic, share / 0.4f)));
			break;
		}
		sprite->Show(face);
		Look(Vec2(Eased(Ease::OutBack, (share - 0.4f) / 0.6f)));
		// The new face is bright from 0.4 to 0.65 of the turn.
		sprite->SetMaterial(share < 0.65f ? bright : plain);
		if (share == 1) Begin(Act::Rest);
		break;
	}
	case Act::Pop:
		Look(Vec2(1 + 0.25f * std::min(t / swellTime, 1.0f)));
		sprite->SetMaterial(bright);
		if (t < swellTime) break;
		// The bursts take the place and sprite of the gem, so this goes before Hide.
		bursts->Break(*this, Element::colours[kind]);
		Hide();
		break;
	case Act::Tumble:
		// It first hops up by 13 units, reached after 0.1 seconds, and then drops.
		Put(from + Vec2(0, -260 * t + tumbleGravity / 2 * t * t));
		Object().SetLocalAngles(spin * t);
		if (t > tumbleTime) Hide();
		break;
	case Act::Rest:
	case Act::Gone: break;
	}
}
