#pragma once

#include "game/data/requests/lists.h"
#include "game/net/game_server.h"

#include <map>
#include <string>
#include <vector>

// What the server may send in lists of lines, each of them fields between "|". They last as long as the
// session: Player().Of<ServerLists>().
struct ServerLists {
	using Line = std::vector<std::string>;
	std::vector<Line> first, second;
	// How much each daily reward brings, by its option, says the server. The later of two with one key.
	std::map<int, GameJSON::KeyedEntry> entries;

	Signal<> changed;
};

namespace GameServer {

void LoadFirstLines(const std::vector<std::string>& lines);
void LoadSecondLines(const std::vector<std::string>* lines); // null: the server sent none; nobody is told
// Code 7 says that nothing has changed.
void RequestEntries(Done done, Failed failed, Done unchanged);

} // namespace GameServer
