#pragma once

#include "engine/animation.h"

#include <vector>

// How things and groups of things get from one place, angle, size or colour to another. Each ends by itself
// unless it says otherwise.
namespace Motion {

enum class Channel { Place, Angles, Scale }; // all local

// `start` is the speed at which it begins, in parts of the average one: 0 from rest, 1 evenly, 2 to rest.
void Lead(GameObject&, Channel, Vec3 to, float seconds, float start = 1);
void Tint(Renderer&, Colour to, float seconds, float start = 1);
// By its keys; an axis without any is left as it is.
void Follow(GameObject&, Channel, Curves);
// Turns about its own three axes for as long as it lives.
void Tumble(GameObject&, Vec3 degreesASecond);

// From key to key and round again for so many seconds, then back to the first; 0: until its tweens are
// stopped.
enum class KeyMode {
	Blend, // into the next one
	Step,  // at once, and holds it
	Pulse  // from the first one to each of the others
};
void CycleColours(
	Renderer&, std::vector<Colour>, float secondsEach, KeyMode = KeyMode::Blend, float seconds = 0);
void CycleAlphas(
	Renderer&, std::vector<float>, float secondsEach, KeyMode = KeyMode::Blend, float seconds = 0);
void CycleSizes(
	GameObject&, std::vector<float>, float secondsEach, KeyMode = KeyMode::Blend, float seconds = 0);
void CyclePlaces(
	GameObject&, std::vector<Vec3>, float secondsEach, KeyMode = KeyMode::Pulse, float seconds = 0);

// A speed for each of so many things: evenly round a circle, or by chance up to this.
std::vector<Vec3> SpeedsAround(int count, float speed);
std::vector<Vec3> SpeedsUpTo(int count, Vec3 most);
// Each goes on at its own speed, in units or degrees a second.
void SendOff(const std::vector<Ref<GameObject>>&, Channel, std::vector<Vec3> speeds, float seconds);

} // namespace Motion
