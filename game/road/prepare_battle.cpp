#include "game/road/prepare_battle.h"

#include "game/battle/rules/skill.h"
#include "game/net/game_server.h"
#include "game/net/keyed_store.h"

#include <algorithm>
#include <random>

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

MemberCard ToMemberWithRelief(const Card& card) {
	MemberCard member = ToMember(card);
	if (const int relief = ActiveSkill::GetRelief(card.activeSkillId))
		member.relief = std::make_shared<const MemberCard>(
			ToMember(Card(relief, card.Level(), card.ActiveSkill().level, card.boosts)));
	return member;
}

// Some monsters carry several skills, where the team leaves them the room.
bool IsSkillSet(const master::CombineSkill& skill) { return skill.kind == "Carried"; }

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

Drop ToDrop(const DropEntry& drop) {
	const bool isCard = drop.kind == GameJSON::DropKind::Card && drop.card;
	return {int(drop.kind), isCard ? drop.card->id : drop.amount, std::max(drop.amount, drop.count)};
}

EnemyUnit ToEnemy(const LevelScaledUnit& unit) {
	EnemyUnit enemy{.monsterId = unit.id,
		.level = unit.level,
		.element = unit.element,
		.maxHp = float(unit.HitPoints()),
		.attack = float(unit.Attack()),
		.defence = float(unit.Defence()),
		.attackInterval = std::max(unit.AttackInterval(), 1),
		.actsAtOnce = unit.over.atOnce,
		.attributeId = unit.attribute,
		.coins = unit.Coins(),
		.width = unit.pictureWidth,
		.height = unit.pictureHeight};
	if (unit.drop) enemy.drop = ToDrop(*unit.drop);
	if (unit.next) enemy.secondForm = std::make_shared<const EnemyUnit>(ToEnemy(*unit.next));
	return enemy;
}

} // namespace

BattleSetup PrepareBattle(const PlayerState& player) {
	BattleSetup setup;
	const TeamCards& team = player.ActiveTeam();
	int freeColumns = teamColumns - int(team.Cards().size());
	for (const CardPtr& card : team.slots) {
		auto& member = setup.team.emplace_back();
		if (!card) continue;
		member = ToMemberWithRelief(*card);
		GiveRoom(*member, *card, freeColumns);
	}

	if (const CardPtr card = player.support ? player.support->FeaturedCard() : nullptr) {
		setup.helper = ToMemberWithRelief(*card);
		setup.helperLeads = !player.support->IsStranger();
	}
	for (const TeamSkill& skill : player.FindPartySkills())
		setup.partySkills.emplace_back(skill.id, skill.count, skill.memberIds);
	for (const auto& [id, skill] : GameServer::Catalogue().combineSkills) {
		if (IsSkillSet(skill)) continue;
		for (const int made : skill.skills) {
			setup.combineSkills.emplace_back(made, skill.leastCardLevel, skill.monsters);
		}
	}

	for (const Wave& wave : player.waves) {
		auto& units = setup.waves.emplace_back();
		for (const LevelScaledUnit& unit : wave.units) units.push_back(ToEnemy(unit));
	}
	if (const FloorPtr floor = player.floor) {
		setup.wavesBefore = KeyedStore::ReadInt(KeyedStore::wavesBefore);
		setup.turnLimit = floor->turnLimit;
		setup.continueForbidden = floor->endRule != 0;
	}
	setup.seed = BattleLuck().Range(1, 1'000'000);
	setup.battleRecord = player.battleRecord;
	setup.progressText = player.progressText;
	return setup;
}

Random& BattleLuck() {
	static Random luck(std::random_device{}());
	return luck;
}
