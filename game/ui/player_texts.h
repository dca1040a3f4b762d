#pragma once

#include "game/net/player_records.h"

// What lists say of another player.
namespace PlayerTexts {

std::string About(const RemotePlayerRecord&); // how far he is, and whom he leads with
std::string Lead(
	const RemotePlayerRecord&); // his leader's skill, which counts for friends; empty: it has none

} // namespace PlayerTexts
