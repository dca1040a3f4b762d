/*
 * Shows the player's cards, either as his whole box or as a question which card should grow. The
 * question is not a flag of its own: it follows from the screen's id or from the order CanLevelUp,
 * so changing the order also starts or ends it. The order used before is kept in the local
 * settings and put back at the end. A chosen card becomes the focus of CardWork before the next
 * screen opens.
 */
#include "game/cards/card_list_screen.h"

#include "game/cards/card_work.h"
#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/ui/card_box.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/widgets/status_header.h"

namespace {

// The focus is set first, as it is how the next screen learns which card is meant.
void PowerUp(const CardPtr& card) {
	GameServer::Player().Of<CardWork>().Focus(card);
	ScreenManager::ChangeScreen(ScreenId::PowerUp);
}

} // namespace

CardListScreen::CardListScreen()
	: CardListScreenBase(
		  {SortKey::Rarity, SortKey::Level, SortKey::Favourites, SortKey::Number, SortKey::HitPoints,
			  SortKey::Attack, SortKey::Recovery, SortKey::CanLevelUp, SortKey::CanEvolve},
		  LocalSettings::Instance().cardSort) {}

// On CardChoice and FirstChoice this holds whatever the order; on other screens it depends on the
// order alone.
bool CardListScreen::IsSelecting() const {
	return screenId == ScreenId::CardChoice || screenId == ScreenId::FirstChoice ||
		   GetSortMode() == SortKey::CanLevelUp;
}

std::string_view CardListScreen::Obstacle(const Card& card) const {
	// A card whose highest level is 1 can't be powered up. It is ruled out just while the player
	// is asked for one, with the key of the text that says why.
	return IsSelecting() && card.maxLevel == 1 ? "card_never_grows" : "";
}

void CardListScreen::Initialize() {
	// Whoever comes back from elsewhere finds his box, not an old question.
	if (ScreenManager::CurrentScreenKind() != ScreenId::CardList) EndSelection();
	// Asked after the selection may have ended above, since IsSelecting depends on the order.
	// During the question neither side button is offered.
	usesSideButton1 = usesSideButton2 = !IsSelecting();
	if (IsSelecting()) titleKey = "cards_who_grows";
	CardListScreenBase::Initialize();
}

bool CardListScreen::Prepare() {
	StatusHeader::MarkCardsSeen();
	keepsPlace = !IsSelecting(); // a question begins at its top
	return CardListScreenBase::Prepare();
}

// The selection mode ends with the choice, and the order before it comes back.
void CardListScreen::EndSelection() {
	// Does nothing under another order, so it can be called without asking first.
	if (GetSortMode() == SortKey::CanLevelUp)
		SetSortMode(SortKey(LocalSettings::Instance().cardSortNormal.Get()));
}

void CardListScreen::SetSortMode(SortKey key) {
	// CanLevelUp is left out, or the order to come back to would be lost. From Rarity, the first
	// side button changes the order to CanLevelUp while cardSortNormal stays Rarity, and
	// EndSelection returns to it.
	if (key != SortKey::CanLevelUp) LocalSettings::Instance().cardSortNormal = int(key);
	CardListScreenBase::SetSortMode(key);
}

void CardListScreen::OnBack() {
	// Only a question asked within the box itself is undone here, by loading the box again. The
	// other screens go back in the usual way.
	if (screenId != ScreenId::CardList || !IsSelecting()) return CardListScreenBase::OnBack();
	SoundManager::Se().Play(SoundId::Back);
	EndSelection();
	ScreenManager::ChangeScreen(ScreenId::CardList);
}

void CardListScreen::OnSideButton1() {
	// The order is set before the screen loads again, because Initialize reads it. Coming from
	// CardList itself, Initialize doesn't end the selection.
	SetSortMode(SortKey::CanLevelUp);
	ScreenManager::ChangeScreen(ScreenId::CardList);
}

void CardListScreen::OnSideButton2() { ScreenManager::ChangeScreen(ScreenId::CardSelect); }

std::vector<TimedAction> CardListScreen::BuildSortMenu() {
	auto entries = CardListScreenBase::BuildSortMenu();
	// Entries are recognised by their text, so the same text has to be used here as for building
	// the menu.
	std::erase_if(entries, [](const TimedAction& entry) {
		return entry.text == Common::GetKindText(SortKey::CanLevelUp); // has a button of its own
	});
	return entries;
}

