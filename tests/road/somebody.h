#pragma once

#include "engine/engine.h"
#include "game/game.h"
#include "game/road/battle_scene.h"
#include "game/ui/framework/tutorial.h"
#include "platform/platform.h"
#include "tests/finger.h"

// Plays the whole game against a real server: sees the screen, touches it, and nothing else.
class Somebody : public Finger {
public:
	// A game on the files in `data`. With Display::Offscreen it can be photographed.
	Somebody(const std::filesystem::path& data, const std::string& server, Display = Display::None);
	~Somebody();

	// Lets the game run until this holds. False: it doesn't within a minute of the real clock.
	bool Until(const std::function<bool()>& holds);
	bool Reaches(int screen); // and may touch it

	using Finger::Tap;
	// The nearest button that says this or is called so. False: there is none to be touched.
	bool Tap(std::string_view text);

	std::string Dialog() const; // what the open message box says; empty: there is none
	int Screen() const;         // 0: none

	// Does what comes to mind to one who reads nothing: presses the first button, touches what stands there,
	// fights. False: that doesn't lead to the goal.
	bool Plays(const std::function<bool()>& goal);
	Fn beforeAnswer;              // what happens while a message box is read
	std::function<bool()> ownWay; // what he does instead, if he knows better; false: nothing
	int battles = 0;              // entered or taken up again
	Random random{1};             // which moves he sees
	// Knows no way: goes where the hand points, and else touches anything.
	bool isNewcomer = false;

	bool IsHomeWithAVictory() const;
	const Battle* FreeBattle() const; // the one in which gems may be moved, if there is one

private:
	const BoxCollider* Find(
		std::string_view text, bool isWaiting = false) const; // the nearest button of that name or text
	void Act();
	bool Answer(); // the message box that is open; false: there is none
	void Follow(const GuidePointer&);
	void Fight(); // as an average player

	DesktopPlatform platform;
	Ref<BattleScene> battle;

public:
	Engine engine;
	Game game;
};
