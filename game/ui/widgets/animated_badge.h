#pragma once

#include "engine/render.h"
#include "game/core/behaviour.h"

#include <string>
#include <vector>

// Comes up at one of its places, now here, now there, and moves from picture to picture. It carries something
// when there is news for the player.
class AnimatedBadge : public BehaviourBase {
public:
	struct Place {
		Vec2 at; // y downwards
		Vec2 scale{1};
	};

	Ref<Sprite> frame, companion; // the latter shows the frame's name with "_letter"
	Ref<GameObject> mark;         // there with the companion
	std::vector<Place> places;
	std::vector<std::string> frameNames;
	float depth = 0;

	void ShowAtRandomPlace(); // unseen until it fades in
	void FadeIn(float seconds), FadeOut(float seconds);

private:
	void Fade(float from, float to, float seconds);
	void SetAlpha(float);
	void ShowFrame(float share);
};
