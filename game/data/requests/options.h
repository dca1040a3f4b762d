#pragma once

#include "game/data/requests/request.h"

namespace request {

// What the player wants as his daily present.
struct SendOption {
	using Answer = GameJSON::BaseJson;
	static constexpr EndPoint endPoint{"misc/SendOption"};
	int option = 0, value = 0; // 1 coins, 2 friend points, 3 stamina
	static void Fields(auto& r, auto& field) { field("p1", r.option)("p2", r.value); }
};

} // namespace request
