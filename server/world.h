#pragma once

#include "game/data/master.h"
#include "game/data/requests/floors.h"

#include <filesystem>
#include <random>
#include <set>

using Dice = std::mt19937;

inline constexpr int dayLength = 24 * 3600;
inline constexpr int rewardsKeptFor = 7 * dayLength;

// Days begin at midnight on this machine's clock and are counted from 1970. Some last 23 or 25 hours.
int DayOf(int time);
int BeginOfDay(int day);
int MondayOf(int time); // of the same week

// True in so many of a hundred cases.
bool Chance(Dice&, int percent);
template <class T> const T& PickOne(Dice& dice, const std::vector<T>& items) {
	return items[std::uniform_int_distribution<std::size_t>(0, items.size() - 1)(dice)];
}

// What an enemy may leave behind; the first that comes true counts.
struct DropPlan {
	GameJSON::DropKind kind = GameJSON::DropKind::Card;
	int what = 0; // monster or amount
	int percent = 0;
};

struct EnemyPlan {
	GameJSON::UnitRecord unit; // without a drop
	std::vector<DropPlan> drops;
};
using WavePlan = std::vector<EnemyPlan>;

// How strong the enemies of a floor are and how well they pay, beside what is usual for their level.
struct FloorStrength {
	int level = 1;
	float hp = 1, attack = 1, coins = 1;
};

// A player who lives on the server only: helper, friend and rival.
struct Neighbour {
	int uid = 0;
	std::string name;
	int level = 1, monster = 1, cardLevel = 1, skill = 1;

	bool IsVeteranTo(int playerLevel) const { return level > playerLevel + 8; }

	static constexpr int leastColumns = 6;
	static void Columns(auto& n, auto& column) {
		column(n.uid)(n.name)(n.level)(n.monster)(n.cardLevel)(n.skill);
	}
};

// Everything that was authored: monsters, skills, floors and who waits on them.
class GameWorld {
public:
	explicit GameWorld(const std::filesystem::path& folder);

	GameJSON::Tables tables; // as sent at login
	std::map<int, master::Monster> monsters;
	std::map<int, master::Skill> skills;
	std::map<int, master::Stage> stages;
	std::map<int, master::Floor> floors;
	std::map<int, std::vector<WavePlan>> waves; // by floor
	std::map<int, Neighbour> neighbours;
	std::map<int, master::LentCard> lentCards;
	std::vector<std::string> eventZones; // their days are those of a week

	// What somebody sees who cleared the given floors. Each opens the next of its stage, a stage's last one
	// the next stage on the road. Towers, hidden stages and events lie beside it: they open with their guard,
	// a floor somewhere else. A floor with a lock is seen before that.
	std::vector<master::Floor> SeenFloors(const std::set<int>& cleared) const;
	// The furthest on the road that is open.
	const master::Floor& Frontier(const std::set<int>& cleared) const;
	std::set<int> FirstOnRoad(int count) const; // ids of floors
	bool IsStageCleared(int stage, const std::set<int>& cleared) const;
	bool IsAreaCleared(int area, const std::set<int>& cleared) const;

	// Events come back every week: with the days of the one that runs or comes next.
	std::vector<std::string> EventZonesAt(int now) const;
	std::set<int> RunningEvents(int now) const; // ids of their zones
	bool IsEventOpen(const master::Stage&, int now) const;

	// Monsters that are no evolution of another.
	const std::vector<const master::Monster*>& BaseMonsters() const { return baseMonsters; }
	const std::vector<const master::Monster*>& MonstersToDraw(bool paid) const { return toDraw[paid]; }

	// What the enemy may leave behind: its own card, if nothing else was planned.
	std::vector<DropPlan> DropsOf(const EnemyPlan&) const;

private:
	std::vector<std::string> FindHomes() const; // as lines of master::Home
	bool IsBesideRoad(const master::Floor&) const;
	bool IsOpen(const master::Floor&, const std::set<int>& cleared) const;

	std::vector<const master::Floor*> floorsInOrder;
	std::map<int, int> floorBefore; // by floor: what opens it, beside its guard
	std::vector<const master::Monster*> baseMonsters;
	std::array<std::vector<const master::Monster*>, 2> toDraw; // for friend points, for diamonds
};
