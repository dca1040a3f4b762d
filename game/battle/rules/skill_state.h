#pragma once

#include "engine/signal.h"

#include <map>
#include <memory>
#include <vector>

class ActiveSkillLasting;
class PlayerMonsterInstance;

// What the skills and attributes of one battle share; it starts and ends with the battle.
struct SkillState {
	int leaderSeals = 0;       // above 0 the leader skills are detached
	int enemyStatusBlocks = 0; // above 0 no skill can put a status on enemies
	int gemLocks = 0;          // enemies that hide gems
	int moveTimeLimits = 0;    // enemies that leave little time for moves
	bool enemyEnters = false;  // and does something special; the others wait

	struct Lasting {
		std::shared_ptr<ActiveSkillLasting> skill;
		PlayerMonsterInstance* user;
	};
	std::vector<Lasting> lasting; // those that run

	// The members of type 4 lend their attack to the user and keep a share of it. By the action in which each
	// loan began: a later one lends what the earlier have left.
	struct AttackLoan {
		const PlayerMonsterInstance* user;
		float keptShare;
		bool addsOwn; // false: a user of another type strikes with what it borrows alone
	};
	std::map<int, AttackLoan> attackLoans;

	bool readyWasHeard = false; // the sound comes once a battle

	std::vector<int> claimedGroups; // of leader skills that don't add up
	float drainedThisTurn = 0;      // healing by the team's own hits
	float waitingFactor = 0;        // gathered in turns without an attack
	int renewalDraws = 0;           // a place in the random table, from the seed on
	Signal<> skillRenewed;          // by luck, right after its use
};
