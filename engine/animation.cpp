/*
 * Moves and tints objects along curves and raises timed events. Building a clip fills it with
 * writers, each bound to an object and its curves, and with events kept in order of time. Advance
 * then moves the playing clip's time on, has Show run all writers at it and RaiseEvents call what
 * is due, and at the end starts over or stops. An event may itself play or stop something: Play
 * and Stop count up `plays`, and by that RaiseEvents and Advance notice that their clip is no
 * longer the current one.
 */
#include "engine/animation.h"

#include "engine/tween.h"

#include <algorithm>

static Vec3 At(const Curves& curves, float time, Vec3 otherwise) {
	return {curves.x.keys.empty() ? otherwise.x : curves.x.At(time),
		curves.y.keys.empty() ? otherwise.y : curves.y.At(time),
		curves.z.keys.empty() ? otherwise.z : curves.z.At(time)};
}

Clip& Clip::Follow(const Curves& curves, std::function<void(float time)> write) {
	for (const Curve& curve : {curves.x, curves.y, curves.z}) {
		// The length only ever grows here, so a shorter curve added later doesn't cut the clip.
		if (!curve.keys.empty()) length = std::max(length, curve.keys.back().time);
	}
	writers.push_back(std::move(write));
	return *this;
}

Clip& Clip::Lead(GameObject& object, const Curves& curves, Vec3 (GameObject::*read)() const,
	void (GameObject::*write)(Vec3)) {
	// The object's value is read anew for every write, so an axis without keys keeps what others
	// have given it meanwhile.
	return Follow(curves, [=, object = Ref(object)](
							  float time) { ((*object).*write)(::At(curves, time, ((*object).*read)())); });
}

Clip& Clip::Place(GameObject& object, Curves curves) {
	return Lead(object, curves, &GameObject::LocalPosition, &GameObject::SetLocalPosition);
}

Clip& Clip::Turn(GameObject& object, Curves curves) {
	return Lead(object, curves, &GameObject::LocalAngles, &GameObject::SetLocalAngles);
}

Clip& Clip::Size(GameObject& object, Curves curves) {
	return Lead(object, curves, &GameObject::LocalScale, &GameObject::SetLocalScale);
}

Clip& Clip::Alpha(Renderer& renderer, Curve curve) {
	return Follow(
		{curve}, [=, renderer = Ref(renderer)](float time) { TintOf(*renderer).a = curve.At(time); });
}

Clip& Clip::At(float seconds, Fn event) {
	length = std::max(length, seconds);
	// The upper bound puts an event behind those of the same time, so that equals are raised as
	// they were added.
	const auto place = std::ranges::upper_bound(events, seconds, {}, &Event::time);
	events.insert(place, {seconds, std::move(event)});
	return *this;
}

Clip& Animation::AddClip(std::string name) {
	return *clips.emplace_back(std::move(name), std::make_unique<Clip>()).second;
}

Clip& Animation::GetClip(std::string_view name) {
	for (const auto& [known, clip] : clips) {
		if (name.empty() || known == name) return *clip;
	}
	LogOnce("Missing clip: " + std::string(name) + " on " + Object().Name());
	return AddClip(std::string(name));
}

void Animation::Play(std::string_view name) {
	Clip& clip = GetClip(name);
	if (playing != &clip) Stop();
	// A clip that plays already keeps its time unless it has reached its end.
	if (clip.time >= clip.length) clip.time = 0;
	playing = &clip;
	// Events before the starting time are passed over; one exactly at it is still raised.
	next = std::ranges::lower_bound(clip.events, clip.time, {}, &Clip::Event::time) - clip.events.begin();
	isNew = true;
	++plays;
}

void Animation::Stop() {
	if (playing) playing->time = 0;
	playing = nullptr;
	++plays;
}

void Animation::Show() {
	try {
		for (const auto& write : playing->writers) write(std::min(playing->time, playing->length));
	} catch (...) {
		// A writer that fails ends the clip, or it would fail again in each frame.
		LogException("A clip on " + Object().Name() + " failed");
		Stop();
	}
}

// Returns false if one of them stopped the clip or played another.
bool Animation::RaiseEvents() {
	const int current = plays;
	const Clip& clip = *playing;
	while (plays == current && next < clip.events.size() && clip.events[next].time <= clip.time + 1e-6f) {
		// Copied, since the event may add others to this clip and so move the list. `next` moves
		// on before the call, so one that throws isn't raised twice.
		const Fn call = clip.events[next++].call;
		try {
			call();
		} catch (...) {
			LogException("An event of a clip on " + Object().Name() + " failed");
		}
	}
	return plays == current;
}

// The first frame shows the clip where it begins.
void Animation::Advance(float seconds) {
	if (!playing || !IsEnabled() || !Object().IsActiveInTree()) return;
	Clip& clip = *playing;
	if (!std::exchange(isNew, false)) clip.time += seconds * clip.speed;
	while (true) {
		Show();
		// With length 1, a step from 0.9 to 1.15 shows the clip at 1, raises what is left, then
		// goes round again at 0.15 if it loops.
		if (!playing || !RaiseEvents() || clip.time < clip.length - 1e-6f) return;
		if (!clip.looping) return Stop();
		// What the frame went beyond the end belongs to the next pass.
		clip.time = clip.length > 0 ? std::max(0.0f, clip.time - clip.length) : 0;
		next = 0;
		// Without this, a looping clip of no length would never leave the loop.
		if (clip.length == 0) return;
	}
}
