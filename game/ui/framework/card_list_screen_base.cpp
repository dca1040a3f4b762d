/*
 * Shows the player's cards as a sorted, filtered grid and decides what a touch on one does.
 * Prepare builds the filter panel once and then the grid; BuildEntries fetches the sorted and
 * filtered cards, and ConfigureCell dresses each cell. Obstacle ties it together: the same answer
 * moves a card to the end, darkens its cell and turns a touch into a notice. A change of order or
 * filter goes through Refresh and then ShowCount, which reads the entries that Refresh has just
 * built.
 */
#include "game/ui/framework/card_list_screen_base.h"

#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/list_places.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/touch_router.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/status_header.h"

#include <algorithm>

namespace {

// Under each card stands what the list is sorted by.
CardCell::Value ShownValue(SortKey key) {
	using enum CardCell::Value;
	switch (key) {
	case SortKey::HitPoints: return HitPoints;
	case SortKey::Attack: return Attack;
	case SortKey::Recovery: return Recovery;
	case SortKey::SalePrice: return SalePrice;
	case SortKey::MergeExperience:
	case SortKey::SameSkill: return MergeExperience;
	case SortKey::Rarity: return Rarity;
	default: return Level;
	}
}

} // namespace

bool TeamEdit::Toggle(int cardId) {
	if (const auto place = std::ranges::find(ids, cardId); place != ids.end()) {
		*place = -1;
		// With 5, 7, 9 and compact, taking out 5 gives 7, 9, -1; without it the gap stays in front
		// and the next card fills it.
		if (compact) std::rotate(place, place + 1, ids.end());
		return true;
	}
	const auto empty = std::ranges::find_if(ids, [](int id) { return id < 1; });
	if (empty == ids.end()) return false;
	*empty = cardId;
	return true;
}

bool CardListScreenBase::Prepare() {
	// Prepare may be called again each frame, so the parts are made only once. The label has to
	// exist before the grid is built, as BuildEntries writes to it.
	if (!filter) {
		filter = FilterPanel::Create(Object(), 15, 175, [this] {
			Refresh();
			ShowCount();
		});
		emptyLabel = AddLabel(
			Object(), "", screenSize.x / 2, 440, -2, {.colour = Look::quiet, .width = 500, .wraps = true});
		// Set before there is a list, this becomes the offset at which the first one is built.
		if (keepsPlace) SetScrollPosition(ListPlaces::Of(screenId));
		// The order that he chose for another card may show him nothing now.
		if (!HasAnyToChoose()) {
			const SortKey chosen = GetSortMode();
			SetSortMode(sortModes.front());
			// If the first order shows nothing either, his own choice is put back.
			if (!HasAnyToChoose()) SetSortMode(chosen);
		}
	}
	const bool ready = GridListScreen::Prepare();
	ShowCount();
	return ready;
}

// A filter may have been chosen on another screen, and some orders leave others out.
void CardListScreenBase::ShowCount() {
	if (!infoBar) return;
	const CardCollection& box = GameServer::Player().profile->cards;
	const int shown = int(std::ranges::count_if(entries, [](auto& entry) { return bool(entry.card); }));
	// The plain count is also used when nothing is shown though no filter is on; 12 shown of 40
	// gets the filtered text instead.
	if (shown == box.Count() || (shown == 0 && !FilterPanel::IsActive())) {
		const bool areTeamsFirst =
			order == GameServer::CardOrder::TeamFirst && GameServer::RanksBeforeTeams(GetSortMode()) == 0;
		const char* text = areTeamsFirst ? "card_box_teams_first" : countText;
		return infoBar->SetText(GameText::Format(text, {{"count", box.Count()}, {"limit", box.limit}}));
	}
	const auto isNew = [](const CardPtr& card) { return card && StatusHeader::IsNew(*card); };
	const auto isNewInBox = [&](const auto& entry) { return isNew(entry.second); };
	// New cards in the box less those in the list: 5 and 3 leave 2 hidden.
	const int hidden = int(std::ranges::count_if(box.cards, isNewInBox)) -
					   int(std::ranges::count_if(entries, isNew, &IconData::card));
	const GameText::Values values{{"count", shown}, {"all", box.Count()}, {"new", hidden}};
	const bool hidesNew = hidden > 0 && FilterPanel::IsActive();
	infoBar->SetText(GameText::Format(hidesNew ? "card_box_hides_new" : "card_box_filtered", values));
}

bool CardListScreenBase::HasAnyToChoose() {
	return std::ranges::any_of(BuildCardEntries(),
		[this](const IconData& entry) { return entry.card && Obstacle(*entry.card).empty(); });
}

void CardListScreenBase::OnHidden() {
	if (keepsPlace) ListPlaces::Of(screenId) = ScrollPosition();
	GridListScreen::OnHidden();
}

// Sorting

SortKey CardListScreenBase::GetSortMode() const {
	const auto stored = SortKey(mode.Get());
	// An order stored but not offered here counts as the first one and isn't overwritten. There
	// must be at least one order.
	return std::ranges::find(sortModes, stored) == sortModes.end() ? sortModes.front() : stored;
}

void CardListScreenBase::SetSortMode(SortKey key) { mode = int(key); }

