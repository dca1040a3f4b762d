/*
 * Turns plain descriptions into the two pieces of an effect: a sprite whose size, turn and alpha
 * follow one tween, and a particle system with a force beside it on the same object. Both are
 * handed back for further changes.
 */
#include "game/ui/effects/glow.h"

#include "engine/atlas.h"
#include "engine/engine.h"
#include "game/ui/effects/particle_force.h"
#include "game/ui/ui_parts.h"

#include <algorithm>

Sprite& AddGlow(GameObject& parent, const Glow& glow, Colour colour) {
	Sprite& light = AddSprite(parent, Look::shapes, glow.sprite, 0, 0);
	light.OwnMaterial().shader = Shader::Additive;
	light.colour = colour;
	const auto show = [&light, glow](float share) {
		light.Object().SetLocalScale({glm::mix(glow.from, glow.to, Eased(glow.ease, share)), 1});
		if (glow.spin != 0) light.Object().SetLocalAngles({0, 0, glow.spin * glow.seconds * share});
		// Full for the first half, then falling: a share of 0.5 still gives all of the alpha, 0.75
		// gives half. The easing applies to the size alone.
		light.colour.a = glow.alpha * std::min(1.0f, 2 * (1 - share));
	};
	show(0);
	// The call above has just set the full alpha, so a delayed light is hidden until its tween
	// begins.
	if (glow.delay > 0) light.colour.a = 0;
	Tween(light.Object()).Value(0, 1, glow.seconds, show).Delay(glow.delay);
	return light;
}

Particles& AddSpray(GameObject& parent, const Spray& spray, Colour colour) {
	auto& particles = AddPart(parent, spray.sprite).Add<Particles>();
	// As a string_view the text is compared; two plain pointers would compare addresses.
	const bool shines = spray.sprite == std::string_view("spark");
	particles.SetMaterial(Engine::Get()
							  .resources.Load<Atlas>(Look::shapes)
							  ->Cut(spray.sprite, shines ? Shader::Additive : Shader::Sprite));
	particles.colour = colour;
	particles.speed = spray.speed;
	particles.size = spray.size;
	particles.lifetime = spray.life;
	particles.gravity = spray.gravity;
	particles.direction = spray.way;
	particles.spread = spray.spread;
	particles.spin = spray.spin;
	particles.rate = spray.rate;
	particles.burst = spray.count;
	// Without a burst the particles come from the rate alone, so the system has to go on.
	particles.looping = spray.count == 0;
	auto& force = particles.Object().Add<ParticleForce>();
	force.drift = spray.drift;
	force.damping = spray.damping;
	force.gatherFor = spray.gatherFor;
	return particles;
}
