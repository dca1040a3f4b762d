#pragma once

#include "game/core/behaviour.h"

#include <string>

// The sprite that leads newcomers, and what it says. What it covers can't be touched.
class Narrator : public BehaviourBase {
public:
	// At this height of the parent, which has the design space's units. A new one replaces the old.
	static void Show(GameObject& parent, float y, float z, std::string text, Fn onLeave = {});
	static void Hide();
	static bool HasButtonAt(Vec2 place); // in the design space

	// A text may begin with the seconds that it needs to be read: "3~". They are cut off and returned;
	// without them, -1.
	static int ReadCountPrefix(std::string& text);

private:
	Ref<BoxCollider> button; // leaves the lessons
};
