#pragma once

#include "game/battle/rules/skill.h"

// An active skill whose effect lasts until another of its group replaces it or the team falls.
class ActiveSkillLasting : public ActiveSkill {
public:
	void Activate(PlayerMonsterInstance& user) final;

	static void EndAll(Battle&);
	static void EndThoseOf(const PlayerMonsterInstance&, Battle&);
	static void SaveActive(const Battle&, WordWriter&);
	static void LoadActive(Battle&, WordReader&);

	const int group;

protected:
	ActiveSkillLasting(Battle& battle, int group) : ActiveSkill(battle), group(group) {}
	virtual void Start(PlayerMonsterInstance& user) = 0;
	virtual void End() = 0;

	int start = 0; // the action in which it began

private:
	void Engage(PlayerMonsterInstance& user, int action);
};
