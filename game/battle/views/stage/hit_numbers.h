#pragma once

#include "game/battle/rules/battle_observer.h"
#include "game/battle/views/count_labels.h"
#include "game/core/object_pool.h"

// The numbers of what happens to an enemy. Each hops to a place that the last ones have left free and lies
// still there for a moment. Hits that follow one another at once pass by, and their sum counts up.
class HitNumbers : public BehaviourBase {
public:
	float height = 0;       // of the enemy's body
	bool isHeadFree = true; // else a sign is over it, which numbers leave in sight

	// The pool is that of all enemies, the column where numbers may fly, counted from the enemy's place.
	void Begin(std::shared_ptr<ObjectPool> pool, Vec2 column, int slot);
	void ShowHit(const HitOnEnemy&);
	void ShowHealing(float amount);

	static void RegisterPrefab();

private:
	struct Free {
		float size;
		int lanes, levels;
		float width; // of a lane
	};
	Free FindRoom() const;
	Vec2 NextPlace();
	DamageCounter& Throw(Vec2 place, float readSeconds, float size, int element);
	void AddToVolley(const HitOnEnemy&);

	std::shared_ptr<ObjectPool> pool;
	Vec2 column{0};
	int slot = 0, thrown = 0;
	double lastThrow = -1;
	struct {
		const PlayerMonsterInstance* attacker = nullptr;
		double time = -1;
		float damage = 0;          // that isn't in the sum yet
		Ref<DamageCounter> number; // of the first one
	} last;
	Ref<RisingCountLabel> sum; // of a volley
};
