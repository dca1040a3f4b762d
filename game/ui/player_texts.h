#pragma once

#include "game/net/player_records.h"

// What screens say of a player.
namespace PlayerTexts {

std::string WhoPlays();                              // here, and how he is logged in
std::string WhoStays();                              // when another login is chosen, and the way back to him
std::string PictureOfLogin(const std::string& type); // one of ui/goods

std::string About(const RemotePlayerRecord&); // how far he is, and whom he leads with
std::string Lead(
	const RemotePlayerRecord&); // his leader's skill, which counts for friends; empty: it has none

} // namespace PlayerTexts
