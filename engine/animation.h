#pragma once

#include "engine/render.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

struct Curves {
	Curve x, y, z;
};

// Curves for places, angles, scales and alphas of given objects, and events.
class Clip {
public:
	float length = 0, speed = 1, time = 0;
	bool looping = false;

	Clip& Place(GameObject&, Curves);
	Clip& Turn(GameObject&, Curves);
	Clip& Size(GameObject&, Curves);
	Clip& Alpha(Renderer&, Curve);
	// Once in each pass, in order of time.
	Clip& At(float seconds, Fn event);
};

class Animation : public Component {
public:
	Clip& AddClip(std::string name);
	// Without a name, the first clip added.
	Clip& GetClip(std::string_view name = {});
	// Ends the clip before.
	void Play(std::string_view name = {});
	void Stop();
	bool IsPlaying() const;

	void Advance(float seconds);

private:
	std::vector<std::pair<std::string, std::unique_ptr<Clip>>> clips;
};
