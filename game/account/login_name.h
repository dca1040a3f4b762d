#pragma once

#include <string>
#include <string_view>

// How the player is logged in, in his words.
namespace LoginName {

inline constexpr const char* mail = "Mail"; // the login type of an e-mail address with a password

std::string WhoPlays(); // "Rowan plays with ZQ"

} // namespace LoginName
