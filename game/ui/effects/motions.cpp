/*
 * Sets up tweens on the things that move, so a call returns at once and the callbacks do the work
 * later. Endless motions repeat their tween; those driven by noise or frame time ignore its value
 * and use it only to be called. Many capture the position, scale or alpha at the call and take it
 * as the state of rest, so they should be started while the thing is at rest. The callbacks hold
 * references to what they move.
 */
#include "game/ui/effects/motions.h"

#include "engine/engine.h"
#include "game/ui/effects/effect_table.h"
#include "game/ui/effects/group_fader.h"
#include "game/ui/effects/noise.h"

#include <algorithm>
#include <cmath>
#include <numbers>

void Motion::Spin(GameObject& object, float speed) {
	// The sign gives the direction and the size gives the time: -90 turns by -360 degrees in 4
	// seconds. The speed must not be 0, as the time is divided by it.
	const auto turn = [&object, way = std::copysign(360.0f, speed)](float share) {
		object.SetLocalAngles({0, 0, way * share});
	};
	Tween(object).Value(0, 1, 360 / std::abs(speed), turn).Repeat(Repeat::Restart);
}

// It rests in white for a moment, then falls towards the colour.
void Motion::Flash(Renderer& renderer, Colour colour) {
	const auto show = [&renderer, colour](float light) {
		Colour& tint = TintOf(renderer); // which may be fading
		// The light starts at 2 and is cut to 1, which makes the rest in white; at the end 0.3 of
		// the white is left. The alpha is kept from the tint, so a fade can run at the same time.
		tint = Colour(Vec3(glm::mix(colour, Colour(1), std::clamp(light, 0.3f, 1.0f))), tint.a);
	};
	Tween(renderer).Value(2, 0.3f, 0.6f, show).Repeat(Repeat::Restart);
}

void Motion::StopFlash(Renderer& renderer) {
	// This takes the whole object, so its other tweens do not outlast the flash. The alpha goes
	// back to 1 too.
	StopTweens(renderer.Object());
	TintOf(renderer) = Colour(1);
}

void Motion::Alternate(Sprite& sprite, std::string first, std::string second) {
	const auto show = [&sprite, first = std::move(first), second = std::move(second), shown = 0](
						  float at) mutable {
		const int now = at < 0 ? 1 : 2;
		if (std::exchange(shown, now) != now) sprite.Show(now == 1 ? first : second);
		// The alpha is 0 at -3, 0 and 3 and full from 0.3 away from them; at -0.15 it is half. The
		// pictures therefore change places while next to nothing is seen.
		sprite.colour.a = std::min({std::abs(at), 3 - std::abs(at), 0.3f}) / 0.3f;
	};
	Tween(sprite).Value(-3, 3, 2, show).Repeat(Repeat::Restart);
}

void Motion::Hover(GameObject& object, float reach, float speed) {
	const double begun = object.Time().Now();
	const auto move = [&object, reach, speed, rest = object.LocalPosition(), from = Wander(begun, speed)](
						  float) {
		// Taking off the value at the start lets the object set out from its place without a jump.
		// The noise follows the clock, so the restart of the tween each second does not show.
		const Vec3 way = Wander(object.Time().Now(), speed) - from;
		object.SetLocalPosition(rest + Vec3(way.x, way.y, 0) * reach);
	};
	Tween(object).Value(0, 1, 1, move).Repeat(Repeat::Restart);
}

void Motion::Sway(GameObject& object, Vec2 way, float seconds) {
	const Vec3 there = object.LocalPosition() + Vec3(way, 0);
	Tween(object).MoveLocal(there, seconds).Ease(Ease::InSine).Repeat(Repeat::BackAndForth);
}

void Motion::Pulse(GameObject& object) {
	constexpr float rest = 2, swelling = 0.5f;
	const auto swell = [&object, natural = object.LocalScale()](float at) {
		// 0 during the rest, then up to 1. At 2.25 the share is 0.5 and the sine 1, so the object
		// is 1.3 times its size; at 2.5 it is back and can start anew.
		const float share = std::max(at - rest, 0.0f) / swelling;
		object.SetLocalScale(natural * (1 + 0.3f * std::sin(share * std::numbers::pi_v<float>)));
	};
	Tween(object).Value(0, rest + swelling, rest + swelling, swell).Repeat(Repeat::Restart);
}

void Motion::Flicker(Renderer& renderer, float speed) {
	const auto burn = [&renderer, speed, strength = TintOf(renderer).a](float) {
		const float light = Wander1(renderer.Object().Time().Now(), speed);
		// A light of 0.2 gives 0.8 of the alpha found at the call. The limits keep it from going
		// out or growing stronger than it was.
		TintOf(renderer).a = strength * std::clamp(0.7f + 0.5f * light, 0.2f, 1.0f);
	};
	Tween(renderer).Value(0, 1, 1, burn).Repeat(Repeat::Restart);
}

void Motion::LookAround(GameObject& object, float first) {
	constexpr float every = 6;
	const auto look = [&object, width = object.LocalScale().x](float at) {
		// A negative width mirrors the object. The height is read each time, so another motion may
		// change it meanwhile.
		object.SetLocalScale({at < every ? -width : width, object.LocalScale().y, 1});
	};
	Tween(object).Value(0, 2 * every, 2 * every, look).Delay(first).Repeat(Repeat::Restart);
}

