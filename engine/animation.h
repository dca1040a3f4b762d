#pragma once

#include "engine/render.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

// An axis without keys is left as it is.
struct Curves {
	Curve x, y, z;
};

// Curves for places, angles, scales and alphas of given objects, and events. It lasts as long as the last of
// them, unless told otherwise.
class Clip {
public:
	float length = 0, speed = 1, time = 0;
	bool looping = false;

	// All three local.
	Clip& Place(GameObject&, Curves);
	Clip& Turn(GameObject&, Curves);
	Clip& Size(GameObject&, Curves);
	Clip& Alpha(Renderer&, Curve);
	// Once in each pass, in order of time.
	Clip& At(float seconds, Fn event);

private:
	friend class Animation;
	struct Event {
		float time;
		Fn call;
	};
	Clip& Follow(const Curves&, std::function<void(float time)>);
	Clip& Lead(GameObject&, const Curves&, Vec3 (GameObject::*read)() const, void (GameObject::*write)(Vec3));

	std::vector<std::function<void(float time)>> writers;
	std::vector<Event> events;
};

class Animation : public Component {
public:
	Clip& AddClip(std::string name);
	// Without a name, the first clip added. A missing one is logged once and empty.
	Clip& GetClip(std::string_view name = {});
	// Ends the clip before. It begins at the clip's time, which is 0 again after its end.
	void Play(std::string_view name = {});
	void Stop();
	bool IsPlaying() const { return playing; }

	void Advance(float seconds);

private:
	void Show();
	bool RaiseEvents();

	std::vector<std::pair<std::string, std::unique_ptr<Clip>>> clips;
	Clip* playing = nullptr;
	std::size_t next = 0; // event
	int plays = 0;
	bool isNew = false;
};
