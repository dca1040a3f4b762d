#pragma once

#include "engine/render.h"

#include <string>
#include <vector>

// What a thing does for as long as it lives, or until its tweens are stopped.
namespace Motion {

void Spin(GameObject&, float degreesASecond); // below 0 clockwise
// Flares up in another colour, again and again.
void Flash(Renderer&, Colour);
void StopFlash(Renderer&); // white
// Two pictures of its atlas take turns at one place and fade into each other.
void Alternate(Sprite&, std::string first, std::string second);
// Floats about the place where it is now, as far as this.
void Hover(GameObject&, float reach, float speed = 40);
// Goes this way and back.
void Sway(GameObject&, Vec2 way, float seconds);
// Swells for a moment every two seconds.
void Pulse(GameObject&);
// Burns now brighter, now weaker, never the same way.
void Flicker(Renderer&, float speed = 400);
// Turns to the other side every six seconds, as whoever waits.
void LookAround(GameObject&, float first = 2);
// Lets its texture run past, in its own widths and heights a second; the texture is a whole one.
void Scroll(Renderer&, Vec2 speed);

// Carries a layer along; at the end of the way it starts anew.
void Drift(GameObject&, Vec2 way, float seconds);

// These end by themselves.

// Its picture turns white, stays so and comes back.
void LightUp(Sprite&, float rise, float hold, float fall, float peak = 1);

// The pictures of its atlas one after the other, as often as asked. 0 times: without end.
enum class FramesEnd { Hide, Rewind, Stay };
void PlayFrames(
	Sprite&, std::vector<std::string> names, float secondsEach, int times = 1, FramesEnd = FramesEnd::Hide);
// Springs out of its natural size, scale 1, and swings back into it.
void Spring(GameObject&, float kick = 0.35f);
void SpringUp(GameObject&, float height); // and back to its place
// Answers a touch: it swells and comes back, with a ring and a flash.
void TapPop(GameObject&);
// Pops up, stands to be read, bursts into sparks and is gone.
void PopUp(GameObject&, float readSeconds = 0.75f);
// Drifts so far off, fades and is gone.
void DriftOff(GameObject&, Vec2 way, float seconds);

// At once: as if somebody had put it there by hand.
void Tilt(GameObject&, float most = 10);

} // namespace Motion
