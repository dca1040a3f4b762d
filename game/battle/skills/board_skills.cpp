/*
 * Acts on the board itself: the rules of the next move, the number of rows, the kinds of gems.
 * OneTurnSkill keeps an effect between Start and the next turnStarted, and its subclasses say in
 * Begin and End what that effect is. BoardPatternSkill goes on listening to its member after use,
 * and GemFloodSkill remembers a turn to count its charge from. Skills with such a memory save it
 * as words, which LoadState must read in the same order.
 */
#include "game/battle/skills/board_skills.h"

#include "game/battle/rules/snapshot.h"

#include <algorithm>
#include <utility>

void BoardFlagSkill::Activate(PlayerMonsterInstance&) {
	battle.observer.PlaySound("change");
	battle.board.skipAttackOnce = true;
	battle.board.SettleBoard();
}

void BoardCallSkill::Activate(PlayerMonsterInstance&) {
	battle.observer.PlaySound("change");
	battle.board.RedealBoard();
}

void TimedBoardSkill::Activate(PlayerMonsterInstance&) {
	battle.observer.PlaySound("change");
	battle.board.moveTime = seconds;
	battle.board.resumeDrag = true;
	battle.board.SettleBoard();
}

// --- For one turn

void OneTurnSkill::Activate(PlayerMonsterInstance& member) {
	battle.observer.PlaySound("change");
	Start(member);
	battle.board.SettleBoard();
}

// Shared by Activate and LoadState. user is set before Begin, whose handlers may rely on it.
void OneTurnSkill::Start(PlayerMonsterInstance& member) {
	user = &member;
	Listen(battle.events.turnStarted, &OneTurnSkill::OnTurnStarted);
	Begin();
}

void OneTurnSkill::OnTurnStarted() {
	// Drops the handlers that Begin connected as well, so none of them meets a user that is null.
	StopListening();
	user = nullptr;
	End();
}

// -1 stands for a skill that isn't working, which LoadState then leaves alone.
void OneTurnSkill::SaveState(WordWriter& words) const { words.Add(user ? user->listIndex : -1); }

void OneTurnSkill::LoadState(WordReader& words) {
	const int position = words.Next();
	if (position >= 0) Start(*battle.rules.members.at(position));
}

bool BoardOverlaySkill::CanUse() const { return battle.board.rowCount == PuzzleBoard::normalRows; }

void BoardOverlaySkill::Begin() {
	battle.board.ExtendToEightRows();
	battle.board.moveTime = seconds;
	Listen(battle.events.gemsCleared, &BoardOverlaySkill::OnGemsCleared);
	// The extra rows go as soon as the attack starts. End asks for the same once more when the
	// turn begins.
	Listen(battle.events.teamAttackStarting, &BoardOverlaySkill::LeaveBoard);
}

void BoardOverlaySkill::OnGemsCleared(GemsCleared& cleared) {
	if (cleared.element == user->stats.element) cleared.extra += gemBonus;
}

// --- Changes of gems

bool BoardPatternSkill::CanUse() const {
	return std::ranges::any_of(battle.board.LowerGems(),
		[this](const PuzzleGem* gem) { return gem->kind == first || gem->kind == second; });
}

void BoardPatternSkill::Activate(PlayerMonsterInstance& user) {
	battle.observer.PlaySound("change");
	// Gathered before ConvertTwo, since afterwards their old kinds no longer tell them apart.
	std::vector<PuzzleGem*> changed;
	for (auto* gem : battle.board.LowerGems())
		if (gem->kind == first || gem->kind == second) changed.push_back(gem);
	battle.board.ConvertTwo(first, second, to);

	const int count = std::min(enhancedCount, int(changed.size()));
	for (auto* gem : battle.random.PickRandomFromList(changed, count, BattleRandom::Spare)) gem->Upgrade();
	if (chance > 0) FavourSkillsOf(user);
}

// A second use for the same member changes nothing, as another connection would draw twice for one
// skill. A different member replaces the first.
void BoardPatternSkill::FavourSkillsOf(PlayerMonsterInstance& member) {
	if (std::exchange(favourite, &member) == &member) return;
	StopListening();
	Listen(member.skillDone, &BoardPatternSkill::OnSkillDone);
}

void BoardPatternSkill::SaveState(WordWriter& words) const {
	words.Add(battle.skills.renewalDraws);
	words.Add(favourite ? favourite->listIndex : -1);
}

void BoardPatternSkill::LoadState(WordReader& words) {
	battle.skills.renewalDraws = words.Next();
	if (const int position = words.Next(); position >= 0) FavourSkillsOf(*battle.rules.members.at(position));
}

void BoardPatternSkill::OnSkillDone() {
	int& draws = battle.skills.renewalDraws;
	// The count is saved, so after a load the draws go on from the same place.
	draws += 3;
	if (battle.random.RandomTableValue(0, 1, draws + battle.state.seed) < chance)
		Run(MakeReadyAgain(*favourite));
}

Coroutine BoardPatternSkill::MakeReadyAgain(PlayerMonsterInstance& user) {
	BattleHold hold = battle.TakeHold();
	co_await Seconds(0.5f);
	battle.observer.PlaySound("skillBoost");
	user.FillCharge();
	battle.skills.skillRenewed.Raise();
	hold.Release();
	battle.board.SettleBoard();
}

bool GemFloodSkill::CanUse() const {
	if (charging && battle.state.turnCount == lastTurn) return false;
	return std::ranges::any_of(
		battle.board.LowerGems(), [this](const PuzzleGem* gem) { return gem->kind != target; });
}

// With maximum 6 and lastTurn 4, turn 7 gives 3 gems and turn 12 gives 6. -1 tells that the skill
// doesn't charge.
int GemFloodSkill::GetCharge() const {
	return charging ? std::min(maximum, battle.state.turnCount - lastTurn) : -1;
}

void GemFloodSkill::SaveState(WordWriter& words) const { words.Add(lastTurn); }

void GemFloodSkill::LoadState(WordReader& words) { lastTurn = words.Next(); }

void GemFloodSkill::Activate(PlayerMonsterInstance&) {
	battle.observer.PlaySound("change");
	std::vector<PuzzleGem*> hearts, beaten, others, same;
	for (auto* gem : battle.board.LowerGems()) {
		if (gem->kind == target)
			same.push_back(gem);
		else if (gem->kind == Element::heal)
			hearts.push_back(gem);
		else if (gem->kind == Element::GetBeatenElement(target))
			beaten.push_back(gem);
		else
			others.push_back(gem);
	}

	std::vector<PuzzleGem*> chosen;
	const int count = charging ? GetCharge() : maximum;
	// Takes whole groups in this order until one has enough. For 5 gems with 2 hearts and 4
	// beaten, both hearts and 3 of the beaten go, and the later groups give 0.
	for (auto group : {hearts, beaten, others, same}) {
		const int left = count - int(chosen.size());
		if (int(group.size()) >= left)
			group = battle.random.PickRandomFromList(group, left, BattleRandom::Spare);
		chosen.insert(chosen.end(), group.begin(), group.end());
	}
	battle.board.ConvertCells(chosen, target);
	// Leaves a charge of 1 in the turn of use and 2 in the next.
	lastTurn = battle.state.turnCount - 1;
	battle.board.SettleBoard();
}
