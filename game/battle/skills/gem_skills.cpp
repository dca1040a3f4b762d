/*
 * Finds and changes gems on the board. The CanUse checks go by battle.board.LowerGems() and want
 * at least one gem the skill would touch; Activate plays a sound and hands the change to the board
 * at once. GemBurstSkill takes longer: it weighs the breaking gems first, then a coroutine
 * strikes, replaces the gems and settles the board.
 */
#include "game/battle/skills/gem_skills.h"

#include <algorithm>

namespace {

bool HasGem(const Battle& battle, int kind) {
	return std::ranges::any_of(
		battle.board.LowerGems(), [=](const PuzzleGem* gem) { return gem->kind == kind; });
}

} // namespace

bool ElementShiftSkill::CanUse() const { return HasGem(battle, from); }

void ElementShiftSkill::Activate(PlayerMonsterInstance&) {
	battle.observer.PlaySound("change");
	battle.board.ConvertGems(from, to, enhance);
}

bool TwinElementShiftSkill::CanUse() const { return HasGem(battle, first) || HasGem(battle, second); }

void TwinElementShiftSkill::Activate(PlayerMonsterInstance&) {
	battle.observer.PlaySound("change");
	battle.board.ConvertTwo(first, second, to);
}

// Hearts and beaten gems count at whatever level, since they change kind. Gems already of the
// element count only at level 1, as in ElementEmpowerSkill::Touches.
bool GemRecolorSkill::CanUse() const {
	return HasGem(battle, Element::heal) || HasGem(battle, Element::GetBeatenElement(element)) ||
		   std::ranges::any_of(battle.board.LowerGems(),
			   [this](const PuzzleGem* gem) { return gem->kind == element && gem->level == 1; });
}

void GemRecolorSkill::Activate(PlayerMonsterInstance&) {
	battle.observer.PlaySound("change");
	for (const int from : {element, Element::heal, Element::GetBeatenElement(element)})
		battle.board.ConvertGems(from, element, true);
}

bool ElementEmpowerSkill::Touches(const PuzzleGem& gem) const {
	return gem.level == 1 && (element == anyElement || gem.kind == element);
}

bool ElementEmpowerSkill::CanUse() const {
	return std::ranges::any_of(
		battle.board.LowerGems(), [this](const PuzzleGem* gem) { return Touches(*gem); });
}

void ElementEmpowerSkill::Activate(PlayerMonsterInstance&) {
	battle.observer.PlaySound("change");
	std::vector<PuzzleGem*> touched;
	std::ranges::copy_if(battle.board.LowerGems(), std::back_inserter(touched),
		[this](const PuzzleGem* gem) { return Touches(*gem); });
	battle.board.EnhanceGems(touched);
}

bool GemBurstSkill::Breaks(const PuzzleGem& gem) const {
	// With AllOthers the right side is false, so a gem breaks when its kind differs from the
	// element. With the other two it is true, and the kind must match.
	return (gem.kind == element) == (kind != Kind::AllOthers);
}

bool GemBurstSkill::CanUse() const {
	return std::ranges::any_of(
		battle.board.LowerGems(), [this](const PuzzleGem* gem) { return Breaks(*gem); });
}

void GemBurstSkill::Activate(PlayerMonsterInstance& user) {
	battle.observer.PlaySound("burst");
	float weight = 0;
	for (const auto* gem : battle.board.LowerGems()) {
		if (!Breaks(*gem)) continue;
		battle.observer.ShowEffect(
			{.name = "gemBurst", .element = gem->kind, .cell = gem->cell, .seconds = 1});
		// Four gems at level 1 and two above it weigh 4 + 2 * 1.5 = 7, so the strike deals seven
		// times the user's attack.
		weight += gem->level == 1 ? 1 : 1.5f;
	}
	if (weight > 0) Run(Strike(user, weight));
}

Coroutine GemBurstSkill::Strike(PlayerMonsterInstance& user, float weight) {
	BattleHold hold = battle.TakeHold();
	co_await Seconds(0.5f);
	battle.rules.HitAllEnemies({.amount = user.Attack() * weight,
		.element = kind == Kind::AllOthers ? element : user.stats.element,
		.attacker = &user});

	co_await Seconds(0.5f);
	// No list was kept over the waits, so the same test finds the gems again.
	for (auto* gem : battle.board.LowerGems()) {
		if (!Breaks(*gem)) continue;
		if (kind == Kind::ElementForGood)
			gem->SetFace(battle.board.PickAllowedKindExcept(gem->kind), 1);
		else
			gem->RerollNormal();
	}
	hold.Release();
	battle.board.SettleBoard();
}

CompositeSkill::CompositeSkill(Battle& battle, const Numbers& numbers) : ActiveSkill(battle) {
	// Three numbers make one part, so their count must be a multiple of three.
	for (std::size_t i = 0; i < numbers.size(); i += 3)
		parts.push_back(
			std::make_shared<ElementShiftSkill>(battle, Numbers{numbers[i], numbers[i + 1], numbers[i + 2]}));
}

bool CompositeSkill::CanUse() const {
	return std::ranges::any_of(parts, [](const auto& part) { return part->CanUse(); });
}

void CompositeSkill::Activate(PlayerMonsterInstance& user) {
	// One usable part lets the whole skill run, so parts that find nothing are activated too.
	for (const auto& part : parts) part->Activate(user);
}
