#pragma once

#include "engine/object.h"

// Bends the way of all particles of its object.
class ParticleForce : public Component {
public:
	Vec3 drift{0};                        // carries them along, in units a second
	float damping = 0;                    // of their own speed, the share that they lose in a second
	float gatherFor = 0, gatherSpeed = 8; // in their last seconds they run together …
	Vec3 goal{0};                         // … here, in the particles' units, and are gone

	void Update() override;
};
