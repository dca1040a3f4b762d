#pragma once

#include <cstdint>
#include <limits>
#include <vector>

// Cuts toward zero, and stops at the ends of what an int can hold.
inline int WholePart(double value) {
	constexpr double most = std::numeric_limits<int>::max();
	return static_cast<int>(value > most ? most : value < -most ? -most : value);
}

// The smallest and the largest of some numbers.
struct Span {
	int lowest = std::numeric_limits<int>::max();
	int highest = 0;

	void Add(int value) {
		if (value < lowest) lowest = value;
		if (value > highest) highest = value;
	}
};

// What is counted during a battle.
struct BattleTallies {
	struct Member {
		int damage = 0, skillDamage = 0;
		Span attackHits, hits, skillHits;
		int strikes = 0, strikesOnAll = 0, skillUses = 0;
	};
	struct Wave {
		int startHp = 0;
		int lowestHp = std::numeric_limits<int>::max();
		int highestAttack = 0, bestCombo = 0, highestHurt = 0, enemyAttacks = 0;
	};
	std::vector<Member> members;
	std::vector<Wave> waves;

	int damage = 0, hitCount = 0; // done to enemies
	Span hits;
	int turnDamage = 0, bestTurnDamage = 0; // of the running turn; without what was more than enough
	int lastWaveDamage = 0;
	int healed = 0, healCount = 0;
	Span heals;
	int hurt = 0, hurtCount = 0; // done to the team
	Span hurts;
	int lowestHp = std::numeric_limits<int>::max();
	int highestAttack = 0;  // of one member in one turn
	int bestMultiplier = 0; // a combo's bonus, in percent
	int enemiesMet = 0, enemiesDefeated = 0, coinsOffered = 0, enemyAttacks = 0;
	int cellSteps = 0, wavesFinished = 0, defeats = 0, continues = 0;
	float playTime = 0; // seconds
};
