#pragma once

#include "game/data/master.h"
#include "game/data/requests/floors.h"

#include <filesystem>
#include <random>
#include <set>

using Dice = std::mt19937;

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

// A line of waves.txt, whose head explains it. Throws std::runtime_error with the reason.
WavePlan ReadWave(std::string_view text);

// A player who lives on the server only: helper, friend and rival.
struct Neighbour {
	int uid = 0;
	std::string name;
	int level = 1, monster = 1, cardLevel = 1, skill = 1;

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
	std::vector<std::string> eventZones;

	// Floors that are open to somebody who cleared the given ones: each opens the next of its area, an
	// area's last one the next area.
	std::vector<const master::Floor*> OpenFloors(const std::set<int>& cleared) const;
	bool IsStageCleared(int stage, const std::set<int>& cleared) const;

	// Monsters that are no evolution of another.
	const std::vector<const master::Monster*>& BaseMonsters() const { return baseMonsters; }

private:
	std::vector<const master::Floor*> road; // all floors in the order in which they open
	std::vector<const master::Monster*> baseMonsters;
};