std::vector<TimedAction> CardListScreenBase::BuildSortMenu() {
	std::vector<TimedAction> entries;
	for (const SortKey key : sortModes) {
		const auto choose = [this, key] {
			SetSortMode(key);
			// Refresh keeps the present offset, so the list is sent to its top first.
			SetScrollPosition(0);
			Refresh();
			ShowCount();
		};
		entries.push_back({Common::GetKindText(key), choose, key == GetSortMode()});
	}
	return entries;
}

// Entries

std::vector<IconData> CardListScreenBase::BuildEntries() {
	SetSortText(Common::GetKindText(GetSortMode()));
	std::vector<IconData> shown = BuildCardEntries();
	const bool anyCard = std::ranges::any_of(shown, [](const IconData& entry) { return bool(entry.card); });
	emptyLabel->SetText(
		anyCard ? "" : GameText::Get(FilterPanel::IsActive() ? "cards_filtered" : "cards_none"));
	return shown;
}

std::vector<IconData> CardListScreenBase::BuildCardEntries() {
	auto cards = GameServer::FilterCards(GameServer::SortCards(GetSortMode(), order), FilterPanel::GetMask());
	// Stable, so that both groups keep the chosen order: A, a blocked B and C become A, C, B.
	std::ranges::stable_partition(cards, [this](const CardPtr& card) { return Obstacle(*card).empty(); });
	return {cards.begin(), cards.end()};
}

std::string_view CardListScreenBase::WhyNotFree(const Card& card) {
	// The first reason that fits is the one told: a favourite in a team is reported as in the
	// team.
	return card.IsInTeamSet()     ? "card_in_team"
		   : card.IsProfileCard() ? "card_shown"
		   : card.IsMarked1()     ? "card_favourite"
								  : "";
}

const char* CardListScreenBase::AskOrExplain(const char* request) const {
	const auto isFree = [&](const CardPtr& card) { return card && Obstacle(*card).empty(); };
	// What is listed is asked first, then the whole box: a free card that the filter or the order
	// holds back gives another text than a box with none.
	if (std::ranges::any_of(entries, isFree, &IconData::card)) return request;
	const bool areOthers = std::ranges::any_of(
		GameServer::Player().profile->cards.cards, [&](const auto& entry) { return isFree(entry.second); });
	return areOthers ? "cards_none_shown" : "cards_all_kept";
}

void CardListScreenBase::ConfigureCell(const IconData& entry, CardCell& cell) {
	// The cell may have served a blocked card before.
	cell.selectable = cell.tappable = true;
	if (!entry.card) return;
	cell.ShowSortValue(ShownValue(GetSortMode()));
	cell.SetTypeShown(GetSortMode() == SortKey::MergeExperience || FilterPanel::IsActive());
	const std::string_view obstacle = Obstacle(*entry.card);
	if (obstacle.empty()) return;
	cell.selectable = false;
	cell.SetDarkened(true);
	cell.valueLabel->SetText(GameText::Get(std::string(obstacle) + "_title"), Look::accent);
}

// Touches

void CardListScreenBase::OnCellTapped(const IconData& entry, CardCell& cell) {
	// A blocked card ends here, even while a team is changed.
	if (entry.card && !cell.selectable) {
		SoundManager::Se().Play(SoundId::Refused);
		return DialogBuilder::Show(DialogPresets::Notice(
			Obstacle(*entry.card), {}, {{"team", GameServer::Player().TeamOf(*entry.card)}}));
	}
	if (TeamEdit& team = GameServer::Player().Of<TeamEdit>(); team.on) {
		// A full team leaves Toggle false and the sound unplayed, but OnTeamEditTapped is told of
		// the touch all the same.
		if (entry.card && cell.tappable && team.Toggle(entry.card->uid))
			SoundManager::Se().Play(SoundId::Confirm);
		return OnTeamEditTapped(entry, cell);
	}
	// A double click would take back what it has just chosen.
	const int uid = entry.card ? entry.card->uid : 0;
	// The uid is stored even when the touch is then dropped. Places without a card count as 0 and
	// are never held back.
	if (std::exchange(touchedLast, uid) == uid && uid != 0 && TouchRouter::IsHasty()) return;
	SoundManager::Se().Play(SoundId::Confirm);
	if (entry.card && cell.tappable)
		OpenCardMenu(entry, cell);
	else
		OnEntryChosen(entry, cell);
}

void CardListScreenBase::OpenCardMenu(const IconData& entry, CardCell& cell) {
	PopupMenu::Show(CardMenuTitle(*entry.card), entry.card, BuildCardMenu(entry, cell));
}

std::vector<PopupMenuItem> CardListScreenBase::BuildCardMenu(const IconData& entry, CardCell& cell) {
	std::vector<PopupMenuItem> items{
		{GameText::Get("card_choose"), [this, entry, &cell] { OnEntryChosen(entry, cell); }}};
	if (!(GameServer::TutorialActive() && screenId == ScreenId::FirstChoice))
		items.push_back({GameText::Get("card_details"), [&cell] { ShowDetails(cell); }, false});
	return items;
}

void CardListScreenBase::ShowDetails(const CardCell& cell) {
	if (cell.onLongPress) cell.onLongPress();
}
