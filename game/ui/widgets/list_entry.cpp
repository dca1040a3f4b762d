#include "game/ui/widgets/list_entry.h"

#include "game/ui/look.h"

// An entry out of use only takes its place, and stands there when it is needed.
float ListEntry::Slide(float from, float to, float delay, Ease ease) {
	const bool isSeen = Object().IsActive();
	StopTweens(*body);
	const Vec3 place = body->LocalPosition();
	body->SetLocalPosition({isSeen ? from : to, place.y, place.z});
	if (!isSeen) return 0;
	Tween(*body).MoveX(to, Look::slideSeconds).Delay(delay).Ease(ease);
	return delay + Look::slideSeconds;
}

float ListEntry::SlideIn(float delay) { return Slide(hiddenX, 0, delay, Ease::OutCubic); }

float ListEntry::SlideOut(float delay) { return Slide(0, hiddenX, delay, Ease::InCubic); }
