#pragma once

#include "engine/signal.h"

#include <vector>

// What the skills and attributes of one battle share; it starts and ends with the battle.
struct SkillState {
	int leaderSeals = 0;       // above 0 the leader skills are detached
	int enemyStatusBlocks = 0; // above 0 no skill can put a status on enemies
	int gemLocks = 0;          // enemies that hide gems

	struct Lasting {
		int group, position; // the member's place in the team
	};
	std::vector<Lasting> lasting; // the lasting skills that run

	std::vector<int> claimedGroups; // of leader skills that don't add up
	float drainedThisTurn = 0;      // healing by the team's own hits
	float waitingFactor = 0;        // gathered in turns without an attack
	Signal<> skillRenewed;          // by luck, right after its use
};
