#pragma once

#include <string>

// How the player is logged in, in his words.
namespace LoginName {

std::string WhoPlays(); // "Rowan plays with ZQ"

} // namespace LoginName
