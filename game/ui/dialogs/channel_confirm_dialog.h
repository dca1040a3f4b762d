#pragma once

#include "game/ui/dialogs/dialog_builder.h"

#include <string_view>

// The question before a change of login shows from which to which, or the one that it is about. Its texts are
// those of DialogPresets::Confirm, with {stays} (how to come back to him), {login}, and {other}: who
// plays with that.
DialogBuilder ChannelConfirmDialog(std::string_view name, const std::string& from, const std::string& to,
	Fn onYes, const std::string& other = "");
