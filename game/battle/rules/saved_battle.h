#pragma once

#include "game/battle/rules/battle_setup.h"

#include <array>
#include <optional>
#include <string>
#include <vector>

struct SavedMember {
	bool isRelief = false;
	int turnsLeft = 0;
	float attack = 0, recovery = 0, recoveryFactor = 1;
	float attackTarget = 0;
	bool hasSecondHit = false;
	int secondElement = 0;
	std::vector<int> skill;
	std::vector<int> setTurnsLeft; // of a wide member
	std::vector<std::vector<int>> skillSet;
};

struct SavedEnemy {
	int slot = 0;
	bool inSecondForm = false, isHidden = false, delayAllowed = true;
	float hp = 0;
	int element = 0;
	int turnsToAttack = 0; // 0: not drawn yet
	std::vector<int> attribute;
	std::vector<std::vector<int>> statuses;
};

// All from which an interrupted battle goes on. Skills, statuses and attributes know their own numbers.
struct SavedBattle {
	int phase = 0, actionCount = 0;
	std::array<GemFace, 30> gems;
	int seed = 0, turnCount = 0, waveIndex = 1;
	int teamSignature = 0;
	float teamHp = 0, turnRecovery = 0;
	int hiddenGems = 0;             // a bit for each cell
	std::vector<GemFace> upperGems; // of a board of eight rows
	float moveTime = 0;
	bool turnRunning = false; // the team fell in the middle of it, or its move had just ended
	bool skipAttackOnce = false, resumeDrag = false;
	int refillPosition = 0;
	std::array<int, 7> enhancedQueue{}, normalQueue{};
	// A move that cost no turn leaves its charges to the next one.
	std::array<bool, 7> attackingElements{}, extraElements{};
	std::array<bool, 6> hitsAllByAttribute{}, hitsAllBySkill{};

	std::vector<SavedMember> members;
	std::vector<std::vector<int>> partySkills, combineSkills;
	std::vector<int> leaderSkill, helperSkill;
	std::vector<std::vector<int>> teamEffects, fieldEffects;
	std::vector<int> lastingSkills, floorAttribute;
	std::vector<SavedEnemy> enemies;
	int targetSlot = -1; // of the enemy the player has picked
	bool dropsCollected = false;
	int coinTotal = 0, dropCount = 0;
	BattleTallies tallies;

	bool IsMoveOver() const { return turnRunning && phase == 0; }
	bool IsTeamDown() const { return phase > 1; } // also because its time was up
	bool IsTimeUp() const;

	std::string ToText() const;
	// Nothing for a text that was altered, cut off or written by another kind of battle.
	static std::optional<SavedBattle> FromText(const std::string&);
};
