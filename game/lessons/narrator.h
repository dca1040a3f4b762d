#pragma once

#include "game/core/behaviour.h"

#include <string>

// The sprite that leads newcomers, and what it says. What it covers can't be touched.
class Narrator : public BehaviourBase {
public:
	// At this height of the parent, which has the design space's units. A new one replaces the old.
	static void Show(GameObject& parent, float y, float z, std::string text, Fn onLeave = {});
	static void Hide();
};
