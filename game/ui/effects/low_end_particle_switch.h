#pragma once

#include "game/core/behaviour.h"

// Beside particles that are only decoration: a low-end device goes without them.
class LowEndParticleSwitch : public BehaviourBase {
public:
	void Start() override;
};
