/*
 * Draws a thumb on a track to show which part of a longer content is in view. Fit measures the
 * area, and unless it finds the content longer than that, Follow does nothing. Otherwise Follow
 * places the thumb and fades the bar in, and a timer fades it out again unless it is kept visible.
 * The static methods pass their calls to one shared instance, made by the first Attach.
 */
#include "game/ui/widgets/scroll_indicator.h"

#include "engine/engine.h"
#include "engine/tween.h"

#include <algorithm>
#include <cmath>

namespace {

Ref<ScrollIndicator> instance;

constexpr float rightMargin = 20, endMargin = 2, shortestOwn = 12;
constexpr float fadeSeconds = 0.2f, lingerSeconds = 0.5f;

} // namespace

void ScrollIndicator::Attach(GameObject& area, float contentLength) {
	if (!instance) instance = Prefab("ui/scroll").Spawn<ScrollIndicator>();
	instance->Fit(area, contentLength);
}

void ScrollIndicator::Scroll(float offset) {
	if (instance) instance->Follow(offset);
}

void ScrollIndicator::Hide() {
	if (instance) instance->FadeOut();
}

ScrollIndicator& ScrollIndicator::Create(GameObject& area, float contentLength, bool keepVisible) {
	auto& indicator = Prefab("ui/scroll").Spawn<ScrollIndicator>(area);
	indicator.shortest = shortestOwn;
	indicator.keepVisible = keepVisible;
	indicator.Fit(area, contentLength);
	return indicator;
}

void ScrollIndicator::Fit(GameObject& area, float contentLength) {
	const Bounds bounds = area.Get<BoxCollider>()->WorldBounds();
	lastOffset = 0;
	visibleLength = bounds.size.y;
	scrollable = visibleLength < contentLength;
	Stop(linger);
	StopTweens(Object());
	Paint(0);
	shown = false;
	if (!scrollable) return;

	// Content of 1000 in a view of 400 gives a ratio of 2.5 and a thumb of 160.
	ratio = contentLength / visibleLength;
	thumbLength = visibleLength / ratio;
	Object().Attach(area, {bounds.size.x - rightMargin, 0, -30});
	track->size.y = visibleLength;
	Place(0);
	if (keepVisible) Paint(1);
}

// The thumb is squeezed where the content is pulled past an end.
void ScrollIndicator::Place(float offset) {
	// Pulled 100 past the top in a view of 400 with a ratio of 2.5, the thumb would span −40 to
	// 120; cut off at 0, it is 120 long instead of 160.
	const float from = std::max(offset / ratio, 0.0f);
	const float to = std::min(offset / ratio + thumbLength, visibleLength);
	const float length = std::clamp(std::trunc(to - from), shortest, visibleLength - 2 * endMargin);
	const float top = std::clamp(from, endMargin, visibleLength - endMargin - length);
	const Vec3 place = thumb->Object().LocalPosition();
	thumb->size.y = length;
	thumb->Object().SetLocalPosition({place.x, -top, place.z});
}

void ScrollIndicator::Follow(float offset) {
	// lastOffset stays as it is for a skipped move, so slow steps add up until they count.
	if (!scrollable || std::abs(lastOffset - offset) < 2) return;
	lastOffset = offset;
	Place(offset);
	if (keepVisible) return;
	if (!shown) Fade(1);
	shown = true;
	Stop(linger);
	linger = After(lingerSeconds, [this] { FadeOut(); });
}

void ScrollIndicator::FadeOut() {
	Stop(linger);
	if (shown) Fade(0);
	shown = false;
}

void ScrollIndicator::Fade(float to) {
	StopTweens(Object());
	// Starting at the present alpha lets a fade turn round halfway without a jump.
	Tween(Object()).Value(thumb->colour.a, to, fadeSeconds, [this](float alpha) { Paint(alpha); });
}

void ScrollIndicator::Paint(float alpha) { track->colour.a = thumb->colour.a = alpha; }
