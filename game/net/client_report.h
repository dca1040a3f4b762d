#pragma once

#include "game/data/fields.h"
#include "platform/signal.h"

// The client's view of the player, r01 to r35, which goes with every cleared floor.
Json BuildClientReport();
Params ToFigures(const Json& report);

namespace GameServer {

Signal<>& SignalHandler();    // a player's report has arrived, with the log
std::string PendingRequest(); // what the player waits for, by its path; empty: nothing
Signal<>& DoneCallback();     // the device has done what the game asked it for

} // namespace GameServer
