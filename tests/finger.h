#pragma once

#include "engine/engine.h"
#include "game/ui/framework/screen_space.h"
#include "platform/files.h"

#include <cmath>

// One finger on the running game, and a look at it. Places are in the design space.
class Finger {
public:
	explicit Finger(std::string pictures = "") : pictures(std::move(pictures)) {}

	float tapSeconds = 0.05f; // a quick hand; most take 0.1 to 0.3

	void Run(float seconds) { // of game time
		for (int left = int(std::lround(seconds / frameLength)); left > 0; --left)
			Engine::Get().Step(frameLength, false);
	}

	void Press(Vec2 at) { Touches().Press(0, ScreenSpace::DesignToScreen(finger = at)); }
	void Drag(Vec2 at) { Touches().Drag(0, ScreenSpace::DesignToScreen(finger = at)); }
	void Release(Vec2 at) { Touches().Release(0, ScreenSpace::DesignToScreen(finger = at)); }
	void Tap(Vec2 at) {
		Press(at);
		Run(tapSeconds);
		Release(at);
		Run(0.1f);
	}
	void Back() {
		Touches().Press(Input::Key::Escape);
		Run(0.1f);
	}

	void Shoot(const std::string& name) { // build/shots/<pictures><name>.png
		const auto picture = Engine::Get().Screenshot();
		const auto folder = ResourceFolder().parent_path() / "shots";
		std::filesystem::create_directories(folder);
		WriteFile(folder / (pictures + name + ".png"), {picture.begin(), picture.end()});
	}

protected:
	Vec2 finger{0}; // where it is, or was last

private:
	static Input& Touches() { return Engine::Get().input; }

	const std::string pictures;
};
