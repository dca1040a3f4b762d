/*
 * Blends each sensor reading into a running value and places the object against it, sideways from
 * where it stood at the start.
 */
#include "game/ui/effects/tilt_motion.h"

#include <algorithm>

void TiltMotion::Start() {
	rest = Object().LocalPosition().x;
	const auto tilt = read();
	if (tilt) filtered = tilt->x;
	SetEnabled(tilt.has_value()); // a device without a sensor never gets one
}

void TiltMotion::Update() {
	const auto tilt = read();
	if (!tilt) return;
	filtered += (tilt->x - filtered) * std::min(Time().Delta() / smoothing, 1.0f);
	Vec3 place = Object().LocalPosition();
	// With the defaults, a filtered 0.1 puts it 160 below rest.
	place.x = rest - travel * std::clamp(filtered / sensitivity, -1.0f, 1.0f);
	Object().SetLocalPosition(place);
}
