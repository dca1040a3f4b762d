/*
 * Sets up a particle system for one additive burst that cleans up after itself.
 */
#include "game/ui/effects/sparks.h"

#include "engine/atlas.h"
#include "engine/engine.h"
#include "engine/particles.h"
#include "game/ui/effects/low_end_particle_switch.h"
#include "game/ui/ui_parts.h"

void ThrowSparks(GameObject& parent, Vec3 place, int count, float speed, Colour colour) {
	constexpr float longestLife = 1.1f;
	auto& sparks = AddPart(parent, "sparks", place.x, place.y, place.z).Add<Particles>();
	sparks.SetMaterial(Engine::Get().resources.Load<Atlas>(Look::shapes)->Cut("spark", Shader::Additive));
	sparks.colour = colour;
	sparks.lifetime = {0.4f, longestLife};
	sparks.speed = {speed / 3, speed};
	sparks.size = {14, 40};
	sparks.spin = {-180, 180};
	// No steady stream: the whole count comes at once, and without looping it isn't repeated.
	sparks.rate = 0;
	sparks.burst = count;
	sparks.looping = false;
	sparks.Object().Add<LowEndParticleSwitch>();
	// The object outlives its longest-lived spark by a moment, so none is cut off.
	Destroy(sparks.Object(), longestLife + 0.1f);
}
