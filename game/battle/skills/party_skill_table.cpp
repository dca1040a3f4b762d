#include "game/battle/rules/battle.h"
#include "game/battle/skills/rule_table.h"
#include "game/battle/skills/skill.h"

namespace {

class InertPartySkill : public PartySkill {
public:
	using PartySkill::PartySkill;
	void Attach(int, const std::vector<int>&) override {}
};

template <class Kind> std::shared_ptr<PartySkill> Make(Battle& battle, const Numbers&) {
	return std::make_shared<Kind>(battle);
}

// clang-format off
const RuleTable<PartySkill> table(Make<InertPartySkill>, {
	{"StatBonusCPartySkill", {{1, {1, 1.3, 1.4, 1.5, 1}}}},
	{"StatBonusPartySkill", {
		{2, {1, 1.3, 1.4, 1.5, 1}}, {22, {1.5, 1.5, 1.5, 1.5, 1.5}}, {23, {2, 2, 2, 2, 2}},
		{24, {1.3, 1.3, 1.3, 1.3, 1.3}}}},
	{"StatBonusBPartySkill", {{3, {1, 1.3, 1.4, 1.5, 1}}}},
	{"ChancePartySkill", {{4, {0, 0.15, 0.2, 0.25, 0}}}},
	{"FlatStatBonusPartySkill", {{5, {5}}, {6, {10}}, {12, {15}}}},
	{"ComboEventPartySkill", {{7, {8, 2}}}},
	{"SpawnComponentPartySkill", {{8, {3, 4}}, {19, {4, 4}}}},
	{"ScaledChancePartySkill", {{9, {0, 0.05, 0.1, 0.15, 0.2}}}},
	{"FixedStatBonusPartySkill", {{10, {2}}, {16, {2}}, {18, {1.5}}}},
	{"GrowingRatePartySkill", {{11, {1, 2, 2.5, 3, 3.5}}, {14, {1, 1.5, 1.75, 2, 2}}}},
	{"DoubleRatePartySkill", {{13, {3, 2, 1}}}},
	{"RuleBonusPartySkill", {{15, {0.05}}, {17, {0.1}}}},
	{"CountBonusPartySkill", {{20, {1}}}},
	{"BoardPartySkill", {{21}}},
	{"ThresholdPartySkill", {{25, {0.7}}, {28, {0.5}}, {29, {1}}}},
	{"PulseStrikePartySkill", {{26, {1, 0}}, {27, {1, 1}}}},
	{"TurnCountPartySkill", {{30}}},
});
// clang-format on

} // namespace

std::shared_ptr<PartySkill> PartySkill::Create(Battle& battle, int id) {
	auto skill = table.Make(battle, id);
	if (skill)
		skill->id = id;
	else
		battle.state.errorBits |= 0x20;
	return skill;
}
