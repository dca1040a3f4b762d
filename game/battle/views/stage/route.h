#pragma once

#include "engine/maths.h"
#include "game/net/player_state.h"

// The way through a cave: waypoints on a grid, x across, z ahead, y the storey, with a tag for each. The team
// halts at every waypoint whose tag isn't `pass`, and meets a wave there.
namespace Route {

using Way = PlayerState::Route;

inline constexpr const char *pass = "pass", *stop = "stop", *gate = "gate";

// Winds, but never leads back. A long one has a gate at its third wave.
Way Draw(int waves, Random&);
const Way& OfFirstBattle(); // with stairs

std::vector<int> Halts(const Way&); // by wave

} // namespace Route
