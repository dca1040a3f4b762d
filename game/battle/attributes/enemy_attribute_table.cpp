/*
 * Turns a numeric attribute id into the rule object that enforces it. A constant table pairs
 * factory functions with the ids they serve and the numbers for each id; Create looks an id up,
 * and the factory hands the numbers to a constructor, which reads them by position. A row must
 * therefore keep the order its class expects: id 16 with {1, 0.3} makes an EnemyAttributeEnrage
 * that is fierce and attacks twice from 30% of its hit points down. The pair wraps two attributes
 * made through the same Create and passes calls on to them.
 */
#include "game/battle/attributes/combo_lock.h"
#include "game/battle/attributes/element_changers.h"
#include "game/battle/attributes/enemy_actions.h"
#include "game/battle/attributes/enemy_attacks.h"
#include "game/battle/attributes/enemy_defences.h"
#include "game/battle/attributes/enemy_revivals.h"
#include "game/battle/attributes/enemy_seals.h"
#include "game/battle/attributes/enemy_shields.h"
#include "game/battle/attributes/pattern_shield.h"
#include "game/battle/attributes/team_poison.h"

namespace {

// Two attributes in one.
class EnemyAttributePair : public EnemyAttribute {
public:
	// The numbers are ids of other rows: 39 holds {4, 38}, an EnemyAttributeAllyGuard and an
	// EnemyAttributeMoveTimeLimit. Both objects are used below without a null check, so each id
	// must exist in the table, and neither may be the pair's own, for then creation would never
	// end.
	EnemyAttributePair(Battle& battle, const Numbers& ids)
		: EnemyAttribute(battle), first(Create(battle, int(ids[0]))), second(Create(battle, int(ids[1]))) {}
	void Attach(EnemyInstance& enemy, AttachReason reason) override {
		enemy.ShowAttributeMark(mark);
		first->Attach(enemy, reason);
		second->Attach(enemy, reason);
	}
	// The first attribute alone answers these three questions, so the order of the ids matters.
	// With {4, 38} the guards in the bonds come from EnemyAttributeAllyGuard.
	EnemyDemand GetDemand() const override { return first->GetDemand(); }
	EnemyBonds GetBonds() const override { return first->GetBonds(); }
	EnemyTerms GetTerms() const override { return first->GetTerms(); }
	void SaveState(WordWriter& words) const override {
		first->SaveState(words);
		second->SaveState(words);
	}
	// Reads in the order SaveState writes. Nothing separates the two states, so the first must
	// read exactly as many words as it saved, or the second starts in the wrong place.
	void LoadState(WordReader& words) override {
		first->LoadState(words);
		second->LoadState(words);
	}

private:
	static constexpr int mark = 201; // tells of both