std::vector<IconData> CardListScreen::BuildCardEntries() {
	auto entries = CardListScreenBase::BuildCardEntries();
	// Free places make sense for the whole box alone, not for a question, a filtered list or the
	// cards that can evolve.
	if (IsSelecting() || GetSortMode() == SortKey::CanEvolve || FilterPanel::IsActive()) return entries;
	const CardCollection& box = GameServer::Player().profile->cards;
	// With 45 cards and a limit of 50 this adds five empty entries; a box over its limit gets
	// none.
	for (int place = box.Count(); place < box.limit; ++place) entries.emplace_back();
	if (box.limit < master::largestCardBox && !GameServer::TutorialActive())
		entries.emplace_back(IconData::MoreRoom);
	return entries;
}

void CardListScreen::ConfigureCell(const IconData& entry, CardCell& cell) {
	CardListScreenBase::ConfigureCell(entry, cell);
	// Set after the base has filled the cell, so that it has the last word: during a question,
	// just FirstChoice leaves cells open to a tap.
	if (IsSelecting()) cell.tappable = screenId == ScreenId::FirstChoice;
	if (!entry.card) return;
	const bool isReady = entry.card->HasEvolveMaterials();
	const bool canPay = entry.card->EvolveValue() <= GameServer::Player().profile->user.coins;
	// The note needs both materials and coins. A card that lacks coins alone loses the note but is
	// not darkened below.
	if (isReady && canPay && !IsSelecting()) cell.SetNote(GameText::Get("card_evolve"), Look::accent);
	if (isReady || GetSortMode() != SortKey::CanEvolve) return;
	cell.SetDarkened(true);
	cell.valueLabel->SetText(GameText::Get("card_cannot_evolve"), Look::accent);
}

void CardListScreen::OnEntryChosen(const IconData& entry, CardCell&) {
	if (entry.card) {
		// The old order is put back before leaving, so the player doesn't find the question again
		// when he returns.
		EndSelection();
		PowerUp(entry.card);
	}
	// The screen is loaded again after enlarging, so that the new free places appear.
	if (entry.kind == IconData::MoreRoom)
		CardBox::Enlarge([] { ScreenManager::ChangeScreen(ScreenId::CardList); });
}

std::vector<PopupMenuItem> CardListScreen::BuildCardMenu(const IconData& entry, CardCell& cell) {
	if (screenId == ScreenId::FirstChoice) return CardListScreenBase::BuildCardMenu(entry, cell);
	// A copy of the pointer, as the menu's actions run after this method has returned. The entry
	// must have a card: it is used without a check.
	const CardPtr card = entry.card;
	std::vector<PopupMenuItem> items;
	if (card->maxLevel > 1) items.push_back({GameText::Get("card_power_up"), [card] { PowerUp(card); }});
	if (card->CanEvolve()) {
		const bool isGrown = card->Level() >= card->maxLevel;
		const auto evolve = [card] {
			GameServer::Player().Of<CardWork>().Focus(card);
			ScreenManager::ChangeScreen(ScreenId::Evolution);
		};
		// A card at its highest level gets evolving as the first item, as it has no more levels to
		// gain; others find it after powering up.
		items.insert(isGrown ? items.begin() : items.end(), {GameText::Get("card_evolve"), evolve});
	}
	items.push_back({GameText::Get("card_details"), [&cell] { ShowDetails(cell); }, false});
	const bool isFavourite = card->IsMarked1();
	// The mark is read while the menu is built, so text and action agree: a marked card offers to
	// take the mark away and does so.
	items.push_back({GameText::Get(isFavourite ? "card_unmark" : "card_mark"), [this, card, isFavourite] {
						 card->SetMarked1(!isFavourite);
						 Refresh();
					 }});
	return items;
}

void BuildCardListScreen(GameObject& root) {
	auto& screen = root.Add<CardListScreen>();
	screen.titleKey = "screen_100001";
	screen.backScreen = ScreenId::AreaMap;
	screen.usesInfoBar = true;
	screen.sideKey1 = "card_power_up";
	screen.sideKey2 = "card_box_sell";
	screen.SetListRect(15, 240, 625, 520);
}
