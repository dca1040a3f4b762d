#pragma once

#include "game/core/behaviour.h"

#include <string>

// The sprite that leads newcomers, and what it says. What it covers can't be touched.
class Narrator : public BehaviourBase {
public:
	// Its upper edge; it gets as high as its text. The parent has the design space's units.
	struct Place {
		float left, top, width;
	};
	// Over the header, so that titles stay in sight, or above the menu. In battles, beside the pause button.
	static constexpr Place high{5, 2, 630}, low{5, 730, 630}, inBattle{5, 2, 503};
	static constexpr Place overTeam{5, 294, 630}; // what stands above the enemies stays in sight
	static constexpr Place overGems{5, 430, 630}; // enemies and team do, too
	// A new one replaces the old.
	static void Show(GameObject& parent, Place, float z, std::string text, Fn onLeave = {});
	static void MoveTo(float top);
	static void WhenTouchedInBattle(Fn);
	static void Hide();
	static bool HasButtonAt(Vec2 place); // in the design space

	// A text may begin with the seconds that it needs to be read: "3~". They are cut off and returned;
	// without them, -1.
	static int ReadCountPrefix(std::string& text);

private:
	Ref<BoxCollider> button; // leaves the lessons
};
