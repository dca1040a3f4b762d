#pragma once

#include "engine/render.h"
#include "game/core/behaviour.h"
#include "game/net/progress_step.h"

#include <vector>

// While locked, touches count only when allowed.
struct TutorialLock {
	static inline bool locked = false, allow = false;
};

// The hand that shows what a finger is to do, over and over. A new one replaces the old.
class GuidePointer : public BehaviourBase {
public:
	static inline Ref<GuidePointer> current;
	// Places are in the design space, as far as the parent's are.
	// Of several, one after the other: any will do.
	static GuidePointer& Touch(GameObject& parent, std::vector<Vec2> places, float z, bool fromAbove = false);
	static GuidePointer& Drag(GameObject& parent, std::vector<Vec2> way, float z);
	static void Hide();

	bool IsDown() const { return isDown; } // the finger touches, or holds what it drags
	Vec2 Tip() const;                      // on the screen
	bool Drags() const { return way.size() > 1; }

	void Update() override;

	Ref<Sprite> hand; // set by the builder of the prefab

private:
	static GuidePointer& Create(GameObject& parent, std::vector<Vec2> way, float z);

	std::vector<Vec2> way, choices;
	Vec2 tip{0};
	float clock = 0;
	bool isDown = false, isFromAbove = false;
};

// What stays light when the rest gets dark: a framed button, a thing without a frame and what is around it,
// or all.
enum class GuideLight { Frame, Round, Everywhere };

// Darkens all but one place. Touches go through it everywhere. A new one replaces the old.
class GuideMask : public BehaviourBase {
public:
	static void Show(GameObject& parent, Rect place, float z, GuideLight = GuideLight::Frame);
	static void Hide();

	void Update() override;

private:
	Ref<SlicedSprite> edge; // golden, around the window
	float clock = 0;
};
