/*
 * Fills the five places of mergeMaterials with cards that the focus card is to take in. A touch
 * writes into those places at once, and ShowSum then works out the whole merge anew from them.
 * Initialize keeps a snapshot of the places; OnBack puts it back, while the side button leaves
 * them as they are. Prepare turns away without a focus card, because Obstacle and ShowSum
 * dereference it.
 */
#include "game/cards/card_pick_screen.h"

#include "game/cards/card_work.h"
#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/ui/card_use.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/list_places.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"

namespace {

// A reference, not a copy: what is assigned through it changes the player's CardWork itself.
std::array<CardPtr, 5>& Places() { return GameServer::Player().Of<CardWork>().mergeMaterials; }

} // namespace

CardPickScreen::CardPickScreen()
	: CardListScreenBase(
		  {SortKey::Rarity, SortKey::Level, SortKey::Number, SortKey::HitPoints, SortKey::Attack,
			  SortKey::Recovery, SortKey::MergeExperience, SortKey::SameSkill},
		  LocalSettings::Instance().materialSort) {
	order = GameServer::CardOrder::Plain;
}

void CardPickScreen::Initialize() {
	CardListScreenBase::Initialize();
	before = Places();
}

// Only the button takes what he has touched.
void CardPickScreen::OnBack() {
	Places() = before;
	CardListScreenBase::OnBack();
}

bool CardPickScreen::Prepare() {
	if (!GameServer::Player().focusCard) {
		ScreenManager::ChangeScreen(ScreenId::CardChoice);
		return true;
	}
	// Where he had scrolled to for another card, somebody else would be under his finger.
	if (GameServer::Player().Of<CardWork>().Materials().empty()) ListPlaces::Of(screenId) = 0;
	const bool ready = CardListScreenBase::Prepare();
	ShowSum();
	return ready;
}

void CardPickScreen::OnShown() {
	// The focus card is one of those counted, so with fewer than two there is nobody to give.
	if (GameServer::Player().profile->cards.Count() < 2)
		DialogPresets::ShowNoticeThenScreen("pick_none", backScreen);
}

std::vector<IconData> CardPickScreen::BuildCardEntries() {
	auto entries = CardListScreenBase::BuildCardEntries();
	const auto isFree = [this](const Card& card) { return Obstacle(card).empty(); };
	// SortToGive regroups the list that the base has sorted, and whatever Obstacle refuses goes to
	// its end.
	countText = CardWork::SortToGive(entries, CardUse::PowerUp, isFree);
	return entries;
}

std::string_view CardPickScreen::Obstacle(const Card& card) const {
	return card.uid == GameServer::Player().focusCard->uid ? "card_grows" : WhyNotFree(card);
}

void CardPickScreen::ConfigureCell(const IconData& entry, CardCell& cell) {
	CardListScreenBase::ConfigureCell(entry, cell);
	cell.tappable = false;
	cell.SetMarker(std::ranges::find(Places(), entry.card) != Places().end());
}

// With places A, -, C, -, - and editSlot 2, a new card finds slot 2 taken and goes into slot 1,
// the first empty one. A touch on C empties slot 2 again and moves nobody else up. When five are
// filled, the search for an empty place ends at end(), which must not be dereferenced: the touch
// is refused and nothing changes.
void CardPickScreen::OnEntryChosen(const IconData& entry, CardCell& cell) {
	CardWork& work = GameServer::Player().Of<CardWork>();
	auto place = std::ranges::find(Places(), entry.card);
	const bool isNew = place == Places().end();
	// The place that was touched is filled first.
	if (isNew)
		place = !Places()[work.editSlot] ? Places().begin() + work.editSlot
										 : std::ranges::find(Places(), nullptr);
	if (place == Places().end()) {
		SoundManager::Se().Play(SoundId::Refused);
		return DialogBuilder::Show(DialogPresets::Notice("pick_full"));
	}
	*place = isNew ? entry.card : nullptr;
	cell.SetMarker(isNew);
	ShowSum();
}

void CardPickScreen::ShowSum() {
	const auto materials = GameServer::Player().Of<CardWork>().Materials();
	const Card& base = *GameServer::Player().focusCard;
	const MergePlan plan(base, materials);
	const int learned = plan.result.Exp() - base.Exp(); // it may be at its last level
	// This text shows while no material is chosen; a base at its full experience gets another one.
	const char* request = base.Exp() < base.MaxExp() ? "merge_tip" : "merge_no_experience";
	const std::string boosts = Card::BoostText(plan.result.boosts - base.boosts);
	SetSideButton2Value(int(materials.size()));
	sum->SetText(materials.empty()
					 ? GameText::Get(AskOrExplain(request))
					 : GameText::Format("pick_sum",
						   {{"count", int(materials.size())}, {"exp", Common::FormatNumber(learned)},
							   {"boosts", boosts.empty() ? "" : ", +" + boosts},
							   {"coins", Common::FormatNumber(plan.price)}}));
}

void BuildCardPickScreen(GameObject& root) {
	auto& screen = root.Add<CardPickScreen>();
	screen.titleKey = "screen_100004";
	screen.backScreen = ScreenId::PowerUp;
	screen.usesInfoBar = screen.usesSideButton2 = true;
	screen.sideKey2 = "pick_done";
	screen.mainSideButton = 2;
	screen.SetListRect(15, 272, 625, 490);
	screen.sum = AddLabel(root, "", screenSize.x / 2, 249, -2, {.size = Look::small + 2});
	screen.sum->fitScaleWidth = 600;
}
