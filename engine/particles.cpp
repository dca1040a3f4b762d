#include "engine/particles.h"

void Particles::Play() {}
void Particles::Stop() {}
void Particles::Clear() { particles.clear(); }
void Particles::Emit(int) {}
bool Particles::IsPlaying() const { return false; }
bool Particles::IsAlive() const { return false; }
void Particles::Start() {}
void Particles::Advance(float) {}
