#include "game/news/achievement_news.h"

#include "game/bridge/device_games.h"
#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/net/progress_counters.h"
#include "game/ui/widgets/popup_toast.h"

#include <fmt/format.h>

AchievementNews::AchievementNews() {
	DeviceGames& games = DeviceGames::Instance();
	const auto add = [this](std::string text) {
		waiting.push_back(std::move(text));
		quiet = 0;
	};
	connections.push_back(games.achieved.Connect([add](int number) {
		add(GameText::Format("achievement_done", {{"name", NameOf(number)}}));
	}));
	connections.push_back(games.bestBeaten.Connect([add](int board, int score) {
		// Levels and floors only ever grow: that is no record.
		if (board == ProgressCounters::LevelBoard || board == ProgressCounters::FloorsBoard) return;
		const std::string name = GameText::Get(fmt::format("board_{}", board));
		add(GameText::Format("achievement_record", {{"name", name}, {"value", Common::FormatNumber(score)}}));
	}));
}

std::string AchievementNews::NameOf(int achievement) {
	const auto [text, value] = ProgressCounters::Describe(achievement);
	if (text == std::string_view("achievement_area"))
		return GameText::Format(text, {{"name", GameText::Get(fmt::format("area_name_{}", value))}});
	return GameText::Format(text, {{"count", Common::FormatNumber(value)}});
}

// Many at once are told as one.
void AchievementNews::Tick(float seconds) {
	constexpr float together = 1;
	quiet += seconds;
	if (waiting.empty() || quiet < together || !HeaderBanner::IsFree()) return;
	const std::vector<std::string> told = std::exchange(waiting, {});
	const int others = int(told.size()) - 1;
	HeaderBanner::Show("star",
		others == 0 ? told.back() : told.back() + " · " + GameText::FormatCount(others, "achievement_more"));
}
