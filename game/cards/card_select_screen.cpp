/*
 * Sells a choice of cards, kept as a set of uids that touches add to and take from. The button
 * turns the choice into cards, looks for reasons against the sale and asks up to two questions
 * before the request goes out. The uids are left in CardWork as unsold until the server has
 * agreed, so that Prepare can bring the choice back after a refusal.
 */
#include "game/cards/card_select_screen.h"

#include "game/cards/card_work.h"
#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/ui/card_box.h"
#include "game/ui/card_use.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/list_places.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/requests.h"
#include "game/ui/ui_parts.h"

#include <algorithm>

static int PriceOf(const std::vector<CardPtr>& cards) {
	int coins = 0;
	for (const CardPtr& card : cards) coins += card->ValueB();
	return coins;
}

CardSelectScreen::CardSelectScreen()
	: CardListScreenBase({SortKey::Rarity, SortKey::Level, SortKey::Number, SortKey::HitPoints,
							 SortKey::Attack, SortKey::Recovery, SortKey::SalePrice},
		  LocalSettings::Instance().sellSort) {
	order = GameServer::CardOrder::Plain;
}

bool CardSelectScreen::Prepare() {
	CardWork& work = GameServer::Player().Of<CardWork>();
	// merge moves over the uids that chosen lacks. The next line then drops those whose card has
	// left the box, since Chosen and the count would otherwise speak of different cards.
	chosen.merge(work.unsold);
	std::erase_if(chosen, [](int uid) { return !GameServer::Player().profile->cards.GetCard(uid); });
	if (chosen.empty()) ListPlaces::Of(screenId) = 0; // what is there to be sold stands first
	const bool ready = CardListScreenBase::Prepare();
	ShowSum();
	return ready;
}

std::vector<IconData> CardSelectScreen::BuildCardEntries() {
	auto entries = CardListScreenBase::BuildCardEntries();
	const auto isFree = [this](const Card& card) { return Obstacle(card).empty(); };
	countText = CardWork::SortToGive(entries, CardUse::Sale, isFree);
	return entries;
}

void CardSelectScreen::ConfigureCell(const IconData& entry, CardCell& cell) {
	CardListScreenBase::ConfigureCell(entry, cell);
	cell.tappable = false;
	cell.SetMarker(chosen.contains(entry.card->uid));
}

void CardSelectScreen::OnEntryChosen(const IconData& entry, CardCell& cell) {
	const int uid = entry.card->uid;
	// insert tells whether the uid was new; if it was there already, this touch takes it back.
	const bool isNew = chosen.insert(uid).second;
	if (!isNew) chosen.erase(uid);
	cell.SetMarker(isNew);
	ShowSum();
}

std::vector<CardPtr> CardSelectScreen::Chosen() const {
	return GameServer::Player().profile->cards.GetCardsWithIds({chosen.begin(), chosen.end()});
}

void CardSelectScreen::ShowSum() {
	sum->SetText(chosen.empty()
					 ? GameText::Get(AskOrExplain("sell_nothing"))
					 : GameText::Format("sell_sum", {{"count", int(chosen.size())},
														{"coins", Common::FormatNumber(PriceOf(Chosen()))}}));
	SetSideButton2Value(int(chosen.size()));
}

// Another text tells of several.
static void WarnOfNeeds(const std::vector<CardWork::Need>& needs, Fn then, GameText::Values values) {
	// A single need can name both cards in its text, so its names join the values. With several,
	// the needed cards are shown as icons instead.
	const bool isOne = needs.size() == 1;
	if (isOne) std::ranges::copy(needs.front().Names(), std::back_inserter(values));
	DialogBuilder box =
		DialogPresets::Warning(isOne ? "sell_needed" : "sell_needed_many", std::move(then), {}, values);
	std::vector<CardPtr> needed;
	for (const auto& need : needs) needed.push_back(need.what);
	if (!isOne) CardWork::ShowIn(box, std::move(needed));
	DialogBuilder::Show(std::move(box));
}

void CardSelectScreen::OnSideButton2() {
	// Both values are taken when the button is pressed. The dialogs and the answer come later,
	// when the choice or the screen before this one might no longer be the same.
	const auto sell = [makesRoom = ScreenManager::CameFrom() == ScreenId::CardBoxFull, cards = chosen] {
		// Stored before the request is sent and cleared in its success callback, so a failure
		// leaves the uids for the next Prepare.
		GameServer::Player().Of<CardWork>().unsold = cards;
		const std::vector uids(cards.begin(), cards.end());
		const auto request = [uids](auto done, auto failed) { GameServer::SellCards(uids, done, failed); };
		SendThenChangeScreen(request, "sell_refused", [makesRoom] {
			GameServer::Player().Of<CardWork>().unsold.clear();
			makesRoom ? CardBox::GoOn() : ScreenManager::ChangeScreen(ScreenId::CardList);
		});
	};
	const std::vector<CardPtr> cards = Chosen();
	auto dear = CardWork::DearOnes(cards);
	// Cards whose best use is to be sold need no warning here, though IsDear may count them, for
	// example for their rarity.
	std::erase_if(dear, [](const CardPtr& card) { return UseOf(*card) == CardUse::Sale; });
	const GameText::Values values{{"cards", GameText::FormatCount(int(cards.size()), "unit_card")},
		{"coins", Common::FormatNumber(PriceOf(cards))}, {"why", CardWork::WhyDear(dear)}};
	const auto ask = [=](const char* question, const std::vector<CardPtr>& shown) {
		DialogBuilder box = DialogPresets::Warning(question, sell, {}, values);
		CardWork::ShowIn(box, shown);
		DialogBuilder::Show(std::move(box));
	};
	// What follows a warning about needs: the sale itself, or first the question about dear cards.
	// Giving up a needed card and a grown one thus asks sell_needed, then sell_dear, then sells; a
	// needed card that is not dear asks once.
	const Fn goOn = dear.empty() ? Fn(sell) : [=] { ask("sell_dear", dear); };
	const auto needs = CardWork::FindNeeds(cards);
	// Needs come first, as they concern cards that stay in the box. The plain question sell_cards
	// is left for a choice with neither needs nor dear cards, so no sale goes out unasked.
	if (!needs.empty()) return WarnOfNeeds(needs, goOn, values);
	if (!dear.empty()) return goOn();
	ask("sell_cards", cards);
}

void BuildCardSelectScreen(GameObject& root) {
	auto& screen = root.Add<CardSelectScreen>();
	screen.titleKey = "screen_100012";
	screen.backScreen = ScreenId::CardList;
	screen.usesInfoBar = screen.usesSideButton2 = true;
	screen.sideKey2 = "sell_now";
	screen.mainSideButton = 2;
	screen.SetListRect(15, 272, 625, 490);
	screen.sum = AddLabel(root, "", screenSize.x / 2, 249, -2, {.size = Look::small + 2, .width = 600});
}
