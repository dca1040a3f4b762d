/*
 * Builds the world that the player sees out of the tables that the server sends. LoadTables and
 * LoadEventZones come first, then LoadWorld, which joins the stage table with the player's own
 * progress, sorts the stages into areas and event zones and hangs the floors into them. The
 * getters look up by id and give null for what is absent. Floors find their stage through the
 * session's catalogue, so a floor's music, kind and home depend on the stages loaded there.
 */
#include "game/net/game_catalogue.h"

#include "game/core/game_text.h"
#include "game/data/floor_lock.h"
#include "game/net/game_server.h"

std::string Stage::Name() const { return GameText::Get(name); }

// An open floor counts as cleared except the last, which he is still to climb. With five open
// floors in an uncleared stage the result is 4. All five count if the stage is cleared or if a
// locked floor only waits for its guard, for then the fifth is done, too. With no open floor the
// result is 0, not -1.
int Stage::GetProgress() const {
	const auto isOpen = [](const auto& entry) { return !entry.second->IsLocked(); };
	const int reached = int(std::ranges::count_if(floors, isOpen));
	const bool isWaiting = std::ranges::any_of(floors,
		[&](const auto& entry) { return !isOpen(entry) && entry.second->locks == FloorLock::waitsForGuard; });
	return IsCleared() || isWaiting ? reached : std::max(reached - 1, 0);
}

std::string Floor::Name() const { return GameText::Get(name); }
StagePtr Floor::GetStage() const { return GameServer::Catalogue().GetStage(stage); }

bool Floor::IsSpecial() const {
	const StagePtr own = GetStage();
	return special || (own && own->kind == static_cast<int>(master::StageKind::Tower));
}

int Floor::Music() const {
	const StagePtr own = GetStage();
	// 0 means that the floor has no music of its own. It is also the result if the stage is
	// missing.
	return music != 0 || !own ? music : own->music;
}

int Floor::BossMusic() const {
	const StagePtr own = GetStage();
	return bossMusic != 0 || !own ? bossMusic : own->bossMusic;
}

std::string EventZone::Name() const { return GameText::Get(name); }

TimeWindow EventZone::Window() const { return {start, end}; }

GameCatalogue::GameCatalogue() {
	// An area's number is its place in the array, which is how LoadWorld finds it by a stage's
	// area.
	for (std::size_t i = 0; i < areas.size(); ++i) areas[i].number = static_cast<int>(i);
}

template <class T> static std::shared_ptr<T> Find(const std::map<int, std::shared_ptr<T>>& table, int id) {
	const auto found = table.find(id);
	return found == table.end() ? nullptr : found->second;
}

StagePtr GameCatalogue::GetStage(int id) const { return Find(stages, id); }
FloorPtr GameCatalogue::GetFloor(int id) const { return Find(floors, id); }
EventZonePtr GameCatalogue::GetEventZone(int id) const { return Find(eventZones, id); }

FloorPtr GameCatalogue::FindHome(int monster) const {
	const auto home = homes.find(monster);
	if (home == homes.end()) return nullptr;
	// The order of the list decides: the first floor that he can enter wins, and floors that he
	// doesn't have are passed over.
	for (const int id : home->second.floors) {
		const FloorPtr floor = GetFloor(id);
		const StagePtr stage = floor ? floor->GetStage() : nullptr;
		if (!stage || floor->IsLocked()) continue;
		const EventZonePtr event = GetEventZone(stage->eventZone);
		// A stage without a known event zone is open at any time; one with a zone counts only
		// while the event is running.
		if (!event || event->IsRunning()) return floor;
	}
	return nullptr;
}

// A table that wasn't sent keeps its old content. Only the adjustments are replaced each time,
// also by an empty list, and they take effect at the next LoadWorld.
void GameCatalogue::LoadTables(const GameJSON::Tables& tables) {
	if (tables.skills) skills = ReadTable<master::Skill>(*tables.skills);
	if (tables.monsters) monsters = ReadTable<master::Monster>(*tables.monsters);
	if (tables.teamSkills) teamSkills = ReadTable<TeamSkill>(*tables.teamSkills);
	if (tables.combineSkills) combineSkills = ReadTable<master::CombineSkill>(*tables.combineSkills);
	if (tables.lentCards) lentCards = ReadTable<master::LentCard>(*tables.lentCards);
	if (tables.homes) homes = ReadTable<master::Home>(*tables.homes);
	if (tables.stages) allStages = ReadTable<master::Stage>(*tables.stages);
	adjustments = tables.adjust;
}

void GameCatalogue::LoadEventZones(const std::vector<std::string>& lines) {
	eventZones.clear();
	for (auto& [id, zone] : ReadTable<master::EventZone>(lines)) {
		eventZones[id] = std::make_shared<EventZone>(EventZone{std::move(zone)});
	}
	// The area gets its own map but shares the zones, so the stages that LoadWorld puts into a
	// zone show up in both. The zones are new and have no open stages until then.
	areas[eventArea].eventZones = eventZones;
}

void GameCatalogue::LoadWorld(const GameJSON::World& world) {
	stages.clear();
	for (Area& area : areas) area.stages.clear();
	// The zones outlive a world, so the stages of the last one must be taken out by hand.
	for (const auto& [id, zone] : eventZones) zone->openStages.clear();

	for (const auto& [id, seen] : ReadTable<master::StageState>(world.stages)) {
		const auto found = allStages.find(id);
		// Progress for a stage that the stage table doesn't have is dropped.
		if (found == allStages.end()) continue;
		// A copy of the table's record: his state, and the kind that LoadFloors may change, must
		// not get into allStages.
		const auto stage = std::make_shared<Stage>(Stage{found->second});
		stage->state = seen.state;
		stage->seen = seen.seen;
		stages[id] = stage;
		// There are areas 0 to 8. A stage with another number can still be found by id but stands
		// in no area.
		if (stage->area >= 0 && stage->area < static_cast<int>(areas.size()))
			areas[stage->area].stages[id] = stage;

		const EventZonePtr zone = stage->area == eventArea ? GetEventZone(stage->eventZone) : nullptr;
		// Both sides must agree: the stage names the zone, and the zone lists the stage.
		if (zone && std::ranges::find(zone->stages, id) != zone->stages.end()) zone->openStages[id] = stage;
	}
	// Last, because each floor looks for its stage among those just loaded.
	LoadFloors(world.floors);
}

void GameCatalogue::LoadFloors(const std::vector<std::string>& lines) {
	floors.clear();
	for (auto& [id, record] : ReadTable<master::Floor>(lines)) {
		const auto floor = std::make_shared<Floor>(Floor{std::move(record)});
		floors[id] = floor;
		const StagePtr stage = GetStage(floor->stage);
		// Such a floor can still be found by id but belongs to no stage's list.
		if (!stage) continue;
		// If two floors claim the same slot, the first one read keeps it.
		stage->floors.try_emplace(floor->slot, floor);
		const bool isHidden = stage->kind == int(master::StageKind::Hidden);
		if (isHidden && !floor->IsLocked()) stage->kind = int(master::StageKind::Normal); // he found it
	}
	// Laid over the locks that were sent, once all floors are there. Ids without a floor are
	// skipped.
	for (const auto& [id, value] : adjustments) {
		if (const FloorPtr floor = GetFloor(id)) floor->locks = value;
	}
}
