#pragma once

#include "engine/signal.h"

#include <memory>
#include <utility>
#include <vector>

class Battle;
class EnemyInstance;
class PlayerMonsterInstance;
class WordReader;
class WordWriter;

// Whatever changes a battle by taking part in its events: skills, statuses and attributes.
// Held by shared_ptr, so that a sequence that runs on the battle's clock keeps its rule alive.
class BattleRule : public std::enable_shared_from_this<BattleRule> {
public:
	virtual ~BattleRule() = default;
	BattleRule& operator=(const BattleRule&) = delete;

protected:
	explicit BattleRule(Battle& battle) : battle(battle) {}
	// A copy has the same numbers but listens to nothing.
	BattleRule(const BattleRule& other) : enable_shared_from_this(other), battle(other.battle) {}

	void Own(Connection connection) { connections.push_back(std::move(connection)); }
	void StopListening() { connections.clear(); }

	Battle& battle;

private:
	std::vector<Connection> connections;
};
