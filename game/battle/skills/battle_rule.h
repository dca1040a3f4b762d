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
	explicit BattleRule(Battle& battle) : battle(battle) {}
	// A copy has the same numbers but listens to nothing.
	BattleRule(const BattleRule& other) : enable_shared_from_this(other), battle(other.battle) {}
	BattleRule& operator=(const BattleRule&) = delete;
	virtual ~BattleRule() = default;

protected:
	// Until StopListening or its own end.
	template <class Self, class... Args>
	void Listen(Signal<Args...>& signal, void (Self::*handler)(Args...)) {
		connections.push_back(signal.Connect(
			[self = static_cast<Self*>(this), handler](Args... args) { (self->*handler)(args...); }));
	}
	void StopListening() { connections.clear(); }

	Battle& battle;

private:
	std::vector<Connection> connections;
};
