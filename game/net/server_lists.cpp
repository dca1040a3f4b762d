/*
 * Puts what the server sends in lists into the ServerLists of the current player. Both line lists
 * go through Load, which replaces the old content and raises changed. The keyed entries are asked
 * for instead, and their outcome is told through the callbacks alone.
 */
#include "game/net/server_lists.h"

#include "game/core/watchdog.h"
#include "game/net/ask.h"
#include "platform/text.h"

#include <fmt/format.h>

static ServerLists& Lists() { return GameServer::Player().Of<ServerLists>(); }

// An empty delivery counts as well: the list is emptied and changed is raised.
static void Load(std::vector<ServerLists::Line>& list, const std::vector<std::string>& lines) {
	Watchdog::Log(fmt::format("{} lines came in a list", lines.size()));
	list.clear();
	for (const std::string& line : lines) list.push_back(Split(line, '|'));
	Lists().changed.Raise();
}

void GameServer::LoadFirstLines(const std::vector<std::string>& lines) { Load(Lists().first, lines); }

void GameServer::LoadSecondLines(const std::vector<std::string>* lines) {
	if (lines) return Load(Lists().second, *lines);
	Lists().second.clear();
	Watchdog::LogThirdLevel("The second list is missing");
}

void GameServer::RequestEntries(Done done, Failed failed, Done unchanged) {
	constexpr int nothingNew = 7;
	// The old entries go once an answer is here, so a failed request leaves them standing.
	const auto read = [done = std::move(done)](const request::KeyedEntries::Answer& answer) {
		auto& entries = Lists().entries;
		entries.clear();
		for (const GameJSON::KeyedEntry& entry : DataOf(answer)) entries[entry.key] = entry;
		InvokeCallback(done);
	};
	const auto fail = [failed = std::move(failed), unchanged = std::move(unchanged)](int code) {
		// Arrives as a failure but is none: the entries stay and failed isn't called.
		if (code == nothingNew) return InvokeCallback(unchanged);
		if (failed) failed(code);
	};
	Ask(request::KeyedEntries(), read, fail);
}
