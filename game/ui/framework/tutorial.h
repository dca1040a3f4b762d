#pragma once

#include "engine/behaviour_base.h"

// How far the player has come in the guided first steps.
namespace ProgressStep {

bool IsActive(); // once false it stays false until Reset
int Get();       // 90 when finished
void Set(int), Advance(), Reset();

} // namespace ProgressStep

// While locked, touches count only when allowed.
struct TutorialLock {
	static inline bool locked = false, allow = false;
};

// The bobbing hand that shows where to touch.
class GuidePointer : public BehaviourBase {
public:
	static inline Ref<GuidePointer> current;
	static GuidePointer& Create(Vec3 point); // replaces the one that is shown
	void Play(), Hide();
};
