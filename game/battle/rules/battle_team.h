#pragma once

#include <array>
#include <memory>
#include <vector>

class Battle;
class PartySkill;

// The totals of the team, which shares one pool of hit points.
class BattleTeam {
public:
	explicit BattleTeam(Battle& battle) : battle(battle) {}

	// From the members' hit points and factors. The team is at its maximum then.
	void RecomputeMaxHp();
	// The same after a change in battle, which never heals.
	void RefreshHp();
	// What healing gems of power 1 give.
	float RecoveryTotal() const;
	// The first of this id; none: null.
	std::shared_ptr<PartySkill> FindPartySkill(int id) const;

	float maxHp = 0, hp = 0;
	float dodgeChance = 0; // 0 to 1
	std::array<bool, 6> hasAttribute{};
	std::vector<std::shared_ptr<PartySkill>> partySkills; // by record; none for an unknown one

private:
	Battle& battle;
};
