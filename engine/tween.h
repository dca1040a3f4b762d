#pragma once

#include "engine/object.h"

#include <functional>
#include <memory>
#include <vector>

enum class Ease {
	InCubic = 3,
	OutCubic,
	InSine = 12,
	OutSine,
	OutExpo = 16,
	InOutExpo,
	OutCircle = 19,
	Linear = 21,
	InOutBounce = 25,
	OutBack = 27,
	InOutBack,
	InOutElastic = 31
};

// Both ends are exact.
float Eased(Ease, float t);

class Renderer;
// What a fade changes: a sprite's or text's colour, else that of its own material.
Colour& TintOf(Renderer&);

enum class Repeat { Once, Restart, BackAndForth };

// Moves one value of an object; it starts at the end of the statement that names it, dies with the object and
// pauses while that is inactive. Tweens on one object run side by side; the later one wins.
class Tween {
public:
	explicit Tween(Ref<GameObject>);
	explicit Tween(Ref<Component>);
	Tween(const Tween&) = delete;
	Tween& operator=(const Tween&) = delete;
	~Tween();

	Tween& Value(float from, float to, float seconds, std::function<void(float)>);
	Tween& Move(Vec3 to, float seconds);
	Tween& MoveLocal(Vec3 to, float seconds);
	// Local.
	Tween& MoveX(float to, float seconds);
	Tween& MoveY(float to, float seconds);
	Tween& Scale(Vec3 to, float seconds);
	Tween& Scale(float to, float seconds);
	// To the scale and back to where it was.
	Tween& Punch(float scale, float seconds);
	// A sprite's or text's colour, else the own material's.
	Tween& Fade(float alpha, float seconds);

	Tween& Delay(float seconds);
	Tween& Ease(enum Ease);
	Tween& Repeat(enum Repeat);
	Tween& Then(Fn);

private:
	friend class Tweens;
	struct State;
	Tween& Over(float seconds, std::function<std::function<void(float)>()> begin);

	std::unique_ptr<State> state;
};

// All that run.
class Tweens {
public:
	Tweens();
	~Tweens();
	// Those that live by the clock or by one within it.
	void Advance(const Scheduler&);
	void Stop(const GameObject&);

private:
	friend Tween;
	std::vector<std::unique_ptr<Tween::State>> running;
};

// What was to follow them doesn't.
void StopTweens(Ref<GameObject>, bool children = false);
