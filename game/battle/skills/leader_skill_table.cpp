/*
 * Maps the ids of leader skills to factories with their numbers, and builds or describes skills
 * from that table. Create checks the id and lets the table call the factory of its row, which
 * passes the numbers on to a constructor. Composite is such a factory too, but its numbers are ids
 * again, so it goes back to the table for each part. DescribeLeaderSkills walks the same rows
 * without building a skill, so a changed row changes both the skill and its text.
 */
#include "game/battle/skills/leader_attacks.h"
#include "game/battle/skills/leader_guards.h"

namespace {

using Skill = std::shared_ptr<PassiveSkill2>;
using Boosts = PassiveSkill2GroupStats::Boosts;
// Decides how many leading numbers of a row Raise takes as members: one for OfElement and OfType,
// two for OfTwoTypes, none for All.
enum class Members { OfElement, OfType, OfTwoTypes, All };

// The first numbers name the members, the others are the boosts in this order. One more is the stack group.
template <Members members, float Boosts::*... boosts> Skill Raise(Battle& battle, const Numbers& numbers) {
	// Counts the numbers used so far. Row 224, {5, 2, 500, 1}, is read as type 5, attack 2,
	// addedHp 500; next is then 3, and the fourth number becomes the stack group. A row must hold
	// at least the members and the boosts its factory names.
	std::size_t next = 0;
	// Stays empty for Members::All, which IsInGroup takes as everyone.
	PassiveSkill2GroupStats::Group group;
	if (members == Members::OfElement) group.elements.push_back(int(numbers[next++]));
	if (members == Members::OfType || members == Members::OfTwoTypes)
		group.types.push_back(int(numbers[next++]));
	// Either type is enough to belong: row 42, {2, 3, 2.5}, raises the attack of members of type 2
	// and of type 3.
	if (members == Members::OfTwoTypes) group.types.push_back(int(numbers[next++]));
	// Boosts that the template doesn't name keep their neutral defaults, 1 for factors and 0 for
	// added amounts. The fold over the comma runs from left to right, so the numbers are used up
	// in the order of the template arguments.
	Boosts raised;
	((raised.*boosts = numbers[next++]), ...);
	auto skill = std::make_shared<PassiveSkill2GroupStats>(battle, std::move(group), raised);
	// Optional, as it matters only to skills with addedHp: these claim the group when they begin,
	// and a second skill with the same group adds no hit points.
	if (next < numbers.size()) skill->stackGroup = int(numbers[next]);
	return skill;
}

// Fits any kind that can be constructed from the battle and the numbers of a row. The constructor
// alone fixes what each number means, so a row has to keep its order.
template <class Kind> Skill Make(Battle& battle, const Numbers& numbers) {
	return std::make_shared<Kind>(battle, numbers);
}

// Declared ahead because the table names it, while its body needs the table.
Skill Composite(Battle&, const Numbers& parts);

// Composite asks the table directly and so reaches these ids, while Create, Exists and
// DescribeLeaderSkills stop at idCount. A new skill that players can have as a whole therefore
// needs an id below this one.
constexpr int firstPart = 1000; // from here on ids are only parts of others

// clang-format off
const RuleTable<PassiveSkill2> table({
	{Raise<Members::OfElement, &Boosts::attack>, "element_attack", {
		{1, {1, 1.5}}, {2, {1, 2}}, {3, {2, 1.5}}, {4, {2, 2}}, {5, {3, 1.5}}, {6, {3, 2}}, {7, {4, 1.5}},
		{8, {4, 2}}, {9, {5, 1.5}}, {10, {5, 2}}, {100, {1, 2.5}}, {106, {2, 2.5}}, {112, {3, 2.5}},
		{118, {4, 2.5}}, {124, {5, 2.5}}}},
	{Make<PassiveSkill2ElementGuard>, "element_guard", {
		{11, {1, 0.7}}, {12, {1, 0.5}}, {13, {2, 0.7}}, {14, {2, 0.5}}, {15, {3, 0.7}}, {16, {3, 0.5}},
		{17, {4, 0.7}}, {18, {4, 0.5}}, {19, {5, 0.7}}, {20, {5, 0.5}}, {1030, {0, 0.7}},
		{1031, {0, 0.85}}}},
	{Make<PassiveSkill2ElementAdvantage>, "element_advantage", {
		{21, {1, 2.5}}, {22, {1, 3}}, {23, {2, 2.5}}, {24, {2, 3}}, {25, {3, 2.5}}, {26, {3, 3}},
		{27, {4, 2.5}}, {28, {4, 3}}, {29, {5, 2.5}}, {30, {5, 3}}}},
	{Raise<Members::OfType, &Boosts::attack>, "type_attack", {
		{31, {1, 1.5}}, {33, {2, 1.5}}, {34, {2, 2}}, {37, {3, 1.5}}, {38, {6, 1.5}}, {39, {4, 1.5}},
		{40, {4, 2}}, {73, {2, 2.5}}, {77, {4, 2.5}}, {92, {3, 2}}, {130, {1, 2}}, {131, {1, 2.5}},
		{139, {3, 2.5}}, {148, {5, 1.5}}, {149, {5, 2}}, {150, {5, 2.5}}, {162, {8, 1.5}}, {163, {8, 2}},
		{164, {8, 2.5}}}},
	{Raise<Members::OfType, &Boosts::hp>, "type_hp", {
		{32, {1, 2.5}}, {35, {2, 2}}, {74, {2, 2.5}}, {89, {3, 1.5}}, {91, {3, 2}}, {132, {1, 1.5}},
		{133, {1, 2}}, {138, {3, 2.5}}, {141, {2, 1.5}}, {145, {4, 1.5}}, {146, {4, 2}}, {147, {4, 2.5}},
		{154, {5, 1.5}}, {155, {5, 2}}, {156, {5, 2.5}}, {168, {8, 1.5}}, {169, {8, 2}}, {170, {8, 2.5}}}},
	{Raise<Members::OfType, &Boosts::recovery>, "type_recovery", {
		{36, {2, 2}}, {75, {2, 2.5}}, {88, {3, 1.5}}, {90, {3, 2}}, {134, {1, 1.5}}, {135, {1, 2}},
		{136, {1, 2.5}}, {137, {3, 2.5}}, {140, {2, 1.5}}, {142, {4, 1.5}}, {143, {4, 2}}, {144, {4, 2.5}},
		{151, {5, 1.5}}, {152, {5, 2}}, {153, {5, 2.5}}, {165, {8, 1.5}}, {166, {8, 2}}, {167, {8, 2.5}}}},
	{Raise<Members::OfTwoTypes, &Boosts::attack>, "two_types_attack", {
		{41, {4, 5, 2}}, {42, {2, 3, 2.5}}, {157, {4, 5, 1.5}}, {158, {4, 5, 2.5}}}},
	{Make<PassiveSkill2HealthGuard>, "health_guard", {{43}, {82}}},
	{Raise<Members::All, &Boosts::attack, &Boosts::recovery>, "all_attack_recovery", {
		{44, {1.5, 1.5}}, {161, {2, 2}}, {382, {2.5, 2.5}}}},
	{Make<PassiveSkill2GatedBoost>, "gated_boost", {{45}}},
	{Make<PassiveSkill2LowHealthBoost>, "low_health", {{46, {0.3, 2.5}}, {196, {0.2, 3}}}},
	{Make<PassiveSkill2ElementGems>, "gems_return", {
		{47, {4, 1, 1}}, {48, {4, 2, 1}}, {49, {4, 3, 1}}, {50, {4, 4, 1}}, {51, {4, 5, 1}},
		{83, {3, 1, 1}}, {84, {3, 2, 1}}, {85, {3, 3, 1}}, {86, {3, 4, 1}}, {87, {3, 5, 1}},
		{202, {3, 1, 0}}, {203, {3, 2, 0}}, {204, {3, 3, 0}}, {205, {3, 4, 0}}, {206, {3, 5, 0}},
		{207, {4, 1, 0}}, {208, {4, 2, 0}}, {209, {4, 3, 0}}, {210, {4, 4, 0}}, {211, {4, 5, 0}}}},
	{Make<PassiveSkill2TurnEndStrike>, "turn_end_strike", {{52, {1}}, {53, {3}}, {54, {5}}, {379, {5}}}},
	{Make<PassiveSkill2TurnEndHeal>, "turn_end_heal", {{55, {1}}, {56, {3}}, {220, {5}}}},
	{Make<PassiveSkill2ComboRate>, "combo_rate", {{57, {0.25}}, {58, {0.75}}, {81, {0.65}}, {201, {0.5}}}},
	{Make<PassiveSkill2Counter>, "counter", {{59, {1, 2}}}},
	{Make<PassiveSkill2HitRecovery>, "hit_recovery", {{60, {0.3}}}},
	{Make<PassiveSkill2CounterAll>, "counter_all", {{{61, 62}, {1}}}},
	{Make<PassiveSkill2LastStand>, "last_stand", {{63, {0.7}}, {64, {0.5}}}},
	{Make<PassiveSkill2ElementPair>, "element_heals", {{65, {1}}, {66, {2}}, {67, {3}}, {78, {4}}, {79, {5}}}},
	{Make<PassiveSkill2FinishingStrike>, "finishing_strike", {{68, {1, 0.4}}, {69, {3, 0.4}}, {70, {6, 0.4}}}},
	{Make<PassiveSkill2ChanceBoost>, "chance", {
		{71, {0.25, 5, 0}}, {72, {0.3, 5, 0}}, {95, {0.3, 6, 0}}, {96, {0.3, 6, 1}}}},
	{Raise<Members::OfType, &Boosts::attack, &Boosts::recovery>, "type_attack_recovery", {
		{76, {3, 2, 2}}, {159, {3, 1.5, 1.5}}, {160, {3, 2.5, 2.5}}, {199, {8, 1.5, 1.5}},
		{200, {8, 2, 1.5}}, {223, {5, 2, 1.5}}, {241, {8, 1.5, 2}}, {273, {5, 1.5, 1.5}}}},
	{Make<PassiveSkill2MirrorCounter>, "mirror_counter", {{80, {2}}}},
	{Raise<Members::OfType, &Boosts::attack, &Boosts::addedRecovery>, "type_attack_added_recovery", {
		{93, {4, 1.5, 120}}, {94, {4, 2, 150}}, {383, {4, 2.5, 180}}}},
	{Make<PassiveSkill2ShortMoveBoost>, "short_move", {{97, {0.5, 2.5, 1.5}}, {212, {0.5, 2.5, 1.75}}}},
	{Make<PassiveSkill2MissingHealthBoost>, "missing_health", {{98, {6}}, {99, {8}}}},
	{Raise<Members::OfElement, &Boosts::recovery>, "element_recovery", {
		{101, {1, 1.5}}, {102, {1, 2}}, {103, {1, 2.5}}, {107, {2, 1.5}}, {108, {2, 2}}, {109, {2, 2.5}},
		{113, {3, 1.5}}, {114, {3, 2}}, {115, {3, 2.5}}, {119, {4, 1.5}}, {120, {4, 2}}, {121, {4, 2.5}},
		{125, {5, 1.5}}, {126, {5, 2}}, {127, {5, 2.5}}}},
	{Raise<Members::OfElement, &Boosts::hp>, "element_hp", {
		{104, {1, 1.5}}, {105, {1, 2}}, {110, {2, 1.5}}, {111, {2, 2}}, {116, {3, 1.5}}, {117, {3, 2}},
		{122, {4, 1.5}}, {123, {4, 2}}, {128, {5, 1.5}}, {129, {5, 2}}}},
	{Raise<Members::OfElement, &Boosts::attack, &Boosts::recovery>, "element_attack_recovery", {
		{171, {1, 1.5, 1.5}}, {172, {2, 1.5, 1.5}}, {173, {3, 1.5, 1.5}}, {174, {4, 1.5, 1.5}},
		{175, {5, 1.5, 1.5}}, {176, {1, 2, 1.5}}, {177, {2, 2, 1.5}}, {178, {3, 2, 1.5}},
		{179, {4, 2, 1.5}}, {180, {5, 2, 1.5}}}},
	{Make<PassiveSkill2OwnElementAdvantage>, "own_advantage", {
		{{181, 185}, {2.5, 1}}, {{186, 190}, {3, 1}}, {{191, 195}, {3, 1.5}}, {381, {3, 1.5}}}},
	{Raise<Members::OfType, &Boosts::attack, &Boosts::hp>, "type_attack_hp", {{197, {8, 1.5, 1.5}}, {198, {8, 2, 1.5}}}},
	{Composite, "parts", {
		{213, {148, 1030}}, {214, {148, 1031}}, {230, {1001, 1}}, {231, {1002, 3}}, {232, {1003, 5}},
		{233, {1004, 7}}, {234, {1005, 9}}, {235, {1001, 1}}, {236, {1002, 3}}, {237, {1003, 5}},
		{238, {1004, 7}}, {239, {1005, 9}}, {242, {1020, 11}}, {243, {1020, 13}}, {244, {1020, 15}},
		{245, {1020, 17}}, {246, {1020, 19}}, {247, {1020, 11, 13}}, {248, {1020, 13, 15}},
		{249, {1020, 15, 11}}, {250, {1020, 17, 11}}, {251, {1020, 19, 15}}, {254, {1011, 1}},
		{255, {1012, 3}}, {256, {1013, 5}}, {257, {1014, 7}}, {258, {1015, 9}}, {269, {39, 1021}},
		{270, {40, 1021}}, {279, {39, 1022}}, {280, {40, 1022}}, {282, {39, 1023}}, {283, {40, 1023}},
		{290, {40, 1024}}, {291, {40, 1025}}, {293, {39, 1024}}, {294, {39, 1025}}}},
	{Make<PassiveSkill2ElementSpawn>, "element_spawn", {
		{215, {1, 1.5}}, {216, {2, 1.5}}, {217, {3, 1.5}}, {218, {4, 1.5}}, {219, {5, 1.5}}}},
	{Make<PassiveSkill2LowHealthAttack>, "low_health_attack", {{221, {2.5}}, {222, {3}}}},
	{Raise<Members::OfType, &Boosts::attack, &Boosts::addedHp>, "type_attack_added_hp", {{224, {5, 2, 500, 1}}, {240, {5, 2, 0, 2}}}},
	{Raise<Members::OfType, &Boosts::attack, &Boosts::hp, &Boosts::recovery>, "type_all_stats", {
		{225, {8, 1.5, 1.5, 1.5}}, {274, {5, 1.5, 1.5, 1.5}}, {289, {2, 2.5, 1, 1.5}},
		{292, {2, 2, 1, 1.5}}}},
	{Make<PassiveSkill2ElementConversion>, "conversion", {
		{226, {0.5, 0, 1, 5, 4}}, {227, {1, 0, 1, 5, 4}}, {228, {0.5, 0, 2, 4, 5, 2}},
		{229, {1, 0, 2, 4, 5, 2}}, {252, {1, 4, 1, 6, 1, 2, 3, 4, 5}}, {253, {1.2, 4, 1, 6, 1, 2, 3, 4, 5}},
		{1001, {0.5, 0, 1, 6, 1}}, {1002, {0.5, 0, 1, 6, 2}}, {1003, {0.5, 0, 1, 6, 3}},
		{1004, {0.5, 0, 1, 6, 4}}, {1005, {0.5, 0, 1, 6, 5}}, {1011, {0.75, 0, 1, 6, 1}},
		{1012, {0.75, 0, 1, 6, 2}}, {1013, {0.75, 0, 1, 6, 3}}, {1014, {0.75, 0, 1, 6, 4}},
		{1015, {0.75, 0, 1, 6, 5}}}},
	{Make<PassiveSkill2LargeGroupAttack>, "large_group", {
		{{259, 263}, {5, 3, 1, 1, -1, 0, -1}}, {264, {6, 3, 0, 1, 4, 0, 1.5}},
		{265, {6, 3, 0, 0, 4, 0, 1.5}}, {266, {7, 3.5, 0, 1, -1, 0, -1}}, {277, {6, 3, 0, 1, 4, 1, -1}},
		{278, {6, 3, 0, 0, 4, 1, -1}}, {281, {6, 3, 0, 1, 4, 0, 1}}}},
	{Make<PassiveSkill2ChargeAttack>, "charge", {{267, {5, 1, 2, 3, 4}}}},
	{Make<PassiveSkill2TypeLowHealthAttack>, "type_low_health", {{268, {4, 0.5, 3}}}},
	{Make<PassiveSkill2WaitingStreak>, "waiting_streak", {{271, {2, 6}}}},
	{Make<PassiveSkill2Inert>, "inert", {{272}, {{286, 288}}}},
	{Make<PassiveSkill2MoveTimeScaledAttack>, "scaled_time", {{275, {2, 1, 7}}, {276, {2, 1.5, 7}}}},
	{Make<PassiveSkill2MoveTimeAttack>, "move_time", {{284, {1, 3}}, {285, {1.5, 3}}}},
	{Make<PassiveSkill2CubicHealthAttack>, "healthy_attack", {{380, {2.5}}}},
	{Raise<Members::All, &Boosts::attack>, "all_attack", {{1020, {1.5}}}},
	{Make<PassiveSkill2TypeDrain>, "type_drain", {
		{1021, {4, 0.03, 0.5, 0, 1}}, {1022, {4, 0.03, 0.5, 1, 1}}, {1023, {4, 0.04, 0.5, 1, 0}},
		{1024, {4, 0.05, 0.5, 0, 0}}, {1025, {4, 0.08, 0.5, 0, 0}}}},
});
// clang-format on

Skill Composite(Battle& battle, const Numbers& ids) {
	// Row 213, {148, 1030}, becomes two parts: 148 raises the attack of type 5 by 1.5, and 1030 is
	// an element guard with the factor 0.7. The parts keep the order of the row, in which they are
	// later attached and detached.
	std::vector<Skill> parts;
	// Numbers are floats, but ids of this size are exact in them, so the cast loses nothing. Each
	// listed id needs a row of its own, since the composite calls its parts without asking whether
	// they are there.
	for (const float id : ids) parts.push_back(table.Make(battle, int(id)));
	// Only Create sets an id, so the whole gets one and the parts built here don't.
	return std::make_shared<PassiveSkill2Composite>(battle, std::move(parts));
}

// Has to stand below the table, because objects of one source file are initialized in the order of
// their definitions.
const int idCount = table.End(firstPart);

} // namespace