void Motion::Scroll(Renderer& renderer, Vec2 speed) {
	const auto move = [&renderer, speed](float) {
		Vec2& offset = renderer.OwnMaterial().offset;
		// The fraction keeps the offset from 0 to below 1, so it loses no precision over time;
		// -0.1 becomes 0.9, so both directions work.
		offset = glm::fract(offset + speed * renderer.Object().Time().Delta());
	};
	Tween(renderer).Value(0, 1, 1, move).Repeat(Repeat::Restart);
}

void Motion::Drift(GameObject& layer, Vec2 way, float seconds) {
	const Vec3 rest = layer.LocalPosition(), whole(way, 0);
	// The way back is a jump, which stays hidden if the layer looks the same after the whole way.
	const auto move = [=, &layer](float share) { layer.SetLocalPosition(rest + whole * share); };
	Tween(layer).Value(0, 1, seconds, move).Repeat(Repeat::Restart);
}

void Motion::LightUp(Sprite& sprite, float rise, float hold, float fall, float peak) {
	sprite.OwnMaterial().shader = Shader::Flash;
	const auto light = [&sprite, rise, hold, fall, peak](float at) {
		// The lower of two ramps counts. With 0.1, 0.2 and 0.3 the light is full from 0.1 to 0.3
		// and half gone at 0.45. Rise and fall are divisors and must be above 0.
		sprite.OwnMaterial().amount =
			peak * std::clamp(std::min(at / rise, (rise + hold + fall - at) / fall), 0.0f, 1.0f);
	};
	Tween(sprite).Value(0, rise + hold + fall, rise + hold + fall, light);
}

void Motion::PlayFrames(
	Sprite& sprite, std::vector<std::string> names, float secondsEach, int times, FramesEnd end) {
	// Copied before the names move into the callback below. There must be at least one name.
	const std::string first = names.front();
	const float count = float(names.size()) * float(std::max(times, 1));
	const auto show = [&sprite, names = std::move(names), count, shown = -1](float at) mutable {
		// The tween ends at the count itself, which would wrap to the first picture. Of three
		// pictures played once, 3 becomes 2.5 and the last one stays.
		const int now = int(std::min(at, count - 0.5f));
		if (std::exchange(shown, now) != now) sprite.Show(names[std::size_t(now) % names.size()]);
	};
	sprite.SetEnabled(true);
	Tween(sprite)
		.Value(0, count, secondsEach * count, show)
		.Repeat(times == 0 ? Repeat::Restart : Repeat::Once)
		.Then([&sprite, first, end] {
			if (end == FramesEnd::Rewind) sprite.Show(first);
			if (end == FramesEnd::Hide) sprite.SetEnabled(false);
		});
}

// Tells how far out it is, as a share of the kick.
static void Swing(GameObject& object, std::function<void(float)> tell) {
	constexpr float seconds = 0.7f, damping = 7, swings = 22;
	const auto swing = [tell = std::move(tell)](float at) {
		// The exponent lets the swings die down, and the last factor is 0 at 0.7 seconds, so the
		// thing ends exactly at rest.
		tell(std::exp(-damping * at) * std::sin(swings * at) * (1 - at / seconds));
	};
	Tween(object).Value(0, seconds, seconds, swing);
}

void Motion::Spring(GameObject& object, float kick) {
	Swing(object, [&object, kick](float out) { object.SetLocalScale(Vec3(1 + kick * out)); });
}

void Motion::SpringUp(GameObject& object, float height) {
	const auto show = [&object, height, place = object.LocalPosition()](
						  float out) { object.SetLocalPosition(place + Vec3(0, height * out, 0)); };
	Swing(object, show);
}

void Motion::TapPop(GameObject& object) {
	constexpr float size = 1.12f, seconds = 0.2f;
	const Vec3 own = object.LocalScale();
	Tween(object).Scale(own * Vec3(size, size, 1), seconds).Then([&object, own] {
		PlayEffect("ring", object, {0, 0, -5}, Colour(1), 0.6f);
		Tween(object).Scale(own, seconds);
		PlayEffect("flash", object, {0, 0, -5}, Colour(1), 0.2f);
	});
}

void Motion::PopUp(GameObject& object, float readSeconds) {
	constexpr float small = 0.2f, seconds = 0.25f, shrinkSeconds = 0.1f;
	const Vec3 own = object.LocalScale();
	object.SetLocalScale(own * small);
	Tween(object).Scale(own, seconds).Ease(Ease::OutBack);
	// Both tweens are set up now, and the delay puts them in order: with 0.75 seconds to read, the
	// shrinking begins after 1 second.
	Tween(object).Scale(own * small, shrinkSeconds).Delay(seconds + readSeconds).Then([&object] {
		const Vec3 place = object.LocalPosition();
		// The effect counts y downwards, unlike the local position, hence the minus. It belongs to
		// the parent because the object is destroyed next.
		PlayEffect("burst", *object.Parent(), {place.x, -place.y, place.z}, Colour(1), 0.3f);
		Destroy(object);
	});
}

void Motion::DriftOff(GameObject& object, Vec2 way, float seconds) {
	constexpr float fadeSeconds = 0.4f;
	Tween(object)
		.MoveLocal(object.LocalPosition() + Vec3(way, 0), seconds)
		.Ease(Ease::Linear)
		.Then([&object] { GroupFader::FadeAway(object, fadeSeconds); });
}

void Motion::Tilt(GameObject& object, float most) {
	// Added to the present angle, so several calls add up.
	object.SetLocalAngles(object.LocalAngles() + Vec3(0, 0, Engine::Get().random.Range(-most, most)));
}
