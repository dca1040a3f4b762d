#pragma once

#include "engine/scheduler.h"
#include "engine/signal.h"
#include "game/battle/rules/stat_table.h"

class ActiveSkill;
class Battle;

enum class SkillChoice { Own, Combined };

// One member of the team in battle.
class PlayerMonsterInstance {
public:
	// `first` fights in this place as the battle begins, and must outlive it.
	PlayerMonsterInstance(Battle&, const MemberCard& first, int slotIndex, bool isRelief = false);

	// With what others lend to it, or without what it lends to them.
	float Attack() const;
	// Adds power times the member's attack to this turn's attack.
	void AddAttack(float power);
	// 0.5 raises this turn's attack by half.
	void ScaleAttack(float factor);
	// This turn's attack, which is gone then.
	float TakeAttack();
	// Shows this turn's attack; call it after any change.
	void StartCountUp();
	// Shows that a skill of the team touches the member.
	void Bounce();
	// The member's aura, which stays until every skill that shows it has let go.
	void Mark(bool on);

	void ChargeTurn();
	void FillCharge();
	void ResetCharge();

	bool IsWide() const { return !skillSet.empty(); }
	// Whether its leader skill counts: that of a helper whom the player doesn't know does not.
	bool Leads() const;
	// Whether the skill may be used now; `index` chooses among those of a wide member.
	bool CanUseSkill(SkillChoice = SkillChoice::Own, int index = 0) const;
	// The player's wish. False and no effect when it can't be used.
	bool UseSkill(SkillChoice = SkillChoice::Own, int index = 0);
	void FinishSkillUse();
	Signal<> skillDone; // after each use

	// The best second skill that the team can do with this member now; none: false.
	bool ChooseCombineSkill();

	const MemberCard& first;
	const bool isRelief; // has come in the place of the first
	const MemberCard& Card() const { return isRelief ? *first.relief : first; }

	StatTable stats;
	std::shared_ptr<ActiveSkill> activeSkill;
	const int slotIndex; // in the team; 5 is the helper
	int listIndex = 0;   // in BattleController::members; -1: it has been relieved

	bool skillReady = false;
	bool canAct = true; // false: bound, it can't use its skill
	int boundTurns = 0; // until it is free again
	bool specialModel;  // its skill has a full-screen cut-in
	bool hasSecondHit = false;
	int secondElement = 0;
	int marks = 0; // skills that show its aura

	struct Skill {
		int id, turns, turnsLeft;
		std::shared_ptr<ActiveSkill> skill;
	};
	std::vector<Skill> skillSet; // of a wide member

	std::shared_ptr<ActiveSkill> combineSkill;
	std::vector<PlayerMonsterInstance*> combineMembers;

private:
	Coroutine RunSkillSequence(std::shared_ptr<ActiveSkill>, std::vector<PlayerMonsterInstance*> users);
	std::shared_ptr<ActiveSkill> FindSkill(SkillChoice, int index) const;
	bool IsCharged() const;
	void MarkReady();

	Battle& battle;
};
