#pragma once

#include "game/battle/rules/battle_tallies.h"

#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

// A battle that can't be played as given; the text says why.
class BattleError : public std::runtime_error {
public:
	using std::runtime_error::runtime_error;
};

// A skill as a card carries it: level 3 of a skill of 10 turns is charged after 8, but never before
// `minTurns`.
struct SkillRecord {
	int id = 0;
	int level = 1;
	int baseTurns = 0;
	int minTurns = 0;
};

struct MemberCard {
	int monsterId = 0;
	int level = 1;
	int element = 1;
	int type = 0;
	float hp = 0, attack = 0, recovery = 0; // with all boosts
	SkillRecord activeSkill;
	std::vector<SkillRecord> skillSet; // a wide member chooses among these instead
	int leaderSkillId = 0;
	int columns = 1;           // of the team row
	bool specialModel = false; // its skill has a full-screen cut-in
	// Who comes in its place when its skill calls; the next isn't relieved any more.
	std::shared_ptr<const MemberCard> relief;
};

struct PartySkillRecord {
	int id = 0;
	int count = 0;
	std::vector<int> monsterIds;
};

// A second skill for members that fight beside certain others.
struct CombineSkillRecord {
	int skillId = 0;
	int minLevel = 1;
	std::vector<int> monsterIds;
};

struct Drop {
	enum Kind { None, Item = 1, Counted = 2, Card = 3, Amount = 4 };
	int kind = None;
	int item = 0;   // what it is: an item, or the kind of card
	int amount = 0; // how much of it
};

struct EnemyUnit {
	int monsterId = 0;
	int level = 1;
	int element = 1;
	float maxHp = 1, attack = 0, defence = 0;
	int attackInterval = 1;
	bool actsAtOnce = false; // its first countdown is its interval, otherwise it is drawn
	int attributeId = 0;
	int coins = 0;
	float width = 3, height = 3; // of its picture
	Drop drop;
	std::shared_ptr<const EnemyUnit> secondForm; // what it turns into at its first defeat
};

struct GemFace {
	int kind = 1;
	int level = 1;
};

enum class Lesson { None, First, Later }; // a guided battle; a later one never lets the team stay down

// Everything a battle needs to know beforehand.
struct BattleSetup {
	std::vector<std::optional<MemberCard>> team; // up to 5 slots, the leader first
	std::optional<MemberCard> helper;
	bool helperLeads = true; // the helper's leader skill counts too
	std::vector<PartySkillRecord> partySkills;
	std::vector<CombineSkillRecord> combineSkills;
	std::vector<std::vector<EnemyUnit>> waves;
	int wavesBefore = 0;            // of the floors that this one continues; they are counted on
	int turnLimit = 0;              // 0: none
	bool continueForbidden = false; // the floor ends with the team
	Lesson lesson = Lesson::None;

	int seed = 0;
	std::vector<GemFace> board;   // 30 gems by cell, or none for a random board
	std::vector<int> refillKinds; // new gems come in this order, over and over; none: at random

	std::string battleRecord; // what KeepBattleRecord was given last; empty for a new battle
	std::string progressText; // what KeepProgressText was given last
};

struct BattleResult {
	bool cleared = false;
	bool navigate = true; // false: the caller opens the next screen by itself
	int nextScreen = 0;   // after a retreat; 0: the usual one
	int waveIndex = 0;    // the running wave, from 1
	int coins = 0, dropCount = 0;
	BattleTallies tallies;
};

enum class ContinueOffer { Payable, Forbidden, TooLate }; // the last: the floor's turns are over

// The player behind a battle: keeps what must outlast it and answers for the purse. A battle never waits for
// an answer in a call; the answers are plain calls on BattleController.
class BattlePlayer {
public:
	virtual ~BattlePlayer() = default;

	// A battle that is set up with this text goes on from here.
	virtual void KeepBattleRecord(const std::string& /*text*/) {}
	virtual void KeepProgressText(const std::string& /*text*/) {}
	// The running wave, from 1; a clear is paid by it.
	virtual void SetWaveIndex(int /*wave*/) {}
	// The team is down. Answer: PayContinue or Retreat.
	virtual void OfferContinue(ContinueOffer) {}
	// The player wants to go on. Answer: OnContinuePaid or OnContinueFailed.
	virtual void PayForContinue() {}
	// A guided battle goes on for free. Answer: ReviveInTutorial.
	virtual void OfferRevival() {}
	// The battle is over. Destroy it later, not inside this call.
	virtual void LeaveBattle(const BattleResult&) {}
};