	std::shared_ptr<EnemyAttribute> first, second;
};

// The board looks strange while it stands.
class EnemyAttributeBoardShader : public EnemyRule {
public:
	EnemyAttributeBoardShader(Battle& battle, const Numbers&) : EnemyRule(battle, 192) {}

private:
	void Begin(AttachReason) override { Show(1); }
	void End() override { Show(0); }
	// One effect serves for switching on and off, told apart by its amount: 1 when the rule
	// begins, 0 when it ends. Without the second call nothing here would turn the look off again.
	void Show(float on) {
		battle.observer.ShowEffect({.name = "strangeBoard", .enemy = enemy, .amount = on});
	}
};

// Gives rows one common signature. It asks Kind for a constructor that takes the battle and the
// numbers, which is why classes that need no numbers still accept them, and why one with further
// arguments needs its own factory. In row 60 the number 2 becomes two extra attacks, three in all.
template <class Kind> std::shared_ptr<EnemyAttribute> Make(Battle& battle, const Numbers& numbers) {
	return std::make_shared<Kind>(battle, numbers);
}

// The flags are template arguments so that each combination is a plain function with the same
// signature as Make. Ids 8 and 10 have the same numbers and differ just in hidden, while 21
// differs from 8 in everyTurn.
template <bool hidden, bool everyTurn>
std::shared_ptr<EnemyAttribute> MakeLock(Battle& battle, const Numbers& numbers) {
	return std::make_shared<EnemyAttributeComboLock>(battle, numbers, hidden, everyTurn);
}

// clang-format off
const RuleTable<EnemyAttribute> table({
	{Make<EnemyAttributeExtraElementShield>, {{1}}},
	{Make<EnemyAttributeOverhealOnly>, {{2}}},
	{Make<EnemyAttributeElementCycle>, {{3}}},
	{Make<EnemyAttributeAllyGuard>, {{4}}},
	{Make<EnemyAttributeTwinRevival>, {{5}}},
	{Make<EnemyAttributeElementSwap>, {{{6, 7}}}},
	{MakeLock<false, false>, {{8, {3, 6, 0.15, 0.35, 1, 0.35, 0.15}}, {9, {3, 5, 0, 0, 1, 0, 0}}}},
	{MakeLock<true, false>, {{10, {3, 6, 0.15, 0.35, 1, 0.35, 0.15}}, {11, {3, 5, 0, 0, 1, 0, 0}}}},
	{Make<EnemyAttributeExtraAttacks>, {{12, {1}}, {60, {2}}}},
	{Make<EnemyAttributeTeamPoison>, {
		{13, {0.075}}, {14, {0.15}}, {40, {0.2}}, {41, {0.3}}, {42, {0.4}}, {43, {0.5}}}},
	{Make<EnemyAttributeEnrage>, {{15, {0, 0.3}}, {16, {1, 0.3}}}},
	{Make<EnemyAttributeCounterStrike>, {{17, {0.15}}, {18, {0.25}}, {44, {0.35}}}},
	{Make<EnemyAttributeWeaknessCycle>, {{19}}},
	{Make<EnemyAttributeElementRotation>, {{20}}},
	{MakeLock<false, true>, {{21, {3, 6, 0.15, 0.35, 1, 0.35, 0.15}}, {22, {3, 5, 0, 0, 1, 0, 0}}}},
	{MakeLock<true, true>, {{23, {3, 6, 0.15, 0.35, 1, 0.35, 0.15}}, {24, {3, 5, 0, 0, 1, 0, 0}}}},
	{Make<EnemyAttributeTypeGuard>, {{25, {1}}, {26, {4}}, {27, {5}}, {28, {3}}, {29, {2}}, {133, {8}}}},
	{Make<EnemyAttributeTypeRage>, {{30, {1}}, {31, {4}}, {32, {5}}, {33, {3}}, {34, {2}}, {134, {8}}}},
	{Make<EnemyAttributeHpFractionStrike>, {
		{35, {0.7, 2}}, {36, {0.4, 2}}, {37, {0.5, 2}}, {72, {0.3, 2}}, {73, {0.8, 2}}, {74, {0.9, 2}},
		{161, {0.3, 4}}, {162, {0.5, 4}}, {163, {0.7, 4}}, {164, {0.9, 4}}, {165, {0.3, 8}},
		{166, {0.5, 8}}, {167, {0.7, 8}}, {168, {0.9, 8}}, {169, {0.3, 0}}, {170, {0.5, 0}},
		{171, {0.7, 0}}, {172, {0.9, 0}}}},
	{Make<EnemyAttributeMoveTimeLimit>, {{38}}},
	{Make<EnemyAttributePair>, {{39, {4, 38}}}},
	{Make<EnemyAttributeSkillSeal>, {{45}}},
	{Make<EnemyAttributeMemberBind>, {{46, {3, 7}}, {47, {2, 5}}}},
	{Make<EnemyAttributeTurnRegen>, {{48}}},
	{Make<EnemyAttributeBoardShader>, {{49}}},
	{Make<EnemyAttributeActiveSkillBlock>, {{50}}},
	{Make<EnemyAttributeHitKindOverride>, {{51}}},
	{Make<EnemyAttributeBarrier>, {{52}}},
	{Make<EnemyAttributeComboShield>, {
		{53, {1, 0, 0}}, {54, {2, 0, 0}}, {55, {3, 0, 0}}, {56, {4, 0, 0}}, {57, {5, 0, 0}},
		{58, {6, 0, 0}}, {114, {3, 1, 0}}, {115, {4, 1, 0}}, {116, {5, 1, 0}}, {117, {6, 1, 0}},
		{173, {3, 0, 1}}, {174, {4, 0, 1}}, {175, {5, 0, 1}}, {176, {6, 0, 1}}}},
	{Make<EnemyAttributeAppearStrike>, {{59}}},
	{Make<EnemyAttributeChargeReset>, {{61, {2}}, {62, {3}}, {63, {4}}, {64, {5}}, {65, {6}}}},
	{Make<EnemyAttributePatternShield>, {{66, {1}}, {67, {2}}, {68, {3}}}},
	{Make<EnemyAttributeTeamHpShield>, {{69, {0.5}}}},
	{Make<EnemyAttributeConvertedElementShield>, {{70}}},
	{Make<EnemyAttributeElementResist>, {{71, {0.5}}}},
	{Make<EnemyAttributeElementSetShield>, {{75, {1, 2, 3}}, {76, {4, 5}}, {77, {1, 2, 3, 4, 5}}}},
	{Make<EnemyAttributeDeathStrike>, {
		{78, {5000, 0, 0}}, {79, {10000, 0, 0}}, {80, {20000, 0, 0}}, {124, {5000, 1, 0}},
		{125, {10000, 1, 0}}, {126, {20000, 1, 0}}, {151, {2000, 1, 0}}, {152, {5000, 1, 4}},
		{153, {10000, 1, 4}}, {154, {20000, 1, 4}}, {155, {5000, 1, 8}}, {156, {10000, 1, 8}},
		{157, {20000, 1, 8}}, {158, {5000, 1, 0}}, {159, {10000, 1, 0}}, {160, {20000, 1, 0}},
		{179, {2000, 1, 4}}, {180, {2000, 1, 8}}, {181, {2000, 1, 0}}}},
	{Make<EnemyAttributeAppearHeal>, {{81, {4000}}, {82, {5000}}, {83, {6000}}}},
	{Make<EnemyAttributeTimedBlast>, {{84, {2000, 2}}, {85, {3000, 2}}, {86, {4000, 2}}}},
	{Make<EnemyAttributeAppearSkillCharge>, {{87}}},
	{Make<EnemyAttributeChargeDrain>, {{88, {3}}, {89, {4}}}},
	{Make<EnemyAttributeAppearBoardChange>, {{90}}},
	{Make<EnemyAttributeBoardRefresh>, {{91, {2}}, {92, {3}}}},
	{Make<EnemyAttributeEndure>, {
		{93, {0.2, 0, 0}}, {94, {0.3, 0, 0}}, {95, {0.4, 0, 0}}, {127, {0.2, 1, 5}}, {130, {0.2, 1, 10}}}},
	{Make<EnemyAttributeAppearLeaderSeal>, {{96}}},
	{Make<EnemyAttributeGemLock>, {
		{97, {0.05, 4}}, {98, {0.1, 4}}, {99, {0.15, 4}}, {118, {0.05, 3}}, {119, {0.1, 3}},
		{120, {0.15, 3}}, {121, {0.05, 5}}, {122, {0.1, 5}}, {123, {0.15, 5}}}},
	{Make<EnemyAttributeGemConversion>, {
		{100, {1, 1, 0}}, {101, {2, 1, 0}}, {102, {3, 1, 0}}, {103, {4, 1, 0}}, {104, {5, 1, 0}},
		{105, {6, 1, 0}}, {106, {1, 1, 1}}, {107, {2, 1, 1}}, {108, {3, 1, 1}}, {109, {4, 1, 1}},
		{110, {5, 1, 1}}, {111, {6, 1, 1}}}},
	{Make<EnemyAttributeReviveStronger>, {{112, {2, 1}}}},
	{Make<EnemyAttributeAppearHpToOne>, {{113}}},
	{Make<EnemyAttributeSpecialGemWard>, {{128, {1}}, {129, {0}}}},
	{Make<EnemyAttributeGateOpenBlock>, {{131}}},
	{Make<EnemyAttributeGateClosedBlock>, {{132}}},
	{Make<EnemyAttributeElementOnly>, {
		{135, {1, 0.25}}, {136, {2, 0.25}}, {137, {3, 0.25}}, {138, {4, 0.25}}, {139, {5, 0.25}}}},
	{Make<EnemyAttributeTypeOnly>, {
		{140, {1, 0.25}}, {141, {2, 0.25}}, {142, {4, 0.25}}, {143, {5, 0.25}}, {144, {8, 0.25}},
		{145, {3, 0.25}}}},
	{Make<EnemyAttributeHpLinkedDefence>, {{146}}},
	{Make<EnemyAttributeAttackCap>, {{147, {0.2}}, {148, {0.1}}, {149, {0.25}}, {150, {0.5}}}},
	{Make<EnemyAttributeLowHpRage>, {{177, {2, 0.2}}, {178, {3, 0.2}}}},
	{Make<EnemyAttributeMarkedCells>, {{182, {1}}}},
	{Make<EnemyAttributeDrain>, {{183, {0.2}}}},
	{Make<EnemyAttributeStance>, {{184}}},
	{Make<EnemyAttributeAllyHeal>, {{185, {0.2}}}},
});
// clang-format on

} // namespace

bool EnemyAttribute::Exists(int id) { return table.Has(id); }

std::shared_ptr<EnemyAttribute> EnemyAttribute::Create(Battle& battle, int id) {
	// Sets the bit but goes on, so the caller still gets the table's answer. Negative ids and
	// those from End upwards count as errors; 0 has no row but lies within the range, so it sets
	// nothing. Or-ing keeps error bits that were set before.
	if (id < 0 || id >= table.End()) battle.state.errorBits |= 0x100;
	return table.Make(battle, id);
}
