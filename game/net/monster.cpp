/*
 * Turns ids and server records into skills, monsters and drops with the numbers of the catalogue.
 * The constructors copy their table entry, and the names and descriptions are looked up by id when
 * asked for. An enemy is built from a record together with its drop and whatever follows it.
 */
#include "game/net/monster.h"

#include "game/core/game_text.h"
#include "game/net/card.h"
#include "game/net/game_server.h"

static std::string TextOf(const char* prefix, int id) { return GameText::Get(prefix + std::to_string(id)); }

NormalSkill::NormalSkill(int id, int level) : level(level) {
	const auto& table = GameServer::Catalogue().skills;
	// Assigns the table's part alone; the level set above stays.
	if (const auto found = table.find(id); found != table.end()) master::Skill::operator=(found->second);
}

std::string NormalSkill::Name() const { return TextOf("skill_name_", id); }

std::string NormalSkill::Description() const { return TextOf("skill_text_", id); }

std::string NormalSkill::GetDescription(int charge) const {
	if (charge < 0) return Description();
	return Description() + "\n" + GameText::FormatCount(charge, "skill_gems_now");
}

std::string NormalSkill::LevelText() const {
	return level >= maxLevel ? GameText::Get("max_level") : std::to_string(level);
}

// Level 1 has the base cooldown and each further level takes off a turn, down to the minimum: with
// base 10 and minimum 5, level 4 gives 7 and level 8 gives 5. The 1.0 makes it a sum of doubles,
// which can't overflow as int would.
int NormalSkill::Cooldown() const { return std::max(ClampToInt(baseCooldown + 1.0 - level), minCooldown); }

std::string LeaderSkillRef::Name() const { return TextOf("leader_name_", id); }
std::string LeaderSkillRef::Description() const { return TextOf("leader_text_", id); }

std::string TeamSkill::Name() const { return TextOf("team_name_", id); }
std::string TeamSkill::Description() const { return TextOf("team_text_", id); }

bool TeamSkill::Apply(const std::vector<CardPtr>& cards) {
	std::vector<const master::Monster*> team;
	for (const CardPtr& card : cards) team.push_back(card.get());
	const auto members = FindMembers(team);
	// A team that fails clears the members of an earlier call, too.
	memberIds = members.value_or(std::vector<int>());
	count = static_cast<int>(memberIds.size());
	return members.has_value();
}

static const master::Monster& Kind(int id) {
	const auto& table = GameServer::Catalogue().monsters;
	auto found = table.find(id);
	// Monster 1 stands in for an unknown id; without it, too, an empty monster does.
	if (found == table.end()) found = table.find(1);
	static const master::Monster none;
	return found == table.end() ? none : found->second;
}

Monster::Monster(int id) : master::Monster(Kind(id)) {}

std::string Monster::Name() const { return TextOf("monster_name_", id); }

std::string Monster::RacialTypeText() const {
	return racialType >= 1 && racialType <= 9 ? TextOf("race_", racialType) : "";
}

DropEntry::DropEntry(const GameJSON::DropRecord& record) : kind(record.kind) {
	using enum GameJSON::DropKind;
	switch (kind) {
	case None: break;
	case Item:
	case Token: count = record.count; break;
	case Card:
		// A record without its card still gives a default one, so a drop of this kind has a card
		// to show.
		card = std::make_shared<::Card>(record.card.value_or(GameJSON::CardRecord()));
		count = 1;
		break;
	case Amount:
		amount = record.amount;
		count = 1;
		break;
	}
}

LevelScaledUnit::LevelScaledUnit(const GameJSON::UnitRecord& record)
	: Monster(record.monster), level(record.level), attribute(record.attribute), pays(record.pays) {
	// Negative numbers in it leave the table's value in force, as the getters show.
	if (record.over) over = *record.over;
	// Builds the whole chain of successors, each from the record inside the one before.
	if (record.next) next = std::make_shared<LevelScaledUnit>(*record.next);
	if (record.drop) drop.emplace(*record.drop);
}
