#pragma once

#include "game/core/behaviour.h"

#include <vector>

// Jerks its object out of its place in random directions and straight back. It ends exactly where it began,
// also when another shake comes on top.
class ShakeEffect : public BehaviourBase {
public:
	static void Begin(GameObject&, float distance, int count, float seconds);

	void Update() override;

private:
	Vec3 rest{0};
	std::vector<Vec3> ways; // out of its place
	float length = 0, age = 0;
};
