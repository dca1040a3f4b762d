/*
 * Changes objects and renderers over time by giving a tween a function that it calls with a
 * running value. Lead and Tint blend from what they find at the call, Follow reads curves, and the
 * four Cycle methods share one template that walks a list of keys. The functions hold bare
 * references, so each tween is hung on the object it changes or on that object's renderer.
 */
#include "game/ui/effects/courses.h"

#include "engine/engine.h"
#include "engine/geometry.h"

#include <algorithm>
#include <cmath>

using Motion::Channel;
using Motion::KeyMode;

namespace {

Vec3 Read(const GameObject& object, Channel channel) {
	switch (channel) {
	case Channel::Place: return object.LocalPosition();
	case Channel::Angles: return object.LocalAngles();
	case Channel::Scale: break;
	}
	return object.LocalScale();
}

void Write(GameObject& object, Channel channel, Vec3 value) {
	switch (channel) {
	case Channel::Place: return object.SetLocalPosition(value);
	case Channel::Angles: return object.SetLocalAngles(value);
	case Channel::Scale: return object.SetLocalScale(value);
	}
}

// The speed changes evenly on the way.
float Paced(float start, float share) { return start * share + (1 - start) * share * share; }

// `at` counts keys and must not be negative; its fraction is the way to the next one. With three
// keys, 2.5 blends halfway from the last to the first. In pulses 1.25 is a quarter of the way from
// keys[0] to keys[2], and the next whole number jumps back to keys[0].
template <class T> T AtKey(const std::vector<T>& keys, float at, KeyMode mode) {
	const auto key = std::size_t(at) % keys.size();
	const float share = at - std::floor(at);
	if (mode == KeyMode::Step) return keys[key];
	if (mode == KeyMode::Pulse) return glm::mix(keys[0], keys[1 + key % (keys.size() - 1)], share);
	return glm::mix(keys[key], keys[(key + 1) % keys.size()], share);
}

template <class T, class Show>
void Cycle(
	GameObject& object, std::vector<T> keys, float secondsEach, KeyMode mode, float seconds, Show show) {
	// One key has nowhere to go, and in pulses AtKey would divide by the zero others.
	if (keys.size() < 2) return;
	// Steps in one round: three keys make three, but two in pulses, since the first key is only
	// the start of each.
	const auto count = float(keys.size() - (mode == KeyMode::Pulse));
	// Copies the first key before the next line moves the list away, so these two must stay in
	// this order.
	const auto end = [first = keys[0], show] { show(first); };
	const auto tell = [keys = std::move(keys), count, mode, show](
						  float at) { show(AtKey(keys, std::fmod(at, count), mode)); };
	// For a limited time the value counts steps and may pass several rounds: 1.6 seconds at 0.4
	// each are 4 steps, which with three keys in pulses is twice round.
	if (seconds > 0)
		Tween(object).Value(0, seconds / secondsEach, seconds, tell).Then(end);
	else
		Tween(object).Value(0, count, count * secondsEach, tell).Repeat(Repeat::Restart);
}

} // namespace

// Paced always arrives at 1, whatever the start. At half the time a start of 0 has covered a
// quarter of the way, 1 a half and 2 three quarters.
void Motion::Lead(GameObject& object, Channel channel, Vec3 to, float seconds, float start) {
	const auto go = [&object, channel, to, start, from = Read(object, channel)](
						float share) { Write(object, channel, glm::mix(from, to, Paced(start, share))); };
	Tween(object).Value(0, 1, seconds, go);
}

void Motion::Tint(Renderer& renderer, Colour to, float seconds, float start) {
	const auto tint = [&renderer, to, start, from = TintOf(renderer)](
						  float share) { TintOf(renderer) = glm::mix(from, to, Paced(start, share)); };
	Tween(renderer).Value(0, 1, seconds, tint);
}