// Has alone isn't enough: it knows ids such as 1001 as well, which only serve as parts.
bool PassiveSkill2::Exists(int id) { return id < idCount && table.Has(id); }

RuleTexts DescribeLeaderSkills() {
	RuleTexts texts;
	for (int id = 0; id < idCount; ++id) {
		// Ids have gaps, beginning with 0, and a gap gets no entry in the result.
		if (!table.Has(id)) continue;
		const RuleText whole = table.Describe(id);
		// Refers into the entry just added. It stays valid for this pass because texts doesn't
		// grow again before the next one.
		auto& sentences = texts.emplace_back(id, std::vector<RuleText>()).second;
		// The name must match the one in the row of Composite. The numbers of that kind are ids,
		// so each part gives a sentence of its own: 213 yields one for type_attack and one for
		// element_guard. One level is enough, as no part in the table is itself made of parts.
		if (whole.kind != "parts")
			sentences.push_back(whole);
		else
			for (const float part : whole.numbers) sentences.push_back(table.Describe(int(part)));
	}
	return texts;
}

std::shared_ptr<PassiveSkill2> PassiveSkill2::Create(Battle& battle, int id) {
	// An id out of range leaves a mark in errorBits and gives null, so callers have to expect a
	// missing skill.
	if (id < 0 || id >= idCount) {
		battle.state.errorBits |= 0x40;
		return nullptr;
	}
	auto skill = table.Make(battle, id);
	// If the table yields nothing for an id within the range, null is returned as well, but
	// without the error bit.
	if (skill) skill->id = id;
	return skill;
}
