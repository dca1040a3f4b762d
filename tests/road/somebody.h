#pragma once

#include "engine/engine.h"
#include "game/ui/flow/game.h"
#include "game/ui/framework/screen_base.h"
#include "platform/platform.h"

#include <filesystem>

// Somebody who plays the whole game against a real server: sees the screen, touches it, and nothing else.
// Places are in the design space.
class Somebody {
public:
	// A new game on the files in `data`; with Display::Offscreen it can be photographed.
	Somebody(const std::filesystem::path& data, const std::string& server, Display = Display::None);
	~Somebody();

	// Lets the game run until this holds. False: it doesn't within twenty seconds of the real clock.
	bool Until(const std::function<bool()>& holds);
	bool Reaches(int screen); // and may touch it
	void Run(float seconds);  // of game time

	void Press(Vec2), Drag(Vec2), Release(Vec2);
	void Tap(Vec2);
	// The first button that says this or has this name; false if there is none to be touched.
	bool Tap(std::string_view text);
	void Back();

	std::string Dialog() const;          // what the open message box says; empty: there is none
	int Screen() const;                  // 0: none
	void Shoot(const std::string& name); // build/shots/road_<name>.png

	// The road itself. Each returns false when the next screen doesn't come.
	bool LogIn();
	bool EnterFloor();
	bool Fight(); // with good moves, until the result

private:
	DesktopPlatform platform;

public:
	Engine engine;
	Game game;
};
