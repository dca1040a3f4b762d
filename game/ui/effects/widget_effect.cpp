/*
 * Shows freshly built content below its object and ends it when its own clock has run the length.
 * Restart and Finish share the flag playing, so what follows runs at most once for each start.
 */
#include "game/ui/effects/widget_effect.h"

#include "game/ui/ui_parts.h"

WidgetEffect& WidgetEffect::Play(GameObject& parent, Vec3 place, float seconds, Build build) {
	GameObject& root = AddPart(parent, "effect", place.x, place.y, place.z);
	root.OwnTime();
	auto& effect = root.Add<WidgetEffect>();
	effect.build = std::move(build);
	effect.length = seconds;
	effect.Restart();
	return effect;
}

WidgetEffect& WidgetEffect::Then(Fn next, EffectEndMode mode) {
	then = std::move(next);
	endMode = mode;
	return *this;
}

void WidgetEffect::Restart() {
	// The old timer would otherwise end the new run too early.
	Stop(ending);
	if (shown) Destroy(shown);
	Time().Skip(0);
	Resume();
	SetActive(true);
	playing = true;
	shown = AddPart(Object(), "shown");
	build(*shown);
	if (length > 0) ending = After(length, [this] { Finish(); });
}

void WidgetEffect::Complete() {
	// Without a length no timer runs, so nothing would come of skipping.
	if (length == 0) return Finish();
	Resume();
	SetPace(1);
	Time().Skip(length + 1);
}

void WidgetEffect::Finish() {
	if (!std::exchange(playing, false)) return;
	Stop(ending);
	Time().Skip(0);
	if (endMode == EffectEndMode::DestroyObject) Destroy(Object());
	if (endMode == EffectEndMode::Deactivate) SetActive(false);
	if (then) then();
}
