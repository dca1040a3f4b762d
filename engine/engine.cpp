/*
 * Runs the game loop and fixes the order of work within a frame. Run asks Pace how many steps the
 * clock owes and calls Step for each; Step turns the platform's loop, reads input, builds added
 * scenes, lives through skipped and then normal time, sweeps, changes the scene and draws.
 * LoadScene and AddScene only leave orders that a Step carries out at its own place, so callers
 * never lose their scene in mid-update. One Engine may exist at a time, and Get finds it.
 */
#include "engine/engine.h"

#include "engine/animation.h"
#include "engine/particles.h"
#include "platform/platform.h"

#include <algorithm>
#include <cassert>
#include <map>
#include <thread>

namespace {

Engine* current = nullptr;
std::map<std::string, Fn, std::less<>> sceneBuilders;

constexpr int mostStepsAtOnce = 4;
// What last transfers get when the player has closed the window.
constexpr double farewell = 3;
constexpr std::chrono::milliseconds restWhileMinimised{20};

struct SceneOrder {
	std::string name;
	Fn loaded;
};

} // namespace

void Scene::Register(std::string name, std::function<void()> build) {
	// A name registered twice keeps the later builder.
	sceneBuilders[std::move(name)] = std::move(build);
}

struct Engine::Parts {
	using Messages = std::map<std::pair<std::string, std::string>, Signal<std::string>>;

	Parts(Display kind, Platform& platform) : display(kind, platform) {}

	DisplayDriver display;
	bool closed = false;
	std::string next; // the scene that replaces all others
	std::vector<SceneOrder> added;
	double loadedAt = 0;
	std::shared_ptr<Messages> messages = std::make_shared<Messages>();
};

Engine::Engine(Platform& platform, Display display)
	: platform(platform), random(std::uint32_t(platform.clock.NowMs())) {
	assert(!current);
	current = this;
	parts = std::make_unique<Parts>(display, platform);
}

Engine::~Engine() {
	// The world goes first, while the display and Get still work for whatever its objects do as
	// they are destroyed.
	world.Clear();
	parts.reset();
	current = nullptr;
}

Engine& Engine::Get() {
	assert(current);
	return *current;
}

bool Engine::IsShown() const { return parts->display.IsOpen(); }

double Engine::SinceSceneLoad() const { return time.Now() - parts->loadedAt; }

// All that lives by the clock or by one within it.
void Engine::Live(Scheduler& clock) {
	// The size is read anew each time round and things are reached by index, so Advance may add to
	// the list that is being walked.
	const auto advance = [&clock](auto& all) {
		for (std::size_t i = 0; i < all.size(); ++i) {
			const Scheduler& time = all[i]->Time();
			if (time.IsWithin(clock)) all[i]->Advance(time.Delta());
		}
	};
	world.Update(clock);
	clock.Run();
	tweens.Advance(clock);
	advance(world.animations);
	advance(world.particles);
	world.Start();
	world.LateUpdate(clock);
}

void Engine::Step(float seconds, bool drawn) {
	time.Begin(seconds);
	platform.loop.Turn();
	if (!parts->display.Pump(input)) parts->closed = true;
	input.Advance(seconds);
	// The list is emptied before the walk, so a scene added by a builder or callback waits for the
	// next step instead of changing the list underfoot.
	for (const auto& [name, loaded] : std::exchange(parts->added, {})) {
		Build(name);
		try {
			if (loaded) loaded();
		} catch (...) {
			LogException("What follows scene " + name + " failed");
		}
	}

	world.Start();
	// Each clock that runs ahead lives whole frames of its own here, before the normal one, until
	// none is left.
	skipping = true;
	while (const auto clock = time.BeginSkipped(frameLength)) Live(*clock);
	skipping = false;
	frame.Raise();
	Live(time);

	world.Sweep();
	// This comes after the sweep and before drawing, so that the new scene is built and started by
	// the time it is first seen. An empty name means no change.
	if (const std::string name = std::exchange(parts->next, {}); !name.empty()) {
		world.Clear();
		parts->loadedAt = time.Now();
		Build(name);
		world.Start();
	}
	if (drawn) parts->display.Draw(world, fog);
	time.End();
}

int Pace::StepsDue(double now) {
	int steps = 0;
	// If the loop is 0.1 s late, four steps fall due and the next one lies about 0.014 s ahead. If
	// it is 1 s late, there are still four, and the line below moves the due time to now.
	for (; steps < mostStepsAtOnce && now >= next; ++steps) next += frameLength;
	next = std::max(next, now);
	return steps;
}

int Engine::Run() {
	const auto quit = platform.lifecycle.willTerminate.Connect([this] { parts->closed = true; });
	const Clock& clock = platform.clock;
	Pace pace{clock.Steady()};
	while (!parts->closed) {
		// No steps are made here, but the window is still pumped, so that it can come back or be
		// closed.
		if (platform.lifecycle.InBackground()) {
			platform.loop.Turn();
			if (!parts->display.Pump(input)) parts->closed = true;
			std::this_thread::sleep_for(restWhileMinimised);
			continue;
		}
		for (int steps = pace.StepsDue(clock.Steady()); steps > 0 && !parts->closed; --steps) {
			// When several steps are due, the last alone is drawn.
			Step(frameLength, steps == 1);
		}
		const double rest = std::max(0.0, pace.next - clock.Steady());
		std::this_thread::sleep_for(std::chrono::duration<double>(rest));
	}

	platform.lifecycle.Quit();
	for (const double end = clock.Steady() + farewell; platform.http.IsBusy() && clock.Steady() < end;) {
		platform.loop.Turn();
		std::this_thread::sleep_for(std::chrono::milliseconds(10));
	}
	return 0;
}

void Engine::Build(const std::string& name) {
	const auto builder = sceneBuilders.find(name);
	// An unknown name builds nothing; after LoadScene the world has already been cleared by then.
	if (builder == sceneBuilders.end()) {
		Log("Missing scene: " + name);
		return;
	}
	world.OpenScene(name);
	world.Build(name, builder->second);
}

// A later call replaces an order still waiting, and drops scenes that wait to be added. One added
// afterwards by an Update hook is built in the next step, beside the new scene.
void Engine::LoadScene(std::string name) {
	parts->next = std::move(name);
	parts->added.clear();
}

void Engine::AddScene(std::string name, Fn loaded) {
	parts->added.push_back({std::move(name), std::move(loaded)});
}

void Engine::RemoveScene(std::string name) { world.CloseScene(name); }

Connection Engine::OnMessage(
	std::string object, std::string method, std::function<void(std::string)> handler) {
	return (*parts->messages)[{std::move(object), std::move(method)}].Connect(std::move(handler));
}

void Engine::PostMessage(std::string object, std::string method, std::string text) {
	// The task holds the receivers weakly, so one that runs after the engine is gone does nothing.
	platform.loop.Post([messages = std::weak_ptr(parts->messages),
						   to = std::pair(std::move(object), std::move(method)), text = std::move(text)] {
		const auto receivers = messages.lock();
		if (!receivers) return;
		const auto receiver = receivers->find(to);
		if (receiver != receivers->end()) receiver->second.Raise(text);
	});
}

std::vector<std::byte> Engine::Screenshot() { return parts->display.Screenshot(world, fog); }
