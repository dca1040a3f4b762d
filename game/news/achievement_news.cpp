#include "game/news/achievement_news.h"

#include "game/bridge/device_games.h"
#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/net/progress_counters.h"
#include "game/ui/widgets/popup_toast.h"

#include <fmt/format.h>

AchievementNews::AchievementNews() {
	DeviceGames& games = DeviceGames::Instance();
	connections.push_back(games.achieved.Connect([this](int number) {
		achievement = GameText::Format("achievement_done", {{"name", NameOf(number)}});
		quiet = 0;
	}));
	connections.push_back(games.bestBeaten.Connect([this](int board, int score) {
		// Levels and floors only ever grow, and everybody makes so many combos when he practises: those are
		// no records.
		constexpr int practised = 4;
		if (board == ProgressCounters::LevelBoard || board == ProgressCounters::FloorsBoard) return;
		if (board == ProgressCounters::ComboBoard && score <= practised) return;
		const std::string what = GameText::FormatCount(score, fmt::format("board_{}", board));
		record = GameText::Format("achievement_record", {{"what", what}});
		quiet = 0;
	}));
}

std::string AchievementNews::NameOf(int achievement) {
	const auto [text, value] = ProgressCounters::Describe(achievement);
	if (text == std::string_view("achievement_area"))
		return GameText::Format(text, {{"name", GameText::Get(fmt::format("area_name_{}", value))}});
	return GameText::Format(text, {{"count", Common::FormatNumber(value)}});
}

// Of many at once only one is told, rather an achievement than a record.
void AchievementNews::Tick(float seconds) {
	constexpr float together = 1;
	quiet += seconds;
	const std::string& told = achievement.empty() ? record : achievement;
	if (told.empty() || quiet < together || !HeaderBanner::IsFree()) return;
	HeaderBanner::Show("star", told);
	achievement.clear();
	record.clear();
}
