/*
 * Finds a member's columns by adding up the widths of the slots before it, and takes the middle
 * from that area.
 */
#include "game/battle/views/member_place.h"

#include "game/battle/rules/battle.h"
#include "game/battle/views/battle_layout.h"

constexpr int helperSlot = 5;

Rect MemberArea(const Battle& battle, const PlayerMonsterInstance& member) {
	if (member.slotIndex == helperSlot) return BattleLayout::MemberColumns(helperSlot);
	const auto& team = battle.setup.team;
	int first = 0;
	// An empty slot takes no room: after widths 1, none and 2, slot 3 starts at column 3.
	for (int slot = 0; slot < member.slotIndex; ++slot) first += team[slot] ? team[slot]->columns : 0;
	return BattleLayout::MemberColumns(first, team[member.slotIndex]->columns);
}

Vec2 MemberPlace(const Battle& battle, const PlayerMonsterInstance& member) {
	const Rect area = MemberArea(battle, member);
	return {area.x + area.width / 2, area.y + area.height / 2};
}
