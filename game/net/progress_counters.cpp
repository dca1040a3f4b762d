/*
 * Turns counter values into achievements and scores for the device's game service. A table gives
 * each counter a board and a row of achievement numbers; Set goes from a value to reports,
 * Describe back from a number to its threshold. Areas stand outside the table: ReportAreas finds
 * them from the catalogue and the cleared stages.
 */
#include "game/net/progress_counters.h"

#include "game/bridge/device_games.h"
#include "game/net/game_server.h"

namespace {

using namespace ProgressCounters;

struct Steps {
	Counter counter;
	int board; // none: -1
	const char* text;
	int first; // achievement of the first threshold; the others follow
	std::vector<int> thresholds;
};

// Rows must follow the order of Counter, since Set takes row counter - 1. The numbers run 0-7,
// 8-17, 18-24 and 25-30, then 31-37 for the areas, so a new threshold within a row would run into
// the next one.
const Steps table[] = {
	{Level, LevelBoard, "achievement_level", 0, {20, 50, 100, 150, 200, 250, 300, 350}},
	{Kinds, -1, "achievement_kinds", 8, {10, 20, 50, 100, 150, 200, 250, 300, 350, 400}},
	{Combo, ComboBoard, "achievement_combos", 18, {5, 10, 15, 20, 25, 30, 40}},
	{Attack, AttackBoard, "achievement_damage", 25, {1'000, 5'000, 10'000, 100'000, 500'000, 1'000'000}},
	{Floors, FloorsBoard, "", 0, {}},
	{TowerWaves, TowerBoard, "", 0, {}},
};

// Of areas 1 to 7.
constexpr int areaAchievements[] = {37, 31, 32, 33, 34, 35, 36};

} // namespace

void ProgressCounters::Set(Counter counter, int value) {
	if (counter == TowerWaves && (value < 1 || value > 50)) return;
	if (!GameServer::HasPlayer()) return;
	const int player = GameServer::UserId();
	DeviceGames& games = DeviceGames::Instance();
	const Steps& steps = table[counter - 1];
	// A combo of 30 reaches six thresholds and reports achievements 18 to 23.
	for (int i = 0; i < int(steps.thresholds.size()); ++i)
		if (value >= steps.thresholds[i]) games.ReportAchievement(player, steps.first + i);
	if (steps.board >= 0) games.ReportScore(player, steps.board, value);
}

// An area's last stage on the road ends it.
void ProgressCounters::ReportAreas() {
	const int player = GameServer::UserId();
	if (player < 2) return;
	for (int area = 1; area <= int(std::size(areaAchievements)); ++area) {
		// The normal stage with the highest order; the area counts as cleared when that one is.
		const master::Stage* last = nullptr;
		for (const auto& [id, stage] : GameServer::Catalogue().allStages)
			if (stage.area == area && stage.kind == int(master::StageKind::Normal) &&
				(!last || stage.order > last->order))
				last = &stage;
		if (last && std::ranges::count(GameServer::Player().clearedStages, last->id))
			DeviceGames::Instance().ReportAchievement(player, areaAchievements[area - 1]);
	}
}

ProgressCounters::Achievement ProgressCounters::Describe(int achievement) {
	for (const Steps& steps : table) {
		// For 20 the first two rows give 20 and 12, beyond their thresholds; the third gives 2, so
		// 15 combos.
		const int step = achievement - steps.first;
		if (step >= 0 && step < int(steps.thresholds.size())) return {steps.text, steps.thresholds[step]};
	}
	// Area 1 has 37 and area 2 has 31, so the place in the list tells the area. The number must be
	// a known one.
	const auto area = std::ranges::find(areaAchievements, achievement);
	return {"achievement_area", int(area - std::begin(areaAchievements)) + 1};
}
