#pragma once

#include "game/battle/rules/battle_setup.h"

#include <span>
#include <string>
#include <vector>

class Battle;
class StatBlock;

enum class Phase { Running, Cleared, TeamDown, LimitReached };

// What a snapshot knows of one enemy.
struct SavedEnemy {
	int slot = 0;
	bool inSecondForm = false;
	float hp = 0;
	int element = 0, turnsToAttack = 0;
	std::vector<int> attribute, trait;
	std::vector<std::vector<int>> statuses;
};

// Where the battle stands, the snapshot from which it can go on, and its end.
class BattleState {
public:
	explicit BattleState(Battle& battle) : battle(battle) {}

	// After every action. Also moves the random numbers on, so that a resumed battle draws what this one
	// does.
	void WriteSnapshot();
	// False and no change for a text that isn't a whole snapshot of this team and floor.
	bool ReadSnapshot(const std::string& text);
	void KeepProgressText(bool moving);

	void EndBattle(bool cleared, int nextScreen, bool navigate);

	Phase phase = Phase::Running;
	bool limitReached = false;         // the floor's rule ended the battle
	bool resumePending = false;        // the wave is being rebuilt from a snapshot
	bool waveStarting = false;         // no turn has ended in this wave yet
	bool firstTurnAfterResume = false; // until the end of the frame in which that turn starts
	int seed = 0, turnCount = 0, actionCount = 0;
	unsigned errorBits = 0; // unknown skills: 0x20 of the party, 0x40 of a leader, 0x80 of a member
	bool ended = false;
	BattleTallies tallies;
	std::vector<SavedEnemy> savedEnemies; // while resumePending

private:
	Battle& battle;
	double lastMark = 0;
};
