#include "game/cards/card_select_screen.h"

#include "game/core/common.h"
#include "game/core/game_constants.h"
#include "game/core/game_text.h"
#include "game/core/local_settings.h"
#include "game/net/cards.h"
#include "game/ui/card_box.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/requests.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <array>

namespace {

struct Order {
	SortKey key;
	int shownValue; // under each card
};
constexpr std::array<Order, 7> orders{{{SortKey::Rarity, 6}, {SortKey::Level, 0}, {SortKey::Number, 0},
	{SortKey::HitPoints, 1}, {SortKey::Attack, 2}, {SortKey::Recovery, 3}, {SortKey::SalePrice, 4}}};

const Order& CurrentOrder() {
	const auto order =
		std::ranges::find(orders, SortKey(LocalSettings::Instance().sellSort.Get()), &Order::key);
	return order == orders.end() ? orders.front() : *order;
}

} // namespace

bool CardSelectScreen::Prepare() {
	backScreen = GameServer::Player().IsCardBoxOverLimit() ? ScreenId::CardBoxFull : ScreenId::CardList;
	const bool ready = GridListScreen::Prepare();
	ShowSum();
	return ready;
}

std::vector<IconData> CardSelectScreen::BuildEntries() {
	const SortKey key = CurrentOrder().key;
	SetSortText(Common::GetKindText(key));
	const auto cards = GameServer::SortCards(key, GameServer::CardOrder::Free);
	return {cards.begin(), cards.end()};
}

void CardSelectScreen::ConfigureCell(const IconData& entry, CardCell& cell) {
	cell.ShowSortValue(CurrentOrder().shownValue);
	cell.SetMarker(chosen.contains(entry.card->uid));
}

void CardSelectScreen::OnCellTapped(const IconData& entry, CardCell& cell) {
	const int uid = entry.card->uid;
	const bool isNew = chosen.insert(uid).second;
	if (!isNew) chosen.erase(uid);
	SoundManager::Se().Play(isNew ? SoundId::OptionOn : SoundId::OptionOff);
	cell.SetMarker(isNew);
	ShowSum();
}

std::vector<TimedAction> CardSelectScreen::BuildSortMenu() {
	std::vector<TimedAction> entries;
	for (const Order& order : orders) {
		const auto choose = [this, key = order.key] {
			LocalSettings::Instance().sellSort = static_cast<int>(key);
			Refresh();
		};
		entries.push_back({Common::GetKindText(order.key), choose, order.key == CurrentOrder().key});
	}
	return entries;
}

std::vector<CardPtr> CardSelectScreen::Chosen() const {
	return GameServer::Player().profile->cards.GetCardsWithIds({chosen.begin(), chosen.end()});
}

void CardSelectScreen::ShowSum() {
	int coins = 0;
	for (const CardPtr& card : Chosen()) coins += card->ValueB();
	sum->SetText(chosen.empty() ? GameText::Get("sell_nothing")
								: GameText::Format("sell_sum", {{"count", int(chosen.size())},
																   {"coins", Common::FormatNumber(coins)}}));
	sideButton2->button->SetDisabled(chosen.empty());
}

void CardSelectScreen::OnSideButton2() {
	const auto sell = [uids = std::vector(chosen.begin(), chosen.end())] {
		const auto request = [uids](auto done, auto failed) { GameServer::SellCards(uids, done, failed); };
		SendThenChangeScreen(request, "sell_refused", CardBox::GoOn);
	};
	const bool anyRare = std::ranges::any_of(
		Chosen(), [](const CardPtr& card) { return card->rarity >= GameConstants::rarityToWarnAbout; });
	DialogBuilder::Show(
		anyRare ? DialogPresets::Confirm("sell_rare", sell) : DialogPresets::Confirm("sell_cards", sell));
}

void BuildCardSelectScreen(GameObject& root) {
	auto& screen = root.Add<CardSelectScreen>();
	screen.titleKey = "screen_100012";
	screen.usesSideButton2 = true;
	screen.sideKey2 = "sell_now";
	screen.mainSideButton = 2;
	screen.SetListRect(15, 240, 625, 520);
	screen.sum = AddLabel(root, "", 30, 200, -2, {.anchor = Anchor::Left, .width = 350});
}
