#pragma once

#include "engine/tilt.h"
#include "game/core/behaviour.h"

#include <functional>

// Shifts its object sideways as the player tilts the device, smoothly.
class TiltMotion : public BehaviourBase {
public:
	float travel = 320;       // at the most, to either side
	float sensitivity = 0.2f; // the tilt that leads it there
	float smoothing = 1;      // seconds
	std::function<std::optional<Vec3>()> read = ReadTilt;

	void Start() override;
	void Update() override;

private:
	float rest = 0, filtered = 0;
};
