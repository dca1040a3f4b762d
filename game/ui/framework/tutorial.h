#pragma once

#include "game/core/behaviour.h"

// How far the player has come in the guided first steps.
namespace ProgressStep {

inline constexpr int finished = 90;

bool IsActive(); // once false it stays false until Reset
int Get();
void Set(int), Advance(), Reset();

} // namespace ProgressStep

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
