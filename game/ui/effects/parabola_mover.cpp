/*
 * Flies an object along a parabola, frame by frame, and switches itself off on landing. Hop is a
 * chain of launches to the same spot.
 */
#include "game/ui/effects/parabola_mover.h"

#include <algorithm>
#include <utility>

void ParabolaMover::Launch(Vec3 to, float seconds, float pull, Fn then) {
	goal = to;
	left = seconds;
	gravity = pull;
	landed = std::move(then);
	velocity = (goal - Object().LocalPosition()) / seconds;
	// Half the flight climbs, half falls: 2 seconds at a pull of 100 add 100 upwards.
	velocity.y += gravity * seconds / 2;
	SetEnabled(true);
}

void ParabolaMover::Hop(int times, float seconds, float pull) {
	if (times == 0) return size.reset();
	if (!size) size = Object().LocalScale();
	Launch(Object().LocalPosition(), seconds, pull, [=, this] { Hop(times - 1, 0.7f * seconds, pull); });
}

void ParabolaMover::Swell() {
	constexpr float growth = 0.004f; // for each pixel of height
	if (size) Object().SetLocalScale(*size * (1 + growth * (Object().LocalPosition().y - goal.y)));
}

void ParabolaMover::Update() {
	const float step = std::min(Time().Delta(), left);
	left -= step;
	if (left > 0) {
		Object().SetLocalPosition(
			Object().LocalPosition() + velocity * step - Vec3(0, gravity * step * step / 2, 0));
		velocity.y -= gravity * step;
		return Swell();
	}
	Object().SetLocalPosition(goal);
	Swell();
	SetEnabled(false);
	// The callback is taken out first, since it may launch again and set a new `landed`.
	if (const Fn then = std::exchange(landed, {})) then();
}
