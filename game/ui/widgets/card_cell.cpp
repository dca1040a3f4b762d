/*
 * Fills a list square from an IconData, either with a card and its marks or with a numbered
 * picture. SetData clears what the cell showed before, shows the new content and then lets the
 * data's own callback adjust it. Which marks a card gets depends on the screen that is current at
 * that moment. The value under the picture is emptied by SetData, so ShowSortValue has to come
 * after it.
 */
#include "game/ui/widgets/card_cell.h"

#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/net/game_server.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/look.h"
#include "game/ui/widgets/status_header.h"

#include <algorithm>
#include <array>
#include <fmt/format.h>

namespace {

// Numbered pictures.
constexpr int moreRoom = 25, unknown = 26, reward = 27;

// Where elements and team marks help to choose.
constexpr std::array<int, 8> markScreens{ScreenId::CardList, ScreenId::CardSelect, ScreenId::CardChoice,
	ScreenId::CardPick, ScreenId::TeamEdit, ScreenId::MemberPick, ScreenId::FirstChoice,
	ScreenId::MonsterBook};

constexpr int newBadge = 5;

constexpr Colour levelColour{1, 1, 0.321f, 1}, valueColour{0.275f, 1, 1, 1};

// Asked while the cell is being filled: a later change of screen doesn't touch the marks until
// SetData runs again.
bool ShowsMarks() {
	return std::ranges::find(markScreens, ScreenManager::CurrentScreenKind()) != markScreens.end();
}

} // namespace

// These two kinds make a card out of the number. With the others the card stays empty here, and
// the cell falls back on a picture.
IconData::IconData(Kind kind, int value) : kind(kind), value(value) {
	if (kind == CardOfKind || kind == RewardCard) card = std::make_shared<Card>(value);
}

void CardCell::Enable() {
	enabled = true;
	body->SetActive(true);
	Object().Get<BoxCollider>()->SetEnabled(true);
}

void CardCell::SetData(IconData next) {
	data = std::move(next);
	Enable();
	// Needs the new data, since it looks at data.card, and must come before ShowCard, which
	// switches marks and the note on again.
	ResetMarks();
	valueLabel->SetText("");
	// A cell that is filled again would otherwise still open the details of its former card.
	onLongPress = nullptr;
	cardView->SetActive(bool(data.card));
	if (data.card) ShowCard(data.card);

	switch (data.kind) {
	case IconData::EmptySlot:
	case IconData::Unknown: picture->SetKind(unknown); break;
	case IconData::MoreRoom: picture->SetKind(moreRoom); break;
	case IconData::Reward: picture->SetKind(reward); break;
	case IconData::Picture: picture->SetKind(data.value); break;
	default: picture->SetKind(0);
	}
	picture->Object().Get<BoxCollider>()->SetEnabled(false); // the cell takes the taps
	// Comes last, so that whatever the callback sets on the cell stays.
	if (data.onShown) data.onShown(data, *this);
}

void CardCell::ShowCard(CardPtr card) {
	cardView->SetCard(card);
	cardView->Object().Get<BoxCollider>()->SetEnabled(false); // the cell takes the taps
	// SetCard has just set this action. It asks the icon for its card when it runs, not now.
	onLongPress = cardView->onClick;                          // and shows the details when it is held
	const bool marks = ShowsMarks(), inTeam = card->IsInTeamSet();
	favourite->SetEnabled(card->IsMarked1());
	teamMark->SetEnabled(marks && inTeam);
	teamMark->Show(card->IsProfileCard() ? "badge_2" : "badge_1");
	// A card in a team shows the team mark and never the badge for new ones; 0 hides the badge.
	cardView->SetBadge(marks && !inTeam && StatusHeader::IsNew(*card) ? newBadge : 0);
	const int screen = ScreenManager::CurrentScreenKind();
	const bool isMaterial = screen == ScreenId::CardPick || screen == ScreenId::PowerUp;
	familyMark->SetEnabled(isMaterial && GameServer::Player().IsLinked(*card));
	// ResetMarks has emptied the note, so a card without boosts shows none.
	if ((isMaterial || screen == ScreenId::CardSelect) && card->boosts > 0)
		SetNote(GameText::FormatCount(card->boosts, "card_boost"), Look::accent);
	subElement->SetEnabled(marks && card->subElement > 0); // the frame shows the first
	if (subElement->IsEnabled()) subElement->Show(fmt::format("element_{}", card->subElement));
}

void CardCell::ResetMarks() {
	for (const Ref<Sprite>& mark : {subElement, favourite, teamMark, typeMark, marker, familyMark})
		mark->SetEnabled(false);
	selectable = tappable = true;
	SetNote("");
	SetSelected(false);
	// This writes the whole colour of face and frame, so it ends translucency too.
	if (data.card) SetDarkened(false);
}

void CardCell::ShowSortValue(Value which) {
	valueLabel->SetActive(which != Value::None);
	// Without a card the label keeps the empty text from SetData.
	if (!data.card) return;
	const Card& card = *data.card;
	const auto show = [&](int value, Colour colour) {
		valueLabel->SetText(Common::FormatNumber(value), colour);
	};
	switch (which) {
	case Value::Level: {
		// A card that can't go beyond level 1 is at its highest from the start and isn't picked
		// out by colour.
		const bool highest = card.maxLevel > 1 && card.Level() >= card.maxLevel;
		return valueLabel->SetText(GameText::Format("card_level", {{"level", card.LevelText()}}),
			highest ? levelColour : Look::text);
	}
	case Value::HitPoints: return show(card.Stat1(), Look::good);
	case Value::Attack: return show(card.Stat2(), Look::good);
	case Value::Recovery: return show(card.Stat3(), Look::good);
	case Value::SalePrice: return show(card.ValueB(), levelColour);
	case Value::MergeExperience: return show(card.ValueAWithBonus(), valueColour);
	case Value::Rarity:
		return valueLabel->SetText(GameText::Format("card_rarity", {{"rarity", card.rarity}}), valueColour);
	case Value::None: valueLabel->SetText("");
	}
}

void CardCell::SetTranslucent(bool on) { cardView->SetTranslucent(on); }

void CardCell::SetDarkened(bool on) { cardView->SetDarkened(on); }

void CardCell::SetMarker(bool on) { marker->SetEnabled(on); }

void CardCell::SetSelected(bool on) { selection->SetEnabled(on); }

void CardCell::SetTypeShown(bool on) {
	// Without a card the type is 0, which lies outside 1 to 9 and hides the sign.
	const int type = data.card ? data.card->racialType : 0;
	typeMark->SetEnabled(on && type >= 1 && type <= 9);
	if (typeMark->IsEnabled()) typeMark->Show(fmt::format("race_{}", type));
}

void CardCell::SetNote(std::string text, Colour colour) {
	notePlate->SetEnabled(!text.empty());
	// The plate follows the text up to the width at which the label is limited: with a limit of
	// 80, a text of 50 gives 68 and one of 120 gives 98. It is measured before the text is moved
	// away below.
	notePlate->size.x = std::min(noteLabel->MeasureWidth(text), noteLabel->fitScaleWidth) + 2 * noteMargin;
	noteLabel->SetText(std::move(text), colour);
}
