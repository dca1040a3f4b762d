/*
 * The emission timer reads the particles' own rate once at its start, then every frame derives the
 * current rate from that and its age. The destroyer waits until the particles have stopped and the
 * last live one is gone, then removes an object. Scaling is a single change of settings and lasts.
 */
#include "game/ui/effects/emitters.h"

#include "engine/particles.h"

#include <algorithm>

void EmissionTimer::Start() {
	auto& particles = *Object().Get<Particles>();
	rate = particles.rate;
	particles.emitting = false;
}

void EmissionTimer::Update() {
	auto& particles = *Object().Get<Particles>();
	age += Time().Delta();
	// With delay 0 and duration 1 this is 1 up to age 1, 0.5 at age 1.5 and 0 from age 2 on.
	const float share = std::clamp(1 + delay + duration - age, 0.0f, 1.0f);
	particles.emitting = age >= delay && share > 0;
	particles.rate = rate * share;
	if (share == 0) particles.Stop();
}

void ParticleAutoDestroy::Update() {
	auto& particles = *Object().Get<Particles>();
	if (particles.IsPlaying() || !particles.Live().empty()) return;
	GameObject* const parent = Object().Parent();
	Destroy(destroyParent && parent ? *parent : Object());
}

void ScaleEmitters(GameObject& object, float size, float pace) {
	const auto scale = [](Interval& range, float factor) {
		range.low *= factor;
		range.high *= factor;
	};
	for (Particles* particles : object.GetInTree<Particles>()) {
		scale(particles->size, size);
		scale(particles->speed, pace);
		scale(particles->spin, pace);
		particles->gravity *= pace;
	}
}
