#pragma once

#include "game/battle/rules/active_skill_lasting.h"
#include "game/battle/rules/battle.h"
#include "game/battle/rules/rule_table.h"

// Everybody attacks with what they would heal.
class ActiveSkillLastingConvert : public ActiveSkillLasting {
public:
	ActiveSkillLastingConvert(Battle& battle, const Numbers& numbers)
		: ActiveSkillLasting(battle, 1), rate(numbers[0]) {}

private:
	void Start(PlayerMonsterInstance& user) override;
	void End() override;

	float rate;
	std::vector<float> recoveries; // by member
};

// Gems of another element come in place of hearts.
class ActiveSkillLastingElementSwap : public ActiveSkillLasting {
public:
	ActiveSkillLastingElementSwap(Battle& battle, const Numbers& numbers)
		: ActiveSkillLasting(battle, 2), element(int(numbers[0])) {}

private:
	void Start(PlayerMonsterInstance& user) override;
	void End() override { battle.board.RemoveModifier(modifier); }

	int element, modifier = 0;
};

// More damage both ways, and no hearts.
class ActiveSkillLastingFrenzy : public ActiveSkillLasting {
public:
	ActiveSkillLastingFrenzy(Battle& battle, const Numbers& numbers)
		: ActiveSkillLasting(battle, 3), damageFactor(numbers[0]), attackFactor(numbers[1]) {}

private:
	void Start(PlayerMonsterInstance& user) override;
	void End() override;
	void OnTeamHit(TeamHitIncoming&);
	void OnTeamAttackComputed() { ScaleAttacks(attackFactor); }

	float damageFactor, attackFactor;
	int modifier = 0;
};

// Long combos count more, short ones for nothing.
class ActiveSkillLastingComboGate : public ActiveSkillLasting {
public:
	ActiveSkillLastingComboGate(Battle& battle, const Numbers& numbers)
		: ActiveSkillLasting(battle, 4), comboBonus(numbers[0]), comboCount(int(numbers[1])) {}

private:
	void Start(PlayerMonsterInstance& user) override;
	void End() override;
	bool IsClosed() const { return battle.board.comboCount < comboCount; }
	void OnTeamHpChanging(TeamHpChanging&);
	void OnTeamHitSetup(TeamHitSetup& hit) { hit.hitKind |= UncutTeamHit; }
	void OnTeamAttackComputed();
	void Unblock();

	float comboBonus;
	int comboCount;
	bool healingBlocked = false;
};

// Weaker attacks for less damage and more healing.
class ActiveSkillLastingGuard : public ActiveSkillLasting {
public:
	ActiveSkillLastingGuard(Battle& battle, const Numbers& numbers)
		: ActiveSkillLasting(battle, 5), damageFactor(numbers[0]), attackFactor(numbers[1]),
		  recoveryFactor(numbers[2]) {}

private:
	void Start(PlayerMonsterInstance& user) override;
	void End() override;
	void OnTeamHit(TeamHitIncoming& hit) { SoftenBySkill(hit, damageFactor); }
	void OnTeamAttackComputed() {
		if (ScaleAttacks(attackFactor)) battle.observer.PlaySound("skillBoost");
	}

	float damageFactor, attackFactor, recoveryFactor;
};

// The members of type 4 lend their attack to the user, who strikes only in turns that clear its element.
class ActiveSkillLastingGather : public ActiveSkillLasting {
public:
	ActiveSkillLastingGather(Battle& battle, const Numbers& numbers)
		: ActiveSkillLasting(battle, 6), keptShare(numbers[0]) {}
	void SaveState(WordWriter&) const override;
	void LoadState(WordReader&) override;

private:
	void Start(PlayerMonsterInstance& user) override;
	void End() override;
	void OnGemsCleared(GemsCleared&);
	void OnTeamAttackComputed();

	float keptShare;
	PlayerMonsterInstance* gatherer = nullptr;
	bool cleared = false; // its element, this turn
};
