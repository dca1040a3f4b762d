#pragma once

#include "game/battle/rules/battle_setup.h"
#include "game/battle/rules/snapshot.h"

#include <memory>

class EnemyInstance;

// Changes the data of an enemy when it is made or comes back from a snapshot.
class EnemyTrait {
public:
	using Rewards = std::vector<MonsterReward>;

	// None for kind 0 and for unknown kinds.
	static std::unique_ptr<EnemyTrait> Create(int kind);

	virtual ~EnemyTrait() = default;
	virtual void Save(WordWriter&) const = 0; // its kind first
	virtual void Restore(WordReader&, const Rewards&, EnemyInstance&) = 0;
};

// Gives the enemy the reward of another monster.
class MonsterDataTrait : public EnemyTrait {
public:
	static constexpr int kind = 1;

	void Init(int monsterId, const Rewards&, EnemyInstance&);
	void Save(WordWriter&) const override;
	void Restore(WordReader&, const Rewards&, EnemyInstance&) override;

	int monsterId = 0;
};
