#pragma once

#include "game/core/behaviour.h"
#include "game/core/progress_step.h"

// While locked, touches count only when allowed.
struct TutorialLock {
	static inline bool locked = false, allow = false;
};

// The bobbing hand that shows where to touch. A new one replaces the old.
class GuidePointer : public BehaviourBase {
public:
	static inline Ref<GuidePointer> current;
	static GuidePointer& Create(Vec3 point);
	void Play();
	static void Hide();
};
