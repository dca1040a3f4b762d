#pragma once

#include "platform/preferences.h"

#include <string>
#include <string_view>

// Whether somebody has played here with this login.
bool HasPlayed(const Preferences&, std::string_view type, std::string_view account);

// Who plays here with this login; empty: nobody does.
std::string PlayerOf(const Preferences& credentials, std::string_view type, std::string_view account);

// The address that leads to the same player; empty: none.
std::string AddressOf(const Preferences& credentials, std::string_view type, std::string_view account);
