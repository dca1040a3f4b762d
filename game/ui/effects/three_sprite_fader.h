#pragma once

#include "engine/render.h"
#include "game/core/behaviour.h"

#include <array>

// Each time it is enabled it plays one half and disables itself: the first sprite comes, then the other two;
// next time all three go.
class ThreeSpriteFader : public BehaviourBase {
public:
	std::array<Ref<Sprite>, 3> sprites;

	void Update() override;

private:
	enum { First, Others, Leave } stage = First;
	float progress = 0, speed = 1;
};
