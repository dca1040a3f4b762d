#pragma once

#include "platform/preferences.h"

#include <string_view>

// Whether somebody has played here with this login.
bool HasPlayed(const Preferences&, std::string_view type, std::string_view account);
