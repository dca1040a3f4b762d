#pragma once

#include "engine/display.h"
#include "engine/input.h"
#include "engine/object.h"
#include "engine/prefab.h"
#include "engine/render.h"
#include "engine/resources.h"
#include "engine/tween.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

struct Platform;

// Linear from 0.3 of a camera's far plane to the far plane, in perspective views only.
struct Fog {
	bool on = false;
	Colour colour{};
};

class Scene {
public:
	static void Register(std::string name, std::function<void()> build);
};

// The game's steps last this long; its speeds per frame expect it.
inline constexpr float frameLength = 1 / 35.0f;

// Keeps the steps to the clock. A late loop makes up a few and forgets the rest.
struct Pace {
	double next; // when a step is due

	int StepsDue(double now);
};

class Engine {
public:
	Engine(Platform&, Display);
	~Engine();
	// The one that runs.
	static Engine& Get();

	Platform& platform;
	Scheduler time;
	Resources resources;
	Random random; // for looks; rules have their own
	Input input;
	Fog fog;
	Signal<> frame; // before the Update hooks
	World world;
	Tweens tweens;

	// Whether some clock runs ahead: what happens then was skipped by the player, and nobody hears it.
	bool IsSkipping() const { return skipping; }
	// Whether there is something to see it on.
	bool IsShown() const;
	double SinceSceneLoad() const;
	// Exactly one frame. A screenshot needs none that were drawn.
	void Step(float seconds, bool drawn = true);
	// Steps at the game's own speed until the window is closed, and rests while it is minimised; what the
	// program returns.
	int Run();

	// Destroys everything in the next sweep, then builds.
	void LoadScene(std::string name);
	// Builds in a later frame beside what there is.
	void AddScene(std::string name, Fn loaded = {});
	void RemoveScene(std::string name);

	[[nodiscard]] Connection OnMessage(
		std::string object, std::string method, std::function<void(std::string)> handler);
	// From any thread. It arrives in a later frame; without a receiver it vanishes.
	void PostMessage(std::string object, std::string method, std::string text);

	std::vector<std::byte> Screenshot();

private:
	void Build(const std::string& scene);
	void Live(Scheduler&);

	struct Parts;
	std::unique_ptr<Parts> parts;
	bool skipping = false;
};
