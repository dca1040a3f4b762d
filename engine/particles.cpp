/*
 * Moves, makes and paints short-lived squares that face the camera. Advance moves the living ones
 * and drops the dead, then, while playing is set, Run turns the time that has passed into new ones
 * through Emit. Play sets the clock below 0 by the delay, so a pass begins when it rises above 0.
 * Emit and Paint must agree on inWorld: it tells whether positions are in the world or in the
 * object's units.
 */
#include "engine/particles.h"

#include "engine/engine.h"
#include "engine/painter.h"

#include <algorithm>
#include <array>
#include <numbers>

static constexpr int mostParticles = 1000;

static float Pick(Interval interval) { return Engine::Get().random.Range(interval.low, interval.high); }

void Particles::Start() {
	if (playsAtOnce) Play();
}

void Particles::Play() {
	for (Particles* each : Object().GetInTree<Particles>()) {
		// One that plays already keeps its clock, so a second call doesn't start the pass again.
		if (std::exchange(each->playing, true)) continue;
		each->clock = -each->delay;
		each->owed = 0;
		each->hasBurst = false;
	}
}

void Particles::Stop() {
	// With playsAtOnce cleared too, a Start that comes later won't set it going again.
	for (Particles* each : Object().GetInTree<Particles>()) each->playing = each->playsAtOnce = false;
}

bool Particles::IsAlive() const {
	return !particles.empty() || (playing && emitting && (looping || clock < duration));
}

void Particles::Emit(int count) {
	// What goes beyond the limit is dropped, not put off: Run takes it off owed all the same.
	const int free = mostParticles - int(particles.size());
	for (int i = 0; i < std::min(count, free); ++i) {
		Particle particle{.colour = colour, .size = Pick(size), .left = Pick(lifetime), .spin = Pick(spin)};
		particle.life = particle.left;
		particle.position = inWorld ? Object().Position() : Vec3(0);
		particle.velocity = RandomDirection() * Pick(speed);
		particles.push_back(particle);
	}
}

void Particles::Advance(float seconds) {
	if (!Object().IsActiveInTree()) return;
	for (Particle& particle : particles) {
		particle.velocity.y -= gravity * seconds;
		particle.position += particle.velocity * seconds;
		particle.angle += particle.spin * seconds;
		particle.left -= seconds;
	}
	std::erase_if(particles, [](const Particle& particle) { return particle.left <= 0; });
	if (playing) Run(seconds);
}

void Particles::Run(float seconds) {
	// Time within the delay yields nothing: from -0.1, a step of 0.3 leads to 0.2, and at a rate
	// of 10 only 2 are owed.
	const float before = std::max(clock, 0.0f);
	clock += seconds;
	if (clock <= 0) return;
	if (emitting) {
		if (!std::exchange(hasBurst, true)) Emit(burst);
		// A looping pass counts its overshoot here, because the clock then goes back to 0 and
		// would lose it.
		const float until = looping ? clock : std::min(clock, duration);
		owed += std::max(rate, 0.0f) * std::max(until - before, 0.0f);
		Emit(int(owed));
		// The fraction is carried over: at 0.16 a step, the seventh step reaches 1.12, emits one
		// and keeps 0.12.
		owed -= std::floor(owed);
	}
	if (clock < duration) return;
	if (looping) {
		clock = 0;
		hasBurst = false;
	} else if (particles.empty()) {
		playing = false;
	}
}

// Evenly within the cone.
Vec3 Particles::RandomDirection() const {
	Random& random = Engine::Get().random;
	// Drawing the cosine instead of the angle keeps directions from crowding around the axis. A
	// spread of 180 gives -1 to 1, the whole sphere; 0 gives straight ahead only.
	const float ahead = random.Range(std::cos(glm::radians(spread)), 1.0f);
	const float turn = random.Range(0.0f, 2 * std::numbers::pi_v<float>);
	const float aside = std::sqrt(std::max(0.0f, 1 - ahead * ahead));

	const Vec3 main = glm::normalize(direction);
	// The helper axis changes when main is nearly upright, as the cross product of parallel
	// vectors has no length to normalise.
	const Vec3 right =
		glm::normalize(glm::cross(std::abs(main.y) < 0.9f ? Vec3(0, 1, 0) : Vec3(1, 0, 0), main));
	const Vec3 own =
		main * ahead + (right * std::cos(turn) + glm::cross(main, right) * std::sin(turn)) * aside;
	// Otherwise Paint turns it, along with the position, through ToWorld.
	return inWorld ? Object().Rotation() * own : own;
}

void Particles::Paint(Painter& painter) const {
	if (particles.empty()) return;
	const Mat4& toWorld = Object().ToWorld();
	const float scale = inWorld ? 1 : glm::length(Vec3(toWorld[0]));
	const auto material = SharedMaterial();
	for (const Particle& particle : particles) {
		const Vec3 centre = inWorld ? particle.position : Vec3(toWorld * glm::vec4(particle.position, 1));
		const float angle = glm::radians(particle.angle), half = particle.size * scale / 2;
		const Vec3 right = (painter.Right() * glm::cos(angle) + painter.Up() * glm::sin(angle)) * half;
		const Vec3 up = (painter.Up() * glm::cos(angle) - painter.Right() * glm::sin(angle)) * half;
		const Colour colour = particle.colour * Colour(1, 1, 1, particle.Opacity());
		// Each for itself: they may be far apart.
		painter.DrawInWorld(*material, material->texture,
			std::array<Vertex, 4>{
				{{centre - right - up, {0, 0}, colour}, {centre - right + up, {0, 1}, colour},
					{centre + right + up, {1, 1}, colour}, {centre + right - up, {1, 0}, colour}}},
			std::array{0, 1, 2, 0, 2, 3});
	}
}
