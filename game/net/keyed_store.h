#pragma once

#include "game/core/service.h"
#include "platform/preferences.h"

#include <array>
#include <optional>
#include <string>
#include <string_view>

struct Platform;

// Answers and choices that the next start needs, as texts. Each belongs to a group; a group reaches the disk
// whole, so what belongs together survives together. Every login has entries of its own: both kinds of login
// can share one account, and neither may lose its player's victory to the other.
class KeyedStore : public Service<KeyedStore> {
public:
	enum class Group { Log, Game, Route, Run };
	struct Name {
		Group group;
		const char* text;
	};

	static constexpr Name tables{Group::Log, "tables"}, login{Group::Log, "login"},
		stages{Group::Log, "stages"};
	static constexpr Name user{Group::Game, "user"}, cards{Group::Game, "cards"}, teams{Group::Game, "teams"};
	static constexpr Name teamIndex{Group::Game, "team_index"}, area{Group::Game, "area"};
	static constexpr Name eventZone{Group::Game, "event_zone"}, stage{Group::Game, "stage"};
	static constexpr Name floor{Group::Game, "floor"}, support{Group::Game, "support"};
	static constexpr Name teamCards{Group::Game, "team_cards"};
	static constexpr Name waves{Group::Game, "waves"}, wavesBefore{Group::Game, "waves_before"};
	static constexpr Name token{Group::Game, "token"}, clear{Group::Game, "clear"};
	static constexpr Name pending{Group::Game, "pending"}, entry{Group::Game, "entry"};
	static constexpr Name routeCells{Group::Route, "cells"}, routeTags{Group::Route, "tags"};
	static constexpr Name wave{Group::Run, "wave"}, note{Group::Run, "note"},
		progress{Group::Run, "progress"}, unanswered{Group::Run, "unanswered"};

	explicit KeyedStore(Platform& platform);

	static void Put(Name name, std::string_view value); // in memory, until the group is flushed
	static void Flush(Group group);
	// None when absent; an entry that was tampered with is dropped and logged.
	static std::optional<std::string> Read(Name name);
	static int ReadInt(Name name, int fallback = 0);
	static void Clear(); // of all logins

private:
	static void TakeOver(Name name);
	static constexpr int groups = 4;
	static Preferences& Of(Group group) { return Instance().files[static_cast<int>(group)]; }

	std::array<Preferences, groups> files;
};
