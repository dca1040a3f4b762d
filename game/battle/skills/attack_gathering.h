#pragma once

#include "engine/signal.h"

#include <vector>

class Battle;
class PlayerMonsterInstance;

// The members of type 4 lend their attack to one of them, who keeps up with every change of it.
class AttackGathering {
public:
	void Begin(Battle&, PlayerMonsterInstance& user, float keptShare);
	void End();

private:
	struct Lender {
		PlayerMonsterInstance* member;
		float lent;
	};
	void OnAttackChanging(Lender&, float& value);

	PlayerMonsterInstance* user = nullptr;
	float keptShare = 0;
	float gained = 0;
	std::vector<Lender> lenders;
	std::vector<Connection> connections;
};
