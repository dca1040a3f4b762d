/*
 * Changes live particles in place each frame: drift, damping, then gathering near their end.
 */
#include "game/ui/effects/particle_force.h"

#include "engine/particles.h"

#include <algorithm>

void ParticleForce::Update() {
	constexpr float close = 2;
	const float seconds = Time().Delta();
	for (Particles* particles : Object().GetInTree<Particles>()) {
		for (Particle& particle : particles->Live()) {
			particle.position += drift * seconds;
			particle.velocity *= std::max(0.0f, 1 - damping * seconds);
			if (particle.left >= gatherFor) continue;
			// Half a second past the start of gathering, at gatherSpeed 8, a frame of 0.02 seconds
			// covers 8% of the way.
			const float pull = gatherSpeed * (gatherFor - particle.left) * seconds;
			particle.velocity *= 1 - std::min(pull, 1.0f);
			particle.position = glm::mix(particle.position, goal, std::min(pull, 1.0f));
			if (glm::distance(particle.position, goal) < close) particle.left = 0;
		}
	}
}
