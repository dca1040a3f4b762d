/*
 * Answers the map's questions about areas and stages from the catalogue, the player's state and
 * the stored preferences. IsOpen and Frontier go by the stages alone, while HasNew and OpenStages
 * also want an event stage's zone to be running.
 */
#include "game/road/area_rules.h"

#include "game/core/arrays.h"
#include "game/core/game_text.h"
#include "game/core/prefs_store.h"
#include "game/net/game_server.h"

#include <algorithm>
#include <fmt/format.h>

namespace {

std::string KeyOf(const Area& area) { return fmt::format("area_name_{}", area.number); }

// A stall of the fair is away for days.
bool IsThere(const Stage& stage) {
	// A stage without a zone needs only to be open.
	const EventZonePtr zone = GameServer::Catalogue().GetEventZone(stage.eventZone);
	return stage.IsOpen() && (!zone || zone->IsRunning());
}

} // namespace

bool AreaRules::Exists(const Area& area) { return TextTable::Has(KeyOf(area)); }

bool AreaRules::IsOpen(const Area& area) {
	return std::ranges::any_of(area.stages, [](const auto& entry) { return entry.second->IsOpen(); });
}

bool AreaRules::HasNew(const Area& area) {
	return std::ranges::any_of(
		area.stages, [](const auto& entry) { return IsThere(*entry.second) && HasNew(*entry.second); });
}

bool AreaRules::HasNew(const Stage& stage) {
	const std::vector<int>& seen = GameServer::Player().seenFloors;
	// A stage not yet seen is new even if its floors are locked; a seen one needs an unlocked
	// floor missing from the player's list.
	return !stage.seen || std::ranges::any_of(stage.floors, [&](const auto& entry) {
		const Floor& floor = *entry.second;
		return !floor.IsLocked() && !std::ranges::count(seen, floor.id);
	});
}

bool AreaRules::TellOnce(const Stage& stage) {
	const std::string key = fmt::format("told_stages_{}", GameServer::UserId());
	const std::vector<int> told = SplitNumbers(PrefsStore::GetString(key, ""));
	if (std::ranges::count(told, stage.id)) return false;
	// Stored before the answer is given, so asking already uses up the one telling.
	PrefsStore::SetString(key, JoinNumbers(Arrays::With(told, stage.id)));
	return true;
}

bool AreaRules::HasMark(const Area& area) {
	// all_of is true for an empty list, so an area without stages would otherwise count as
	// cleared.
	return !area.stages.empty() &&
		   std::ranges::all_of(area.stages, [](const auto& entry) { return entry.second->IsCleared(); });
}

int AreaRules::OpenStages(const Area& area) {
	return int(std::ranges::count_if(area.stages, [](const auto& entry) { return IsThere(*entry.second); }));
}

std::string AreaRules::Name(const Area& area) { return GameText::Get(KeyOf(area)); }

const Area& AreaRules::Frontier() {
	// Area 1 is the answer when none on the road is open. With 1, 2 and 4 open it is 4.
	int furthest = 1;
	for (const Area& area : GameServer::Catalogue().areas)
		if (area.number != GameCatalogue::eventArea && IsOpen(area))
			furthest = std::max(furthest, area.number);
	return GameServer::Catalogue().areas[furthest];
}
