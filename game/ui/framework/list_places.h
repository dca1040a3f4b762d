#pragma once

#include "game/net/game_server.h"

#include <map>

// Where the player left the list of each screen, until his session ends.
struct ListPlaces {
	std::map<int, float> ofScreen;

	static float& Of(int screenId) { return GameServer::Player().Of<ListPlaces>().ofScreen[screenId]; }
};
