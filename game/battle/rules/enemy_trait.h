#pragma once

#include <memory>
#include <span>
#include <vector>

class Battle;
class EnemyInstance;

// Changes the data of an enemy when it is made or comes back from a snapshot.
class EnemyTrait {
public:
	// None for kind 0 and for unknown kinds.
	static std::unique_ptr<EnemyTrait> Create(int kind);

	virtual ~EnemyTrait() = default;
	// Its kind, then its numbers.
	virtual std::vector<int> Save() const = 0;
	virtual void Restore(std::span<const int> saved, Battle&, EnemyInstance&) = 0;
};

// Gives the enemy the reward of another monster.
class MonsterDataTrait : public EnemyTrait {
public:
	void Init(int monsterId, Battle&, EnemyInstance&);
	std::vector<int> Save() const override { return {1, monsterId}; }
	void Restore(std::span<const int> saved, Battle&, EnemyInstance&) override;

	int monsterId = 0;
};
