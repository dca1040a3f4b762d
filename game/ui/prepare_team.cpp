/*
 * Converts the player's cards and the helper's into the plain records that the battle rules work
 * with. PrepareTeam fills the members in slot order, then the helper, the team skills and the
 * combine skills. HitPointsInBattle builds on it: it starts a throwaway battle and reads the hit
 * points from there, so that the rules for skills exist only once.
 */
#include "game/ui/prepare_team.h"

#include "game/battle/rules/battle.h"
#include "game/battle/rules/skill.h"
#include "game/net/cards.h"
#include "game/net/game_server.h"

#include <algorithm>

namespace {

constexpr int teamColumns = 5;
constexpr int starRarity = 5; // from here on a skill is worth a scene of its own

SkillRecord ToRecord(const NormalSkill& skill) {
	return {skill.id, skill.level, skill.baseCooldown, skill.minCooldown};
}

MemberCard ToMember(const Card& card) {
	return {.monsterId = card.id,
		.level = card.Level(),
		.element = card.element,
		.type = card.racialType,
		.hp = float(card.Stat1()),
		.attack = float(card.Stat2()),
		.recovery = float(card.Stat3()),
		.activeSkill = ToRecord(card.ActiveSkill()),
		.leaderSkillId = card.leaderSkillId,
		.specialModel = card.rarity >= starRarity};
}

// The relief is made by ToMember, not by this function, so a relief never brings one of its own.
// It takes over the level, skill level and boosts of the card it follows.
MemberCard ToMemberWithRelief(const Card& card) {
	MemberCard member = ToMember(card);
	if (const int relief = ActiveSkill::GetRelief(card.activeSkillId))
		member.relief = std::make_shared<const MemberCard>(
			ToMember(Card(relief, card.Level(), card.ActiveSkill().level, card.boosts)));
	return member;
}

// Some monsters carry several skills, where the team leaves them the room.
bool IsSkillSet(const master::CombineSkill& skill) { return skill.kind == "Carried"; }

// A card already has one column, so it needs slots - 1 more: with 3 slots it takes 2 free ones.
// The first set that lists the card wins; if there is none, the room stays for later members.
void GiveRoom(MemberCard& member, const Card& card, int& freeColumns) {
	if (card.slots <= 1 || card.slots - 1 > freeColumns) return;
	for (const auto& [id, set] : GameServer::Catalogue().combineSkills) {
		if (!IsSkillSet(set) || !std::ranges::count(set.monsters, card.id)) continue;
		for (const int skill : set.skills)
			member.skillSet.push_back(ToRecord(NormalSkill(skill, card.ActiveSkill().level)));
		member.columns = card.slots;
		freeColumns -= card.slots - 1;
		return;
	}
}

} // namespace

BattleSetup PrepareTeam(const TeamCards& team, const RemotePlayerPtr& helper) {
	BattleSetup setup;
	int freeColumns = teamColumns - int(team.Cards().size());
	for (const CardPtr& card : team.slots) {
		// An empty slot keeps its entry, so that positions match those in team.slots. Earlier
		// slots get the free columns first.
		auto& member = setup.team.emplace_back();
		if (!card) continue;
		member = ToMemberWithRelief(*card);
		GiveRoom(*member, *card, freeColumns);
	}

	if (const CardPtr card = helper ? helper->FeaturedCard() : nullptr) {
		setup.helper = ToMemberWithRelief(*card);
		setup.helperLeads = !helper->IsStranger();
	}
	for (const TeamSkill& skill : GameServer::FindTeamSkills(team.Cards(), helper))
		setup.partySkills.emplace_back(skill.id, skill.count, skill.memberIds);
	for (const auto& [id, skill] : GameServer::Catalogue().combineSkills) {
		// Sets are dealt out by GiveRoom and must not count as combinations, too.
		if (IsSkillSet(skill)) continue;
		for (const int made : skill.skills) {
			setup.combineSkills.emplace_back(made, skill.leastCardLevel, skill.monsters);
		}
	}
	return setup;
}

int HitPointsInBattle(const TeamCards& team, const RemotePlayerPtr& helper) {
	if (!team.Leader()) return team.TotalStat1();
	BattleSetup setup = PrepareTeam(team, helper);
	setup.waves = {{EnemyUnit()}}; // somebody must be there
	Scheduler clock;
	BattlePlayer player;
	BattleObserver observer;
	// The clock, player and observer are declared before the battle, so they outlive it.
	Battle battle(clock, std::move(setup), player, observer);
	battle.Start();
	return int(battle.team.maxHp);
}
