/*
 * Names the messengers, the failures and the texts that sharing uses.
 */
#pragma once

#include <string>

enum class ShareTarget { ZQ = 1, Pixtal = 2 }; // as LoginKind numbers them
enum class ShareFailure { Failed = -1, Cancelled = -2, AppMissing = -4 };

struct SharedTexts {
	std::string title, description;
};
