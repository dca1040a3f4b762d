/*
 * Starts short tweens on an object and returns at once, so what must follow them belongs in
 * `done`. Press, Release and Pop set absolute scales, which suits objects whose scale at rest is
 * 1.
 */
#include "game/ui/widgets/press_effect.h"

#include "engine/tween.h"
#include "game/ui/effects/group_fader.h"
#include "game/ui/look.h"

constexpr float pressedScale = 0.98f, pressSeconds = 0.05f, popScale = 1.15f;

void PressEffect::Press(GameObject& object) { Tween(object).Scale(pressedScale, pressSeconds); }

void PressEffect::Release(GameObject& object) { Tween(object).Scale(1, pressSeconds); }

void PressEffect::Pop(GameObject& object, Fn done) {
	// Runs when the growth has ended, so `done` comes after about 0.25 seconds in all.
	const auto back = [object = Ref(object), done = std::move(done)] {
		Tween(object).Scale(1, 0.15f).Ease(Ease::OutBack).Then(done);
	};
	Tween(object).Scale(popScale, 0.1f).Ease(Ease::OutCubic).Then(back);
}

void PressEffect::FadeIn(GameObject& object) {
	auto& fader = object.Add<GroupFader>();
	// Takes no time and so hides the object before the fade in begins.
	fader.FadeOut(0);
	fader.FadeIn(Look::slideSeconds);
}

void PressEffect::SlideTo(GameObject& object, Vec3 localPlace, Fn done) {
	Tween(object).MoveLocal(localPlace, Look::slideSeconds).Ease(Ease::OutCubic).Then(std::move(done));
}
