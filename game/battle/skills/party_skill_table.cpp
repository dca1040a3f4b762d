#include "game/battle/skills/party_skills.h"

namespace {

template <class Kind> std::shared_ptr<PartySkill> Make(Battle& battle, const Numbers& numbers) {
	return std::make_shared<Kind>(battle, numbers);
}

// clang-format off
const RuleTable<PartySkill> table({
	{Make<StatBonusCPartySkill>, {{1, {1, 1.3, 1.4, 1.5, 1.5}}}},
	{Make<StatBonusPartySkill>, {
		{2, {1, 1.3, 1.4, 1.5, 1.5}}, {5, {5}}, {6, {10}}, {10, {2}}, {12, {15}}, {16, {2}}, {18, {1.5}},
		{22, {1.5, 1.5, 1.5, 1.5, 1.5}}, {23, {2, 2, 2, 2, 2}}, {24, {1.3, 1.3, 1.3, 1.3, 1.3}}}},
	{Make<StatBonusBPartySkill>, {{3, {1, 1.3, 1.4, 1.5, 1.5}}}},
	{Make<ChancePartySkill>, {{4, {0, 0.15, 0.2, 0.25, 0.25}}}},
	{Make<ComboEventPartySkill>, {{7, {8, 2}}}},
	{Make<SpawnComponentPartySkill>, {{8, {3, 4}}, {19, {4, 4}}}},
	{Make<ScaledChancePartySkill>, {{9, {0, 0.05, 0.1, 0.15, 0.2}}, {15, {0.05}}, {17, {0.1}}}},
	{Make<GrowingRatePartySkill>, {{11, {1, 2, 2.5, 3, 3.5}}, {14, {1, 1.5, 1.75, 2, 2}}}},
	{Make<DoubleRatePartySkill>, {{13, {3, 2}}}},
	{Make<CountBonusPartySkill>, {{20, {1}}}},
	{Make<BoardPartySkill>, {{21}}},
	{Make<ThresholdPartySkill>, {{25, {0.7}}, {28, {0.5}}, {29, {1}}}},
	{Make<PulseStrikePartySkill>, {{26, {1, 0}}, {27, {1, 1}}}},
	{Make<TurnCountPartySkill>, {{30}}},
});
// clang-format on

} // namespace

bool PartySkill::Exists(int id) { return table.Has(id); }

std::shared_ptr<PartySkill> PartySkill::Create(Battle& battle, int id) {
	auto skill = table.Make(battle, id);
	if (skill)
		skill->id = id;
	else
		battle.state.errorBits |= 0x20;
	return skill;
}
