/*
 * Fills the lucky draw menu with rows and, below them, a panel of the rarest cards to be drawn.
 * Prepare lists the machine, the single and tenfold draws and then element offers in force while
 * there is room. The number of rows sets the list's height, and that in turn decides how much
 * space ShowRarest has. A tap on a paid row goes to AskForPaidDraw, one on the machine changes the
 * screen.
 */
#include "game/shop/offer_menu_screen.h"

#include "game/core/game_text.h"
#include "game/net/game_server.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/lucky_draw.h"
#include "game/ui/pending_purchase.h"
#include "game/ui/scenery.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/card_icon.h"
#include "game/ui/widgets/offer_row.h"

#include <algorithm>
#include <fmt/format.h>
#include <functional>

namespace {

constexpr int many = 10;

// Whose element is certain. Null: none now.
const GameJSON::DrawOffer* ElementOffer() {
	// Comparing addresses keeps only the very record that FindOffer picks for this element, not
	// others with the same one. That works only while the loop goes by reference; with copies
	// nothing would match.
	for (const GameJSON::DrawOffer& offer : GameServer::Player().profile->user.offers)
		if (offer.element > 0 && GameServer::FindOffer(offer.element) == &offer) return &offer;
	return nullptr;
}

constexpr float listTop = 190, rowStep = 128;
// The machine and the two draws always take three rows, so one element offer fits at most.
constexpr std::size_t mostRows = 4;

} // namespace

static std::string NameOf(int element) { return GameText::Get(fmt::format("element_{}", element)); }

// A card whose element is certain.
RowPointer OfferMenuScreen::ElementRow(const GameJSON::DrawOffer& offer) {
	// The element is captured by value, so the row doesn't depend on the profile's offer record
	// when it is tapped.
	auto row = MakeOffer("offer_element", "card", [element = offer.element] { AskForPaidDraw(1, element); });
	row->text = GameText::Format("offer_element", {{"element", NameOf(offer.element)}});
	row->about = GameText::Format("offer_element_until", {{"time", GameText::FormatTimeUntil(offer.end)}});
	row->price = std::to_string(offer.price);
	row->priceIcon = "diamond";
	return row;
}

bool OfferMenuScreen::Prepare() {
	const PlayerState& player = GameServer::Player();
	const auto machine =
		MakeOffer("offer_machine", "draw", [] { ScreenManager::ChangeScreen(ScreenId::DrawMachine); });
	// Without draw points the row simply has no second line.
	if (const int draws = player.profile->DrawPoints(); draws > 0)
		machine->about =
			GameText::Format("offer_machine_points", {{"cards", GameText::FormatCount(draws, "unit_card")}});
	std::vector<RowPointer> offers{machine};
	for (const auto& [key, picture, count] :
		{std::tuple("offer_one", "card", 1), {"offer_ten", "cards", many}}) {
		auto row = MakeOffer(key, picture, [count] { AskForPaidDraw(count); });
		row->price = std::to_string(GameServer::DrawPrice(count));
		row->priceIcon = "diamond";
		// Special prices are looked up for the single draw only; 0 stands for an offer without a
		// certain element.
		const GameJSON::DrawOffer* offer = count == 1 ? GameServer::FindOffer(0) : nullptr;
		if (offer)
			row->about = GameText::Format("offer_one_special",
				{{"usual", player.prices.draw}, {"time", GameText::FormatTimeUntil(offer->end)}});
		// Comes last on purpose: that a tap draws without asking matters more than the special
		// offer's text, which it replaces.
		if (!AsksBeforeDraw(count)) row->about = GameText::Get("offer_at_once");
		offers.push_back(std::move(row));
	}
	for (const GameJSON::DrawOffer& offer : player.profile->user.offers)
		if (offer.element > 0 && GameServer::FindOffer(offer.element) == &offer && offers.size() < mostRows)
			offers.push_back(ElementRow(offer));
	// Three rows end the list at 190 + 384 = 574 and the panel starts at 576; four rows put it at
	// 704.
	const float height = rowStep * float(offers.size());
	SetListRect(15, listTop, 625, height);
	BuildListInPlace(std::move(offers));
	ShowRarest(listTop + height + 2);
	return MenuListScreen::Prepare();
}

void OfferMenuScreen::OnShown() { PendingPurchase::Run(); }

// Those that nothing but a draw brings, if the player is lucky.
void OfferMenuScreen::ShowRarest(float top) {
	constexpr float end = 832, telling = 200;
	// From 576 there are 256 left, enough for names under the icons. From 704 there are only 128,
	// so the icons shrink to 0.8, move up and go without names.
	const bool hasNames = end - top >= telling;
	const float heading = hasNames ? 30 : 21, icons = top + (hasNames ? 110 : 76),
				scale = hasNames ? 1 : 0.8f;
	AddFrame(*panel, "panel", {20, top, 600, std::min(end - top, 220.0f)});
	const GameJSON::DrawOffer* offer = ElementOffer();
	AddLabel(*panel, "", screenSize.x / 2, top + heading, -4, {.size = Look::small, .width = 560})
		.SetText(offer ? GameText::Format("offer_rarest_element", {{"element", NameOf(offer->element)}})
					   : GameText::Get("offer_rarest"));
	constexpr std::size_t most = 5;
	constexpr float step = 116;
	std::vector<CardPtr> rarest;
	for (const master::Monster* monster : master::MonstersToDraw(GameServer::Catalogue().monsters, true))
		rarest.push_back(std::make_shared<Card>(monster->id));
	// Filtered before the list is cut to five. The other way round, an element with few very rare
	// cards could end up with an empty panel.
	if (offer) std::erase_if(rarest, [&](const CardPtr& card) { return card->element != offer->element; });
	// Rarest first; cards of equal rarity keep the order in which they were listed.
	std::ranges::stable_sort(rarest, std::greater(), [](const CardPtr& card) { return card->rarity; });
	if (rarest.size() > most) rarest.resize(most);
	for (std::size_t i = 0; i < rarest.size(); ++i) {
		// Centred for whatever number is left: three cards stand at -116, 0 and 116 from the
		// middle, two at -58 and 58.
		const float x = screenSize.x / 2 + (float(i) - float(rarest.size() - 1) / 2) * step;
		CardIcon& icon = CardIcon::Spawn(rarest[i], panel);
		// Local positions count upwards, so the height is negated here but not for the label
		// below.
		icon.Object().SetLocalPosition({x, -icons, -4});
		icon.Object().SetLocalScale({scale, scale, 1});
		if (!hasNames) continue;
		AddLabel(*panel, "", x, icons + 56, -4,
			{.size = 16, .colour = Look::quiet, .anchor = Anchor::Upper, .width = step - 4, .wraps = true})
			.SetText(rarest[i]->Name());
	}
}

void BuildOfferMenuScreen(GameObject& root) {
	auto& screen = root.Add<OfferMenuScreen>();
	screen.titleKey = "screen_50011";
	screen.backScreen = ScreenId::Shop;
	screen.rowPrefab = "row/offer";
	// ShowRarest draws into this part, so it has to exist before Prepare runs.
	screen.panel = AddPart(root, "rarest");
	AddBackground(root, 11);
}
