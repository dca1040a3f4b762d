/*
 * Compares each report with what is stored under a key of player, kind and number, such as "7
 * score 3", and writes only what is new.
 */
#include "game/bridge/device_games.h"

#include "game/net/game_session.h"
#include "platform/platform.h"

#include <fmt/format.h>

static std::string KeyOf(int player, const char* kind, int number) {
	return fmt::format("{} {} {}", player, kind, number);
}

DeviceGames::DeviceGames() : file(GameSession::Instance().platform.folders.documents / "games.json") {}

bool DeviceGames::HasAchievement(int player, int number) const {
	return file.Flag(KeyOf(player, "achievement", number));
}

void DeviceGames::ReportAchievement(int player, int number) {
	if (HasAchievement(player, number)) return;
	file.SetFlag(KeyOf(player, "achievement", number), true);
	// The signal comes after the entry, so listeners already find the achievement stored.
	achieved.Raise(number);
}

int DeviceGames::BestScore(int player, int board) const {
	return int(file.Number(KeyOf(player, "score", board)));
}

void DeviceGames::ReportScore(int player, int board, int score) {
	const int best = BestScore(player, board);
	if (score <= best) return;
	file.SetNumber(KeyOf(player, "score", board), score);
	// A best of 0 counts as no earlier score: a first 500 is stored in silence, and 700 after it
	// is announced.
	if (best > 0) bestBeaten.Raise(board, score);
}
