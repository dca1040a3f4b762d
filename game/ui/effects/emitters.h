#pragma once

#include "engine/object.h"

// Lets the particles of its object come for a time, then ever fewer of them for a second.
class EmissionTimer : public Component {
public:
	float delay = 0, duration = 1;

	void Start() override;
	void Update() override;

private:
	float rate = 0, age = 0;
};

// Goes with the last particle of its object.
class ParticleAutoDestroy : public Component {
public:
	bool destroyParent = false;

	void Update() override;
};

// All particles below the object become so much larger, and fly and turn so much faster.
void ScaleEmitters(GameObject&, float size, float pace);
