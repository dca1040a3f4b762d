/*
 * Shows the catalogue's monsters as pages, filtered and sorted, with owned, met and unknown ones
 * drawn differently. Order and scroll position lie in the player's OpenPage, so they outlast the
 * screen. Open lends the common filter mask to the book and OnHidden gives the former one back. A
 * change of filter or order scrolls to the top and rebuilds the list through BuildEntries.
 */
#include "game/cards/monster_book_screen.h"

#include "game/cards/monster_book.h"
#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/net/cards.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/item_revealer.h"

#include <array>

namespace {

// Where the book lies open, until the session ends.
struct OpenPage {
	SortKey order = SortKey::Number;
	float position = 0;
	std::optional<int> otherFilter; // of the other lists, while this one shows a single element
};

OpenPage& Page() { return GameServer::Player().Of<OpenPage>(); }

constexpr int newBadge = 5;

} // namespace

void MonsterBookScreen::Open(int element) {
	Page().position = 0;
	// If the book is opened again before it was hidden, the mask is already its own, so the one
	// kept first must not be overwritten.
	if (!Page().otherFilter) Page().otherFilter = FilterPanel::GetMask();
	// Each element has its bit: element 3 gives 1 << 2 = 4, and 0 gives an empty mask.
	FilterPanel::SetMask(element > 0 ? 1 << (element - 1) : 0);
	ScreenManager::ChangeScreen(ScreenId::MonsterBook);
}

bool MonsterBookScreen::Prepare() {
	// The panel is made once. The kept position is set along with it, so a later Prepare doesn't
	// move the list.
	if (!filter) {
		filter = FilterPanel::Create(Object(), 15, 175, [this] {
			SetScrollPosition(0);
			Refresh();
		});
		SetScrollPosition(Page().position);
	}
	return GridListScreen::Prepare();
}

void MonsterBookScreen::OnHidden() {
	Page().position = ScrollPosition();
	// The exchange empties the kept mask, so it is restored once. If Open didn't keep one, the
	// filter stays as it was set here.
	if (const auto filter = std::exchange(Page().otherFilter, {})) FilterPanel::SetMask(*filter);
	GridListScreen::OnHidden();
}

std::vector<IconData> MonsterBookScreen::BuildEntries() {
	SetSortText(Common::GetKindText(Page().order));
	const auto kinds =
		GameServer::FilterCards(GameServer::SortCatalogueCards(Page().order), FilterPanel::GetMask());
	// Counted after the filter, so the bar tells how many of the listed kinds are owned, not of
	// the whole book.
	const auto owned =
		std::ranges::count_if(kinds, [](const CardPtr& card) { return MonsterBook::IsOwned(card->id); });
	found->Show(int(owned), int(kinds.size()), "book_found");

	std::vector<IconData> pages;
	for (const CardPtr& card : kinds) {
		// An unseen monster gives away no card, but its number is still set below, so its page
		// shows which one is missing.
		IconData& page =
			pages.emplace_back(MonsterBook::IsSeen(card->id) ? IconData(card) : IconData(IconData::Unknown));
		page.value = card->bookOrder;
	}
	return pages;
}

void MonsterBookScreen::ConfigureCell(const IconData& page, CardCell& cell) {
	const bool owned = page.card && MonsterBook::IsOwned(page.card->id);
	cell.valueLabel->SetText(
		GameText::Format("book_number", {{"number", page.value}}), owned ? Look::text : Look::quiet);
	cell.valueLabel->SetActive(true);
	if (!page.card) return;
	cell.SetTranslucent(!owned);
	cell.SetTypeShown(Page().order == SortKey::Type || FilterPanel::HasHighGroup());
	cell.cardView->SetBadge(MonsterBook::IsNew(page.card->id) ? newBadge : 0);
	if (!owned) cell.onLongPress = nullptr;
}

// Whom he has only met.
static void TellWhereItLives(const Card& card) {
	const FloorPtr home = GameServer::Catalogue().FindHome(card.id);
	GameText::Values values{{"name", card.Name()}};
	if (home) values.insert(values.end(), {{"floor", home->Name()}, {"stage", home->GetStage()->Name()}});
	DialogBuilder::Show(DialogPresets::Notice(home ? "book_met_home" : "book_met", {}, values));
}

void MonsterBookScreen::OnCellTapped(const IconData& page, CardCell& cell) {
	if (!page.card) return;
	SoundManager::Se().Play(SoundId::Confirm);
	// One that is only met gets a notice and is not marked as read, so it can still become new
	// once it is owned.
	if (!MonsterBook::IsOwned(page.card->id)) return TellWhereItLives(*page.card);
	MonsterBook::SetRead(page.card->id);
	// The list isn't rebuilt here, so the badge has to go by hand.
	cell.cardView->SetBadge(0);
	ItemRevealer::ShowAt(page.card, cell.cardView->Object());
}

std::vector<TimedAction> MonsterBookScreen::BuildSortMenu() {
	std::vector<TimedAction> entries;
	for (const SortKey key : {SortKey::Number, SortKey::Rarity, SortKey::Element, SortKey::Type}) {
		const auto choose = [this, key] {
			Page().order = key;
			SetScrollPosition(0);
			Refresh();
		};
		entries.push_back({Common::GetKindText(key), choose, key == Page().order});
	}
	return entries;
}

void BuildMonsterBookScreen(GameObject& root) {
	auto& screen = root.Add<MonsterBookScreen>();
	screen.titleKey = "screen_30003";
	screen.backScreen = ScreenId::OthersMenu;
	screen.SetListRect(15, 270, 625, 560);
	screen.found = CounterBar::Create(root, {170, 232, 300, 32}, -2);
}
