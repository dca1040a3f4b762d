/*
 * Maps the ids of active skills to a maker function, a kind name and the numbers that tune the
 * skill. Create runs the maker of a row, which builds a skill class from the battle and those
 * numbers; Field and OnEnemies also give their skill a second maker, for the lasting effect.
 * GetRelief and DescribeActiveSkills read just the kind name and the numbers, so they need no
 * battle. Saved statuses hold the skill's id, and Status::Restore goes through Create, so an id
 * must keep its meaning for old saves to load as they were.
 */
#include "game/battle/skills/attack_skills.h"
#include "game/battle/skills/board_skills.h"
#include "game/battle/skills/effect_skills.h"
#include "game/battle/skills/enemy_effects.h"
#include "game/battle/skills/gem_skills.h"
#include "game/battle/skills/heal_skills.h"
#include "game/battle/skills/lasting_skills.h"
#include "game/battle/skills/team_effects.h"

namespace {

// Can't be used, now or ever.
class LockedSkill : public ActiveSkill {
public:
	// The numbers go unused; the parameter is there because Make passes them to whatever class it
	// builds. Id 0 has this skill, so Create falls back on it for an id outside the table.
	LockedSkill(Battle& battle, const Numbers&) : ActiveSkill(battle) {}
	bool CanUse() const override { return false; }
	// CanUse alone can't tell a skill that is blocked for the moment from one that is blocked for
	// good, so both are overridden.
	bool IsLocked() const override { return true; }
	// Empty, but needed: Activate is pure in ActiveSkill, and without an override the class
	// couldn't be built.
	void Activate(PlayerMonsterInstance&) override {}
};

// Only shows something.
class PrefabSkill : public ActiveSkill {
public:
	PrefabSkill(Battle& battle, const Numbers&) : ActiveSkill(battle) {}
	// CanUse and MakeStatus keep their defaults, so the skill itself never refuses and leaves no
	// status behind.
	void Activate(PlayerMonsterInstance& user) override {
		battle.observer.ShowEffect({.name = "show", .element = user.stats.element, .member = &user});
		// The effect takes time while Activate returns, so the coroutine is given a hold on the
		// battle and lets input go again after 1.8.
		battle.time.StartCoroutine(battle.stage.UnlockInputAfter(battle.TakeHold(), 1.8f));
	}
};

// Gives a class the plain function form that a table row stores. Kind needs a constructor from the
// battle and the numbers; a class that wants more, such as StrikeSkill, has a maker of its own
// below.
template <class Kind> std::shared_ptr<ActiveSkill> Make(Battle& battle, const Numbers& numbers) {
	return std::make_shared<Kind>(battle, numbers);
}

using Targets = StrikeSkill::Targets;
using Force = StrikeSkill::Force;
// Targets and force are template arguments, not parameters, so that each pair becomes a function
// with the same signature as Make. Rows with Force::OfUser carry two numbers and those with
// Force::Fixed three, so a row's numbers must fit the force chosen for it.
template <Targets targets, Force force>
std::shared_ptr<ActiveSkill> MakeStrike(Battle& battle, const Numbers& numbers) {
	return std::make_shared<StrikeSkill>(battle, numbers, targets, force);
}

// The kind is fixed in the same way, since the numbers don't tell it: ids 80, 100 and 104 all
// carry a single 3 and differ just in the kind of burst.
template <GemBurstSkill::Kind kind>
std::shared_ptr<ActiveSkill> MakeBurst(Battle& battle, const Numbers& numbers) {
	return std::make_shared<GemBurstSkill>(battle, numbers, kind);
}

// Leaves this effect on the battle, or on every enemy.
template <class Effect, class Skill = FieldStatusSkill>
std::shared_ptr<ActiveSkill> Field(Battle& battle, const Numbers& numbers) {
	// The skill gets a maker for the effect, not a finished effect. Id 31 thus becomes a
	// FieldStatusSkill that can make a DamageCutStatus from 3 and 0.5. The second template
	// argument swaps the skill class around the effect, as ids 235 to 244 do with BoostFieldSkill
	// and 247 with StrikeFieldSkill.
	return std::make_shared<Skill>(
		battle, numbers, [](Battle& battle, const Numbers& numbers) -> std::shared_ptr<CountdownStatus> {
			// The lambda captures nothing and works on the battle and numbers it is called with,
			// so it holds no reference to those of Field. Its return type is written out because
			// it would otherwise return a pointer to Effect itself.
			return std::make_shared<Effect>(battle, numbers);
		});
}
// Like Field, but the effect must derive from EnemyStatus, which attaches to a single enemy, and
// the skill class is the same for all rows. An effect of the wrong base doesn't compile here.
template <class Effect> std::shared_ptr<ActiveSkill> OnEnemies(Battle& battle, const Numbers& numbers) {
	return std::make_shared<EnemyStatusSkill>(
		battle, numbers, [](Battle& battle, const Numbers& numbers) -> std::shared_ptr<EnemyStatus> {
			return std::make_shared<Effect>(battle, numbers);
		});
}

// clang-format off
const RuleTable<ActiveSkill> table({
	{Make<LockedSkill>, "locked", {{0}, {86}, {273}, {{304, 308}}}},
	{MakeStrike<Targets::All, Force::OfUser>, "strike_all", {
		{1, {3, 1}}, {2, {5, 1}}, {3, {10, 1}}, {4, {15, 1}}, {5, {3, 1}}, {6, {5, 1}}, {7, {10, 1}},
		{8, {15, 1}}, {9, {3, 1}}, {10, {5, 1}}, {11, {10, 1}}, {12, {15, 1}}, {13, {3, 1}}, {14, {5, 1}},
		{15, {10, 1}}, {16, {15, 1}}, {17, {3, 1}}, {18, {5, 1}}, {19, {10, 1}}, {20, {15, 1}},
		{38, {5, 0}}}},
	{MakeStrike<Targets::One, Force::OfUser>, "strike_one", {
		{21, {5, 1}}, {22, {10, 1}}, {23, {5, 1}}, {24, {10, 1}}, {25, {5, 1}}, {26, {10, 1}}, {27, {5, 1}},
		{28, {10, 1}}, {29, {5, 1}}, {30, {10, 1}}, {37, {15, 0}}, {103, {15, 0}}, {{131, 135}, {15, 1}}}},
	{Field<DamageCutStatus>, "damage_cut", {{31, {3, 0.5}}, {32, {5, 0.5}}, {120, {1, 0.5}}, {208, {2, 0.5}}}},
	{OnEnemies<DefenceBreakStatus>, "defence_break", {{33, {3, 0.75}}, {85, {1, 1}}}},
	{Make<TeamHealSkill>, "heal", {{34, {5}}, {35, {10}}, {36, {9999}}, {136, {15}}}},
	{Make<TimedBoardSkill>, "timed_move", {{39, {6}}, {40, {8}}, {41, {10}}, {42, {20}}, {214, {12}}}},
	{Make<PulseStrikeSkill>, "pulse", {{43, {0.2}}}},
	{OnEnemies<EnemyElementStatus>, "stone", {{44, {3, 1}}, {45, {3, 3}}}},
	{OnEnemies<EnemyFloorStatus>, "poison", {{46, {9999999, 1}}, {186, {9999999, 2}}}},
	{OnEnemies<EnemyMarkStatus>, "leech", {{47, {9999999}}}},
	{Field<RegenerationStatus>, "regeneration", {{48, {5, 3}}}},
	{Make<BoardCallSkill>, "redeal", {{49}}},
	{Make<ElementShiftSkill>, "gem_shift", {
		{50, {2, 1, 0}}, {51, {3, 2, 0}}, {52, {1, 3, 0}}, {53, {5, 4, 0}}, {54, {4, 5, 0}},
		{55, {6, 1, 0}}, {56, {6, 2, 0}}, {57, {6, 3, 0}}, {58, {6, 4, 0}}, {59, {6, 5, 0}},
		{60, {2, 6, 0}}, {61, {3, 6, 0}}, {62, {1, 6, 0}}, {63, {4, 6, 0}}, {64, {5, 6, 0}},
		{126, {2, 6, 1}}, {127, {3, 6, 1}}, {128, {1, 6, 1}}, {129, {5, 6, 1}}, {130, {4, 6, 1}},
		{197, {6, 1, 1}}, {198, {6, 2, 1}}, {199, {6, 3, 1}}, {200, {6, 4, 1}}, {201, {6, 5, 1}}}},
	{Make<TwinElementShiftSkill>, "gem_shift_two", {
		{65, {2, 6, 1}}, {66, {3, 6, 2}}, {67, {1, 6, 3}}, {68, {5, 6, 4}}, {69, {4, 6, 5}},
		{177, {2, 1, 1}}, {178, {1, 3, 2}}, {179, {2, 3, 3}}}},
	{OnEnemies<ElementStreakStatus>, "streak", {{70, {1}}, {71, {2}}, {72, {3}}, {73, {4}}, {74, {5}}}},
	{Make<ElementEmpowerSkill>, "shine", {{75, {1}}, {76, {2}}, {77, {3}}, {78, {4}}, {79, {5}}, {180, {6}}}},
	{MakeBurst<GemBurstSkill::Kind::Element>, "burst", {{80, {3}}, {81, {1}}, {82, {2}}, {83, {5}}, {84, {4}}}},
	{Make<BoardFlagSkill>, "free_move", {{87}}},
	{Make<AnimatedSkill>, "barrage", {
		{88, {5}}, {89, {15}}, {90, {5}}, {91, {15}}, {92, {5}}, {93, {15}}, {94, {5}}, {95, {15}}, {96, {5}},
		{97, {15}}}},
	{MakeBurst<GemBurstSkill::Kind::AllOthers>, "burst_others", {{98, {1}}, {99, {2}}, {100, {3}}, {101, {4}}, {102, {5}}}},
	{MakeBurst<GemBurstSkill::Kind::ElementForGood>, "burst_for_good", {
		{104, {3}}, {105, {1}}, {106, {2}}, {107, {5}}, {108, {4}}}},
	{OnEnemies<ScatterStatus>, "confuse", {{109, {3}}}},
	{Field<DamageSpreadStatus>, "spread", {{110, {3, 0.3}}, {158, {3, 0.5}}}},
	{OnEnemies<StoredDamageStatus>, "remember", {{111, {3, 0.3}}, {155, {3, 0.7}}}},
	{OnEnemies<AuraStatus>, "burn", {{112, {3, 10}}, {156, {3, 30}}}},
	{Field<EffectFieldStatus>, "thorns", {{113, {3, 0.2}}, {157, {3, 0.5}}}},
	{MakeStrike<Targets::One, Force::Fixed>, "strike_one_fixed", {{{114, 118}, {15000, 0, 0}}, {309, {500, 0, 1}}}},
	{Make<ThresholdSkill>, "sacrifice", {
		{119, {0.5, 1.5, 0, 0, 0}}, {188, {0.5, 125, 1, 1, 1}}, {189, {0.5, 150, 1, 1, 1}},
		{{190, 191}, {0.5, 0.3, 2, 0, 1}}, {211, {0.5, 200, 1, 0, 1}}, {429, {-1, 0.3, 2, 0, 1}}}},
	{OnEnemies<ElementChangeStatus>, "element_change", {
		{121, {1, 1}}, {122, {2, 1}}, {123, {3, 1}}, {124, {4, 1}}, {125, {5, 1}}}},
	{Make<ActiveSkillLastingConvert>, "recovery_to_attack", {{137, {1.5}}, {160, {2}}, {161, {2.5}}}},
	{Make<ActiveSkillLastingFrenzy>, "frenzy", {{138, {1.5, 1.5}}, {139, {2, 1.5}}}},
	{Make<ActiveSkillLastingComboGate>, "combo_gate", {{140, {0.35, 4}}, {141, {0.25, 4}}}},
	{Field<BonusTableStatus>, "conversion", {
		{142, {1, 1, 1, 2, 3, 4, 5}}, {143, {1, 1, 2, 1, 3, 4, 5}}, {144, {1, 1, 3, 1, 2, 4, 5}},
		{145, {1, 1, 4, 1, 2, 3, 5}}, {146, {1, 1, 5, 1, 2, 3, 4}}, {147, {1, 0.5, 1, 2, 3, 4, 5}},
		{148, {1, 0.5, 2, 1, 3, 4, 5}}, {149, {1, 0.5, 3, 1, 2, 4, 5}}, {150, {1, 0.5, 4, 1, 2, 3, 5}},
		{151, {1, 0.5, 5, 1, 2, 3, 4}}, {291, {1, 1, 1, 2, 3, 4, 5, 6}}, {292, {1, 1, 2, 1, 3, 4, 5, 6}},
		{293, {1, 1, 3, 1, 2, 4, 5, 6}}, {294, {1, 1, 4, 1, 2, 3, 5, 6}}, {295, {1, 1, 5, 1, 2, 3, 4, 6}},
		{322, {1, 0.5, 6, 1, 2, 3, 4, 5}}, {323, {2, 0.5, 6, 1, 2, 3, 4, 5}},
		{324, {3, 0.5, 6, 1, 2, 3, 4, 5}}, {325, {1, 1, 6, 1, 2, 3, 4, 5}}, {326, {2, 1, 6, 1, 2, 3, 4, 5}},
		{327, {3, 1, 6, 1, 2, 3, 4, 5}}}},
	{Field<TeamBoostFieldStatus>, "boost_self", {
		{152, {1, 12}}, {153, {1, 15}}, {154, {1, 20}}, {183, {10, 1.5}}, {212, {8, 2}}, {213, {8, 2}}}},
	{Field<GambleFieldStatus>, "gamble", {{159}}},
	{OnEnemies<CountdownFreezeStatus>, "sleep", {{162, {5}}}},
	{OnEnemies<DelayStatus>, "delay", {{163}}},
	{Field<BattleFlagFieldStatus>, "hit_all", {{164, {3}}}},
	{Field<TeamScaleFieldStatus>, "boost_team", {{165, {2.5, 1}}, {166, {2.5, 3}}}},
	{OnEnemies<ElementWeaknessStatus>, "weakness", {
		{167, {1.5, 1, 2}}, {168, {1.5, 2, 2}}, {169, {1.5, 3, 2}}, {170, {1.5, 4, 2}}, {171, {1.5, 5, 2}},
		{172, {2, 1, 2}}, {173, {2, 2, 2}}, {174, {2, 3, 2}}, {175, {2, 4, 2}}, {176, {2, 5, 2}}}},
	{Make<CompositeSkill>, "gem_shifts", {
		{181, {1, 5, 0, 2, 5, 0, 3, 5, 0}}, {203, {6, 1, 0, 3, 6, 0}}, {204, {6, 2, 0, 1, 6, 0}},
		{205, {6, 3, 0, 2, 6, 0}}, {206, {6, 4, 0, 5, 6, 0}}, {207, {6, 5, 0, 4, 6, 0}},
		{317, {6, 1, 0, 2, 6, 0}}, {318, {6, 2, 0, 3, 6, 0}}, {319, {6, 3, 0, 1, 6, 0}}}},
	{Make<RecoverySkill>, "heal_fixed", {{182, {500}}}},
	{MakeStrike<Targets::All, Force::Fixed>, "strike_all_fixed", {
		{{184, 185}, {10000, 0, 1}}, {202, {30000, 1, 0}}, {209, {50000, 1, 0}}}},
	{Field<AttackScaleFieldStatus>, "boost_hits", {{187, {1.5, 1}}}},
	{Make<ActiveSkillLastingElementSwap>, "lasting_swap", {{192, {1}}, {193, {2}}, {194, {3}}, {195, {4}}, {196, {5}}}},
	{Make<ElementEmpowerSkill>, "shine_all", {{210}}},
	{Field<GemSwapFieldStatus>, "gem_swap", {
		{215, {4, 2}}, {216, {4, 3}}, {217, {4, 4}}, {218, {4, 5}}, {219, {4, 2}}, {220, {5, 3}},
		{221, {5, 4}}, {222, {5, 5}}}},
	{Make<GemFloodSkill>, "flood", {
		{223, {1, 8, 1}}, {224, {2, 8, 1}}, {225, {3, 8, 1}}, {226, {4, 8, 1}}, {227, {5, 8, 1}},
		{228, {6, 8, 1}}, {274, {1, 15, 0}}, {275, {2, 15, 0}}, {276, {3, 15, 0}}, {277, {4, 15, 0}},
		{278, {5, 15, 0}}, {279, {6, 15, 0}}, {280, {1, 30, 0}}, {281, {2, 30, 0}}, {282, {3, 30, 0}},
		{283, {4, 30, 0}}, {284, {5, 30, 0}}, {285, {6, 30, 0}}}},
	{Field<GemRemoveFieldStatus>, "gem_remove", {
		{229, {1, 6, 14}}, {230, {2, 6, 14}}, {231, {3, 6, 14}}, {232, {4, 6, 14}}, {233, {5, 6, 14}},
		{234, {6, 6, 14}}, {433, {6, 6, 15}}}},
	{Field<BoostFieldStatus, BoostFieldSkill>, "guild", {
		{235, {1, 500, 0.05, 4, 0, 10, 1, 1}}, {236, {1, 500, 0.05, 4, 0, 10, 1, 2}},
		{237, {1, 500, 0.05, 4, 0, 10, 1, 3}}, {238, {1, 500, 0.05, 4, 0, 10, 1, 4}},
		{239, {1, 500, 0.05, 4, 0, 10, 1, 5}}, {240, {1, 500, 0.05, 4, 1, 0.3, 1, 1}},
		{241, {1, 500, 0.05, 4, 1, 0.3, 1, 2}}, {242, {1, 500, 0.05, 4, 1, 0.3, 1, 3}},
		{243, {1, 500, 0.05, 4, 1, 0.3, 1, 4}}, {244, {1, 500, 0.05, 4, 1, 0.3, 1, 5}}}},
	{Field<LastTurnScaleFieldStatus>, "last_turn", {{245, {2, 2}}, {246, {3, 3.5}}}},
	{Field<NullifyFieldStatus, StrikeFieldSkill>, "untouchable", {{247, {1, 2, 1}}}},
	{Make<BoardOverlaySkill>, "more_rows", {{{248, 252}, {9, 0.05}}, {{253, 257}, {10, 0.05}}}},
	{Field<ThresholdFieldStatus>, "survive", {{258, {1, 0.5}}}},
	{OnEnemies<ElementShiftStatus>, "delay_element", {
		{259, {4, 1}}, {260, {4, 2}}, {261, {4, 3}}, {262, {4, 4}}, {263, {4, 5}}}},
	{Field<TurnFieldStatus>, "charge_later", {{264, {2}}}},
	{OnEnemies<RampingDamageStatus>, "ramp", {{265, {4, 5, 4}}}},
	{Field<SharedAttackStatus>, "share_attack", {
		{266, {1, 2, 4}}, {267, {1, 2, 5, 8}}, {302, {1.5, 1, 5, 8}}, {311, {1, 2, 4, 1}}}},
	{Field<AttributeFieldStatus>, "many_elements", {{268, {1, 2, 2}}}},
	{Field<StoredAttackStatus>, "store_attack", {{269, {2}}}},
	{Field<TeamStatBonusStatus>, "heal_more", {{270, {2}}, {336, {2}}}},
	{Make<ActiveSkillLastingGuard>, "lasting_guard", {{271, {0.75, 0.75, 1.25}}}},
	{Field<AttackGuardStatus>, "attack_guard", {{272, {1.5, 0.5, 1}}}},
	{Make<GemRecolorSkill>, "recolour", {{286, {1}}, {287, {2}}, {288, {3}}, {289, {4}}, {290, {5}}}},
	{Field<DamageGuardStatus>, "many_guard", {{296, {0.1, 1, 4}}}},
	{Make<ActiveSkillLastingGather>, "gather", {{{297, 301}, {0}}, {310, {0.25}}}},
	{Field<DamageLinkStatus>, "link", {{303, {2}}}},
	{Make<BoardPatternSkill>, "pattern", {
		{312, {1, 3, 6, 3, 0}}, {313, {2, 1, 6, 3, 0}}, {314, {3, 2, 6, 3, 0}}, {315, {4, 5, 6, 3, 0}},
		{316, {5, 4, 6, 3, 0}}, {328, {1, 3, 6, 3, 0.25}}, {329, {2, 1, 6, 3, 0.25}},
		{330, {3, 2, 6, 3, 0.25}}, {331, {4, 5, 6, 3, 0.25}}, {332, {5, 4, 6, 3, 0.25}}}},
	{Make<DelegateBoardSkill>, "worth", {{320, {150, 6}}, {321, {200, 6}}, {334, {220, 6}}}},
	{Field<DelayedEffectStatus>, "few_elements", {{333, {1, 2, 3, 0, 1, 2}}}},
	{Field<TeamStatBoostStatus>, "heal_more_still", {{335, {1.5}}}},
	{Make<PrefabSkill>, "show", {{{430, 432}}, {434}}},
	{Make<HealthRatioStrikeSkill>, "strike_in_turn", {{435, {500, 1}}}},
	{Make<ReliefSkill>, "relief", {{436, {33}}}},
});
// clang-format on

} // namespace

