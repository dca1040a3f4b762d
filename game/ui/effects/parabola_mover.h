#pragma once

#include "game/core/behaviour.h"

#include <optional>

// Throws its object to a local place. Whoever is thrown again forgets the throw before.
class ParabolaMover : public BehaviourBase {
public:
	// `gravity` pulls down, in units a second squared.
	void Launch(Vec3 to, float seconds, float gravity, Fn landed = {});
	// Bounces on the spot, each time 0.7 as fast as before, and is the larger the higher it is.
	void Hop(int times, float seconds, float gravity);

	void Update() override;

private:
	void Swell();

	Vec3 goal{0}, velocity{0};
	float left = 0, gravity = 0;
	std::optional<Vec3> size; // on the ground, while it hops
	Fn landed;
};
