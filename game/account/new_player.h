#pragma once

#include <string>

// What a new player chooses on his way through the first screens: GameServer::Player().Of<NewPlayer>().
struct NewPlayer {
	int starterKind = 0; // 1 to 3; 0: not chosen yet
	std::string newName;
};
