#pragma once

#include "game/core/behaviour.h"

#include <vector>

// Shows and hides its object with all below it. Every part comes back as strong as it was.
class GroupFader : public BehaviourBase {
public:
	void FadeIn(float seconds);
	void FadeOut(float seconds); // then the object is inactive

	// Fades a thing that is no longer needed, and destroys it.
	static void FadeAway(GameObject&, float seconds);

	void Update() override;

private:
	struct Part {
		Ref<Renderer> renderer;
		float alpha; // its own
	};
	void FadeTo(float share, float seconds);
	void Show(float share);

	std::vector<Part> parts;
	float shown = 1, goal = 1, speed = 0;
};
