#pragma once

#include "game/data/requests/request.h"

// Lists whose entries are found by a number.

namespace GameJSON {

struct KeyedEntry {
	int key = 0, value = 0;
	static void Fields(auto& e, auto& field) { field("key", e.key)("value", e.value); }
};

} // namespace GameJSON

namespace request {

struct KeyedEntries : NoParameters {
	using Answer = GameJSON::Answer<std::vector<GameJSON::KeyedEntry>>;
	static constexpr EndPoint endPoint{"config/entries"};
};

} // namespace request
