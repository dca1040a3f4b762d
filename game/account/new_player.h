#pragma once

#include <array>
#include <string>

// What a new player chooses on his way through the first screens: GameServer::Player().Of<NewPlayer>().
struct NewPlayer {
	static constexpr std::array starters{1, 4, 7}; // the monster of each kind

	int starterKind = 0; // 1 to 3; 0: not chosen yet
	std::string newName;
};