void Motion::Follow(GameObject& object, Channel channel, Curves curves) {
	float end = 0;
	// The longest curve sets the time. This takes the last key of each as its latest, so keys have
	// to be in order, and it must come before the curves are moved into the function below.
	for (const Curve* curve : {&curves.x, &curves.y, &curves.z}) {
		if (!curve->keys.empty()) end = std::max(end, curve->keys.back().time);
	}
	const auto go = [&object, channel, curves = std::move(curves)](float time) {
		// Read anew each time, so an axis without keys keeps what other code writes to it
		// meanwhile.
		Vec3 value = Read(object, channel);
		int axis = 0;
		for (const Curve* curve : {&curves.x, &curves.y, &curves.z}) {
			if (!curve->keys.empty()) value[axis] = curve->At(time);
			++axis;
		}
		Write(object, channel, value);
	};
	Tween(object).Value(0, end, end, go);
}

void Motion::Tumble(GameObject& object, Vec3 speed) {
	// The tween's value isn't used; it serves as a call for each frame, and the frame's own time
	// sets the angle.
	const auto turn = [&object, speed](float) { object.Turn(speed * object.Time().Delta()); };
	Tween(object).Value(0, 1, 1, turn).Repeat(Repeat::Restart);
}

void Motion::CycleColours(
	Renderer& renderer, std::vector<Colour> colours, float secondsEach, KeyMode mode, float seconds) {
	Cycle(renderer.Object(), std::move(colours), secondsEach, mode, seconds,
		[&renderer](Colour colour) { TintOf(renderer) = colour; });
}

void Motion::CycleAlphas(
	Renderer& renderer, std::vector<float> alphas, float secondsEach, KeyMode mode, float seconds) {
	Cycle(renderer.Object(), std::move(alphas), secondsEach, mode, seconds,
		[&renderer](float alpha) { TintOf(renderer).a = alpha; });
}

void Motion::CycleSizes(
	GameObject& object, std::vector<float> sizes, float secondsEach, KeyMode mode, float seconds) {
	Cycle(object, std::move(sizes), secondsEach, mode, seconds,
		[&object](float size) { object.SetLocalScale(Vec3(size)); });
}

void Motion::CyclePlaces(
	GameObject& object, std::vector<Vec3> places, float secondsEach, KeyMode mode, float seconds) {
	Cycle(object, std::move(places), secondsEach, mode, seconds,
		[&object](Vec3 place) { object.SetLocalPosition(place); });
}

std::vector<Vec3> Motion::SpeedsAround(int count, float speed) {
	std::vector<Vec3> speeds;
	for (int i = 0; i < count; ++i) {
		// Each thing gets its own sector and a random place in it, so none are bunched: with 9 the
		// third lies between 80 and 120 degrees.
		const float angle = 360.0f / float(count) * (float(i) + Engine::Get().random.Range(0.0f, 1.0f));
		speeds.push_back({Geometry::DirectionOf(angle) * speed, 0});
	}
	return speeds;
}

std::vector<Vec3> Motion::SpeedsUpTo(int count, Vec3 most) {
	Random& random = Engine::Get().random;
	std::vector<Vec3> speeds;
	for (int i = 0; i < count; ++i) {
		Vec3 share;
		// Each axis draws for itself, so the directions differ too and not just the speeds.
		for (int axis = 0; axis < 3; ++axis) share[axis] = random.Range(0.0f, 1.0f);
		speeds.push_back(most * share);
	}
	return speeds;
}

void Motion::SendOff(
	const std::vector<Ref<GameObject>>& group, Channel channel, std::vector<Vec3> speeds, float seconds) {
	// The shorter list decides, and things already gone are left out. A speed of 60 for 0.8
	// seconds leads 48 units on from the present place, evenly.
	for (std::size_t i = 0; i < std::min(group.size(), speeds.size()); ++i) {
		if (group[i]) Lead(*group[i], channel, Read(*group[i], channel) + speeds[i] * seconds, seconds);
	}
}
