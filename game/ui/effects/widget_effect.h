#pragma once

#include "game/core/behaviour.h"

#include <functional>

enum class EffectEndMode { DestroyObject, Deactivate, None };

// Something that plays for a while, by a clock of its own: with all that it is made of, it can be held,
// hurried, begun anew and brought to its end at once.
class WidgetEffect : public BehaviourBase {
public:
	// What is seen, below an object that is new at each start.
	using Build = std::function<void(GameObject&)>;

	// Below the parent, x to the right and y downwards. Without a length it goes on until it is finished.
	static WidgetEffect& Play(GameObject& parent, Vec3 place, float seconds, Build);
	// What follows it, once at each end.
	WidgetEffect& Then(Fn, EffectEndMode = EffectEndMode::DestroyObject);

	using CoroutineHost::Stop;
	void Stop() { Time().paused = true; }
	void Resume() { Time().paused = false; }
	void SetPace(float pace) { Time().scale = pace; }
	void Restart();
	void Complete(); // the rest passes at once, unheard
	void Finish();   // now, as it stands

private:
	Build build;
	float length = 0;
	EffectEndMode endMode = EffectEndMode::DestroyObject;
	Fn then;
	Ref<GameObject> shown;
	Routine ending;
	bool playing = false;
};
