/*
 * Binds each party skill id to the class that carries it out and the numbers it works with, in one
 * constant table. Create looks an id up there, builds the skill through Make and stamps the id on
 * it, while Exists and DescribePartySkills ask the same table. The numbers in a row must stand in
 * the order in which the class reads them.
 */
#include "game/battle/skills/party_skills.h"

namespace {

// Gives the different constructors one plain function signature that the table can point to: id 13
// leads to Make<DoubleRatePartySkill> with {3, 2, 0.25}.
template <class Kind> std::shared_ptr<PartySkill> Make(Battle& battle, const Numbers& numbers) {
	return std::make_shared<Kind>(battle, numbers);
}

// clang-format off
const RuleTable<PartySkill> table({
	{Make<StatBonusCPartySkill>, "recovery", {{1, {1, 1.3, 1.4, 1.5, 1.5}}}},
	{Make<StatBonusPartySkill>, "attack", {
		{2, {1, 1.3, 1.4, 1.5, 1.5}}, {5, {5}}, {6, {10}}, {10, {2}}, {12, {15}}, {16, {2}}, {18, {1.5}},
		{22, {1.5, 1.5, 1.5, 1.5, 1.5}}, {23, {2, 2, 2, 2, 2}}, {24, {1.3, 1.3, 1.3, 1.3, 1.3}}}},
	{Make<StatBonusBPartySkill>, "hp", {{3, {1, 1.3, 1.4, 1.5, 1.5}}}},
	{Make<ChancePartySkill>, "chance_attack", {{4, {0, 0.15, 0.2, 0.25, 0.25}}}},
	{Make<ComboEventPartySkill>, "combo_event", {{7, {8, 2}}}},
	{Make<SpawnComponentPartySkill>, "leader_gems", {{8, {4}}, {19, {5}}}},
	{Make<ScaledChancePartySkill>, "dodge", {{9, {0, 0.05, 0.1, 0.15, 0.2}}, {15, {0.05}}, {17, {0.1}}}},
	{Make<GrowingRatePartySkill>, "missing_health_chance", {{11, {1, 2, 2.5, 3, 3.5}}, {14, {1, 1.5, 1.75, 2, 2}}}},
	{Make<DoubleRatePartySkill>, "double_rate", {{13, {3, 2, 0.25}}}},
	{Make<CountBonusPartySkill>, "charged", {{20, {1}}}},
	{Make<BoardPartySkill>, "shining_board", {{21}}},
	{Make<ThresholdPartySkill>, "survive", {{25, {0.7}}, {28, {0.5}}, {29, {1}}}},
	{Make<PulseStrikePartySkill>, "overheal", {{26, {1, 0}}, {27, {1, 1}}}},
	{Make<TurnCountPartySkill>, "renewal", {{30}}},
});
// clang-format on

} // namespace

bool PartySkill::Exists(int id) { return table.Has(id); }

RuleTexts DescribePartySkills() {
	RuleTexts texts;
	// Goes by id rather than by row, so the texts come out in ascending order whatever the order
	// of the table.
	for (int id = 0; id < table.End(); ++id)
		if (table.Has(id)) texts.push_back({id, {table.Describe(id)}});
	return texts;
}

// Null for an id without a row, with bit 0x20 set in errorBits, so callers must check the result.
std::shared_ptr<PartySkill> PartySkill::Create(Battle& battle, int id) {
	auto skill = table.Make(battle, id);
	if (skill)
		skill->id = id;
	else
		battle.state.errorBits |= 0x20;
	return skill;
}
