#pragma once

#include "engine/scheduler.h"
#include "engine/signal.h"

#include <functional>
#include <memory>
#include <utility>
#include <vector>

class Battle;
class EnemyInstance;
class PlayerMonsterInstance;
class WordReader;
class WordWriter;
struct Hit;
struct TeamHitIncoming;

// Whatever changes a battle by taking part in its events: skills, statuses and attributes.
// Held by shared_ptr.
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

	// Runs a sequence of this rule on the battle's clock. The rule lives until it ends.
	void Run(Coroutine);

	using Choice = std::function<bool(const PlayerMonsterInstance&)>;
	// Multiplies this turn's attack of the chosen members, as far as they attack. True if one does.
	bool ScaleAttacks(float factor, const Choice& isChosen = {});
	// Softens a hit on the team, unless it is of a kind that guards by active skills, or by leader skills,
	// can't soften.
	void SoftenBySkill(TeamHitIncoming&, float factor);
	bool SoftenByLeader(TeamHitIncoming&, float factor);
	// Lets a fatal hit leave the team one hit point, if it still has this share of them.
	bool Survive(TeamHitIncoming&, float hpRatio);
	// Shoots at enemies, past whatever else the battle does; it waits until those who fall have fallen.
	void Shoot(const std::vector<EnemyInstance*>& targets, const Hit&);
	std::vector<EnemyInstance*> ActiveEnemies() const;

	Battle& battle;

private:
	std::vector<Connection> connections;
};
