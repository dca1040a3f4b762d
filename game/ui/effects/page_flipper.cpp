/*
 * Moves between pages that share one place, by tweening the old one out to a side while the new
 * one comes in opposite. Show and TurnEvery both stop the running timer first and end in Turn,
 * which wraps the page number, so callers may count past either end.
 */
#include "game/ui/effects/page_flipper.h"

#include "engine/tween.h"

namespace {

constexpr float turnSeconds = 0.3f, slant = 10;

// `away` is 0 where the page belongs, and 1 or -1 where it can't be seen.
void Place(GameObject& page, Vec3 place, Vec3 scale, float away, float reach) {
	page.SetLocalPosition(place + Vec3(reach * away, 0, 0));
	page.SetLocalScale(scale * Vec3(Vec2(1 - std::abs(away)), 1));
	page.SetLocalAngles({0, 0, -slant * away});
}

} // namespace

void PageFlipper::Add(GameObject& page) {
	pages.push_back({page, page.LocalPosition(), page.LocalScale()});
	page.SetActive(pages.size() == 1);
}

void PageFlipper::Show(int page, bool turns) {
	Stop(turning);
	Turn(page, turns);
}

void PageFlipper::TurnEvery(float seconds) {
	Stop(turning);
	turning = Every(seconds, seconds, [this] { Turn(current + 1, true); });
}

void PageFlipper::Turn(int page, bool turns) {
	if (pages.empty()) return;
	const int count = int(pages.size()), way = page < current ? -1 : 1;
	// With 3 pages, page 3 becomes 0 and page -1 becomes 2; `way` was taken before the wrap, so
	// the direction stays the one asked for.
	const int next = (page % count + count) % count;
	if (next == current) return;

	const Page leaving = pages[current], coming = pages[next];
	current = next;
	// A turn may begin while another still runs, so each page drops its tweens and goes back to
	// its rest first.
	for (const Page& each : pages) {
		StopTweens(*each.object);
		Place(*each.object, each.place, each.scale, 0, reach);
		each.object->SetActive(each.object == coming.object || (turns && each.object == leaving.object));
	}
	if (onTurned) onTurned();
	if (!turns) return;

	const auto leave = [=, reach = reach](float share) {
		Place(*leaving.object, leaving.place, leaving.scale, way * share, reach);
	};
	const auto come = [=, reach = reach](float share) {
		Place(*coming.object, coming.place, coming.scale, way * (share - 1), reach);
	};
	// Puts the new page aside at once, before its tween first runs.
	come(0);
	Tween(*coming.object).Value(0, 1, turnSeconds, come).Ease(Ease::OutSine);
	Tween(*leaving.object).Value(0, 1, turnSeconds, leave).Ease(Ease::OutSine).Then([=, reach = reach] {
		Place(*leaving.object, leaving.place, leaving.scale, 0, reach);
		leaving.object->SetActive(false);
	});
}
