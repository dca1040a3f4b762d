#include "game/cards/team_grid_screen.h"

#include "engine/prefab.h"
#include "game/cards/team_work.h"
#include "game/core/common.h"
#include "game/core/local_settings.h"
#include "game/net/cards.h"
#include "game/ui/framework/screen_manager.h"

#include <algorithm>
#include <array>

namespace {

struct Order {
	SortKey key;
	int shownValue; // under each card
};
constexpr std::array<Order, 7> orders{{{SortKey::Rarity, 6}, {SortKey::Level, 0}, {SortKey::Favourites, 0},
	{SortKey::Number, 0}, {SortKey::HitPoints, 1}, {SortKey::Attack, 2}, {SortKey::Recovery, 3}}};

const Order& CurrentOrder() {
	const auto order =
		std::ranges::find(orders, SortKey(LocalSettings::Instance().teamSort.Get()), &Order::key);
	return order == orders.end() ? orders.front() : *order;
}

} // namespace

bool TeamGridScreen::Prepare() {
	// The asking screen comes back when the server didn't take the change: then the old team holds.
	if (GameServer::Player().Of<TeamWork>().unsaved && CheckTeams().IsPlayable()) DropUnsavedTeams();
	costLimit = GameServer::Player().profile->user.cost;
	return GridListScreen::Prepare();
}

std::vector<IconData> TeamGridScreen::BuildEntries() {
	SetSortText(Common::GetKindText(CurrentOrder().key));
	const auto cards = GameServer::SortCards(CurrentOrder().key, GameServer::CardOrder::Plain);
	return {cards.begin(), cards.end()};
}

std::vector<TimedAction> TeamGridScreen::BuildSortMenu() {
	std::vector<TimedAction> entries;
	for (const Order& order : orders) {
		const auto choose = [this, key = order.key] {
			LocalSettings::Instance().teamSort = static_cast<int>(key);
			Refresh();
		};
		entries.push_back({Common::GetKindText(order.key), choose, order.key == CurrentOrder().key});
	}
	return entries;
}

void TeamGridScreen::ShowSortValue(CardCell& cell) const { cell.ShowSortValue(CurrentOrder().shownValue); }

void TeamGridScreen::Leave() {
	leaving = true;
	SaveTeamsAndShow();
}

void TeamGridScreen::OnBack() {
	leaving = true;
	ScreenBase::OnBack();
}

void TeamGridScreen::OnLeave() {
	if (!leaving) DropUnsavedTeams();
}

float TeamGridScreen::TransitionIn() {
	strip->SlideIn();
	return GridListScreen::TransitionIn();
}

float TeamGridScreen::TransitionOut() {
	strip->SlideOut();
	return GridListScreen::TransitionOut();
}

void BuildTeamGrid(TeamGridScreen& screen) {
	screen.backScreen = ScreenId::Team;
	screen.SetListRect(15, 260, 625, 490);
	screen.strip = Prefab("ui/team_strip").Spawn<TeamStripPanel>(screen.Object(), {15, -228, -2});
	screen.strip->endX = 15;
}
