/*
 * Remembers the alpha of each renderer below the object and multiplies it by a common share that
 * moves towards a goal every frame. At the goal the component disables itself, and at 0 it also
 * deactivates the object.
 */
#include "game/ui/effects/group_fader.h"

#include "engine/tween.h"

#include <algorithm>

void GroupFader::FadeIn(float seconds) {
	SetActive(true);
	FadeTo(1, seconds);
}

void GroupFader::FadeOut(float seconds) { FadeTo(0, seconds); }

void GroupFader::FadeAway(GameObject& object, float seconds) {
	object.Add<GroupFader>().FadeOut(seconds);
	Destroy(object, seconds);
}

void GroupFader::FadeTo(float share, float seconds) {
	// Only at full strength are the present alphas the real ones. During a fade the known parts
	// keep what was stored, or they would come back too weak.
	if (shown == 1) parts.clear();
	for (Renderer* renderer : Object().GetInTree<Renderer>()) {
		if (std::ranges::find(parts, Ref(renderer), &Part::renderer) == parts.end())
			parts.push_back({renderer, TintOf(*renderer).a});
	}
	goal = share;
	speed = seconds > 0 ? 1 / seconds : 0;
	SetEnabled(speed > 0);
	Show(speed > 0 ? shown : goal);
}

void GroupFader::Update() {
	const float step = speed * Time().Delta();
	// The limits make the share land exactly on the goal, which the comparison below relies on.
	Show(shown < goal ? std::min(shown + step, goal) : std::max(shown - step, goal));
	if (shown == goal) SetEnabled(false);
}

void GroupFader::Show(float share) {
	shown = share;
	for (const Part& part : parts) {
		if (part.renderer) TintOf(*part.renderer).a = part.alpha * share;
	}
	if (shown == 0 && goal == 0) SetActive(false);
}
