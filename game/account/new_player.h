#pragma once

#include "game/core/prefs_store.h"

#include <array>

// What a new player chooses on his way through the first screens: GameServer::Player().Of<NewPlayer>().
struct NewPlayer {
	static constexpr std::array starters{1, 4, 7}; // the monster of each kind

	int starterKind = 0; // 1 to 3; 0: not chosen yet

	// He finds it again when he comes back another day.
	static std::string Name() { return PrefsStore::GetString("new_name", ""); }
	static void KeepName(const std::string& name) {
		PrefsStore::SetString("new_name", name);
		PrefsStore::Instance().Save();
	}
};
