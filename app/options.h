#pragma once

#include <filesystem>
#include <optional>
#include <span>
#include <string>

struct Options {
	bool headless = false, help = false;
	bool remind = false; // tell what is due, and end
	std::string scene;   // in place of the whole game: the trial battle, the effects
	int screen = 0;      // at once, with a player who owns much; 0: none
	int cards = 100;     // that he has
	double seconds = 0;  // 0: until the window is closed
	std::filesystem::path screenshot, data;
	std::string server;
	std::string url; // with which another application opened the game

	static const char* const help_text;
};

// None, with one line in `why`, if the arguments can't be understood.
std::optional<Options> ReadOptions(std::span<char*> arguments, std::string& why);
