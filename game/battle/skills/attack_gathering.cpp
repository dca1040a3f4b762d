/*
 * Adds the attack of the other type 4 members to the user's and leaves them a share of it. Begin
 * books the loan and connects to the lenders, OnAttackChanging splits later changes, and End gives
 * back what lenders and gained record.
 */
#include "game/battle/skills/attack_gathering.h"

#include "game/battle/rules/battle.h"

void AttackGathering::Begin(Battle& battle, PlayerMonsterInstance& chosen, float share) {
	user = &chosen;
	keptShare = share;
	gained = 0;
	for (const auto& member : battle.rules.members) {
		if (member->stats.type != 4 || member.get() == user) continue;
		const float attack = member->stats.Attack();
		gained += attack;
		lenders.push_back({member.get(), attack * (1 - keptShare)});
		member->stats.SetAttack(attack * keptShare);
	}
	user->stats.SetAttack(user->stats.Attack() + gained);
	// A second loop, because each handler keeps a reference into lenders, whose elements push_back
	// could move.
	for (auto& lender : lenders)
		connections.push_back(lender.member->stats.attackChanging.Connect(
			[this, &lender](PlayerMonsterInstance&, float& value) { OnAttackChanging(lender, value); }));
}

void AttackGathering::OnAttackChanging(Lender& lender, float& value) {
	const float current = lender.member->stats.Attack();
	const float change = value - current;
	// With keptShare 0.25, a rise from 50 to 90 lends 30 more, adds all 40 to the user and leaves
	// the lender at 60.
	lender.lent += change * (1 - keptShare);
	gained += change;
	user->stats.SetAttack(user->stats.Attack() + change);
	value = current + change * keptShare;
}

void AttackGathering::End() {
	connections.clear();
	for (const auto& [member, lent] : lenders) member->stats.SetAttack(member->stats.Attack() + lent);
	lenders.clear();
	if (user) user->stats.SetAttack(user->stats.Attack() - gained);
}
