#pragma once

#include "game/core/prefs_store.h"
#include "game/data/master.h"

#include <span>

// What a new player chooses on his way through the first screens: GameServer::Player().Of<NewPlayer>().
struct NewPlayer {
	// The monster of each kind; the others join it.
	static constexpr std::span starters = std::span(master::firstTeam).first<3>();

	int starterKind = 0; // 1 to 3; 0: not chosen yet

	// He finds it again when he comes back another day.
	static std::string Name() { return PrefsStore::GetString("new_name", ""); }
	static void KeepName(const std::string& name) {
		PrefsStore::SetString("new_name", name);
		PrefsStore::Instance().Save();
	}
};
