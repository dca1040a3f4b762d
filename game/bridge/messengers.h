#pragma once

#include <string_view>

// Whether the game is set up for this messenger. Any other login of the publisher's is an account of this
// installation.
bool HasMessenger(std::string_view loginType);