// Id 0 has a row too, the locked skill, so being in the table doesn't mean that a skill can be
// used. Ids may have gaps: 337 has no row although greater ids do.
bool ActiveSkill::Exists(int id) { return table.Has(id); }

// Answers from the row alone, without making the skill: id 436 gives 33, and a skill of another
// kind gives 0, as does an id without a row.
int ActiveSkill::GetRelief(int id) {
	if (!table.Has(id)) return 0;
	const RuleText told = table.Describe(id);
	// The text must match the kind name in the table; if the row were renamed alone, the answer
	// would be 0 for it too. A relief row needs at least one number, or at() throws.
	return told.kind == "relief" ? int(told.numbers.at(0)) : 0;
}

// Gives the ids in rising order, each with one or more rule texts. Most skills have a single text;
// a skill made of several gem shifts has one for each shift.
RuleTexts DescribeActiveSkills() {
	RuleTexts texts;
	// Starts at 1 because 0 is the fallback of Create. Ids without a row are skipped, so the place
	// in the result is not the id.
	for (int id = 1; id < table.End(); ++id) {
		if (!table.Has(id)) continue;
		const RuleText whole = table.Describe(id);
		// The entry is added before its texts are known, and sentences refers to the list inside
		// it, so both branches below fill the result directly.
		auto& sentences = texts.emplace_back(id, std::vector<RuleText>()).second;
		if (whole.kind != "gem_shifts") {
			sentences.push_back(whole);
			continue;
		}
		// Three numbers make one shift, told under the name that single shifts have. Id 203 with
		// 6, 1, 0, 3, 6, 0 becomes 6, 1, 0 and 3, 6, 0; id 181 with nine numbers becomes three
		// texts. The count must be a multiple of 3, or the iterator would step over the end and
		// miss the stop.
		for (auto part = whole.numbers.begin(); part != whole.numbers.end(); part += 3)
			sentences.push_back({"gem_shift", {part, part + 3}});
	}
	return texts;
}

std::shared_ptr<ActiveSkill> ActiveSkill::Create(Battle& battle, int id) {
	// An id outside the range still yields a skill, the locked one, and leaves a trace in the
	// error bits. When Status::Restore meets such an id, the locked skill makes no status, so
	// nothing is restored.
	if (id < 0 || id >= table.End()) {
		battle.state.errorBits |= 0x80;
		id = 0;
	}
	// An id inside the range but without a row gives none and sets no error bit, so callers must
	// check the pointer.
	auto skill = table.Make(battle, id);
	// Makers don't receive the id, so it is set here. After the fallback it is 0, not the number
	// asked for.
	if (skill) skill->id = id;
	return skill;
}
