#pragma once

#include "engine/render.h"

#include <span>
#include <vector>

struct Interval {
	float low = 1, high = 1;
};

struct Particle {
	Vec3 position, velocity;
	Colour colour;
	float size, left; // seconds to live; 0 kills
	float angle = 0, spin = 0, life = 1;

	// It fades over the last third of its life.
	float Opacity() const { return glm::clamp(3 * left / life, 0.0f, 1.0f); }
};

// Start values touch new particles only. At most 1000 live at a time.
class Particles : public Renderer {
public:
	Interval lifetime, speed, size;
	Interval spin{0, 0}; // degrees a second
	Vec3 direction{0, 1, 0};
	Colour colour{1};
	float rate = 10; // particles a second
	float delay = 0, duration = 1;
	float spread = 180; // degrees off the direction
	float gravity = 0;
	int burst = 0; // at the start of each pass
	bool looping = true, playsAtOnce = true, inWorld = false, emitting = true;

	// Both include the children's.
	void Play();
	void Stop(); // living ones fade out
	void Clear() { particles.clear(); }
	void Emit(int count);
	// Until it is stopped, or the last particle of a run that doesn't loop is gone.
	bool IsPlaying() const { return playing; }
	// While a particle lives or is due.
	bool IsAlive() const;
	std::span<Particle> Live() { return particles; }
	std::size_t Count() const { return particles.size(); }

	void Start() override;
	void Advance(float seconds);
	void Paint(Painter&) const override;

private:
	void Run(float seconds);
	Vec3 RandomDirection() const;

	std::vector<Particle> particles;
	bool playing = false, hasBurst = false;
	float clock = 0; // of the pass; below 0 during the delay
	float owed = 0;
};
