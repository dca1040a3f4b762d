#pragma once

#include "game/core/time_window.h"
#include "game/net/monster.h"

#include <array>
#include <map>

struct Floor;
struct EventZone;

struct Stage : master::Stage {
	std::map<int, std::shared_ptr<Floor>> floors; // those that the player can reach, by slot

	bool IsOpen() const { return state > 0; }
	bool IsCleared() const { return state == 2; }
	std::string Name() const;
	int GetProgress() const; // floors cleared
};
using StagePtr = std::shared_ptr<Stage>;

struct Floor : master::Floor {
	std::string Name() const;
	StagePtr GetStage() const;
	bool IsSpecial() const;
	// Its own, else the stage's.
	int Music() const;
	int BossMusic() const;
};
using FloorPtr = std::shared_ptr<Floor>;

struct EventZone : master::EventZone {
	std::map<int, StagePtr> openStages;

	std::string Name() const;
	TimeWindow Window() const;
	bool IsRunning() const { return Window().IsOpen(); }
};
using EventZonePtr = std::shared_ptr<EventZone>;

struct Area {
	int number = 0;
	std::map<int, StagePtr> stages;
	std::map<int, EventZonePtr> eventZones; // of the event area alone
};

// The tables that the server sends at login. A load replaces a table whole; who still holds one of its
// records keeps it readable.
class GameCatalogue {
public:
	static constexpr int eventArea = 8;

	std::array<Area, 9> areas;
	std::map<int, StagePtr> stages;         // what the player sees
	std::map<int, master::Stage> allStages; // also where others have come to
	std::map<int, EventZonePtr> eventZones;
	std::map<int, FloorPtr> floors;
	std::map<int, master::Skill> skills;
	std::map<int, TeamSkill> teamSkills;
	std::map<int, master::CombineSkill> combineSkills;
	std::map<int, master::Monster> monsters;
	std::map<int, master::Home> homes; // by monster
	std::map<int, master::LentCard> lentCards;
	const std::vector<int>& levelExperience = master::PlayerLevels(); // entry 0 is level 1

	GameCatalogue();
	GameCatalogue(const GameCatalogue&) = delete;

	// Null when absent.
	StagePtr GetStage(int id) const;
	FloorPtr GetFloor(int id) const;
	EventZonePtr GetEventZone(int id) const;
	// The floor where this monster is found soonest, of those that the player can enter.
	FloorPtr FindHome(int monster) const;

	void LoadTables(const GameJSON::Tables& tables); // those that were sent
	void LoadEventZones(const std::vector<std::string>& lines);
	void LoadWorld(const GameJSON::World& world); // after the stage table and the event zones

private:
	void LoadFloors(const std::vector<std::string>& lines);

	std::vector<GameJSON::Adjustment> adjustments;
};
