/*
 * Where the device check says yes, clears the particles and deactivates their object at the start.
 */
#include "game/ui/effects/low_end_particle_switch.h"

#include "engine/particles.h"
#include "game/bridge/system_information.h"

void LowEndParticleSwitch::Start() {
	if (!Native::SystemInformation::CheckDeviceGeneration()) return;
	Object().Get<Particles>()->Clear();
	SetActive(false);
}
