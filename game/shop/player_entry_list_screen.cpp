/*
 * Lists the diamond packs on sale, with refused purchases above them, and takes the player through
 * buying one. A tap goes to Ask, its confirmation to Buy, and a success changes to the diamonds
 * screen, where OnShown reports the purchase. The amount bought travels in the player state,
 * because it has to outlast the change of screen. If something he lacked diamonds for led him
 * here, returnAction holds the way back, and both the notice and the back button follow it.
 */
#include "game/shop/player_entry_list_screen.h"

#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/core/time_window.h"
#include "game/net/game_server.h"
#include "game/shop/diamond_purchase.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/game_main.h"
#include "game/ui/requests.h"
#include "game/ui/scenery.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/offer_row.h"

#include <algorithm>
#include <fmt/format.h>

namespace {

constexpr int pictures = 5; // of ever larger heaps

// What he has just bought, until he is back in the shop, where he reads of it.
struct Bought {
	int diamonds = 0;
};

std::string DiamondsText(int count) { return GameText::FormatCount(count, "unit_diamond"); }

// Without an end for most packs; the server tells of the others.
TimeWindow SaleOf(const ShopOffer& offer) {
	// Matched by product; the first option with the same one decides.
	for (const auto& option : GameServer::Player().profile->user.shop.options)
		if (option.product == offer.product) return {option.start, option.end};
	return {};
}

// To what he needs them for, if that has led him here.
void Return() {
	// Emptied before it is called, so it runs once only and may itself set a new one.
	if (const Fn go = std::exchange(GameServer::Player().returnAction, {})) go();
}

} // namespace

bool PlayerEntryListScreen::Prepare() {
	// During a battle there is no header or menu to lead him elsewhere, and the list takes their
	// room down to 20 above the edge.
	usesHeader = usesMenu = !GameServer::Player().inBattle;
	if (!usesMenu) listRect.height = screenSize.y - listRect.y - 20;
	const PublisherService& publisher = PublisherService::Instance();
	std::vector<RowPointer> entries;
	for (const std::string& number : publisher.RefusedPurchases()) {
		auto row = MakeOffer("purchase_refused_row", "about", [number] {
			SoundManager::Se().Play(SoundId::Confirm);
			DiamondPurchase::ShowRefusal(number);
		});
		row->about = GameText::Format("purchase_refused_row_about", {{"number", number}});
		entries.push_back(std::move(row));
	}
	// Where paying isn't possible the packs are left out, but refusals are still listed.
	const auto offers = publisher.CanPay() ? publisher.Offers() : std::vector<ShopOffer>();
	int picture = 0;
	for (const ShopOffer& offer : offers) {
		const TimeWindow sale = SaleOf(offer);
		if (!sale.IsOpen()) continue;
		auto row = std::make_shared<OfferRecord>();
		// The pack's diamonds include the extra ones. Of 120 with 20 extra, the row names 100 and
		// shows the 20 apart, in the price field, while the money price goes into the about line.
		row->text = DiamondsText(offer.diamonds - offer.extra);
		if (sale.end == 0) ++picture; // one that passes takes none away from the others
		// A passing offer listed first still has count 0 and gets picture 1; from the fifth
		// lasting pack on, it stays at 5.
		row->icon = fmt::format("diamonds_{}", std::clamp(picture, 1, pictures));
		row->about = offer.price;
		if (sale.end > 0) {
			const std::string time = GameText::FormatTimeUntil(sale.end);
			row->about = GameText::Format("purchase_until", {{"price", offer.price}, {"time", time}});
		}
		if (offer.extra > 0) row->price = GameText::Format("purchase_extra", {{"count", offer.extra}});
		row->onTap = [offer] { Ask(offer); };
		entries.push_back(std::move(row));
	}
	nothing->SetVisible(entries.empty());
	BuildListInPlace(std::move(entries));
	return MenuListScreen::Prepare();
}

void PlayerEntryListScreen::OnShown() {
	// Read and reset in one step, so coming back to this screen later doesn't show the notice
	// again.
	const int diamonds = std::exchange(GameServer::Player().Of<Bought>().diamonds, 0);
	if (diamonds == 0) return;
	DialogBuilder::Show(DialogPresets::Notice("purchase_done", Return,
		{{"sum", DiamondsText(diamonds)},
			{"diamonds", Common::FormatNumber(GameServer::Player().profile->Diamonds())}}));
}

void PlayerEntryListScreen::OnBack() {
	// Without a way back the usual one applies. Otherwise Return takes it, and the sound has to be
	// played here.
	if (!GameServer::Player().returnAction) return MenuListScreen::OnBack();
	SoundManager::Se().Play(SoundId::Back);
	Return();
}

void PlayerEntryListScreen::Ask(const ShopOffer& offer) {
	SoundManager::Se().Play(SoundId::Confirm);
	// One set of values serves both questions; the plain one is asked when there are no extra
	// diamonds.
	const GameText::Values values{{"base", DiamondsText(offer.diamonds - offer.extra)},
		{"extra", offer.extra}, {"sum", DiamondsText(offer.diamonds)}, {"price", offer.price},
		{"note", offer.isPretend ? GameText::Get("pretend_note") : ""}};
	DialogBuilder::Show(DialogPresets::Confirm(
		offer.extra > 0 ? "purchase_ask_extra" : "purchase_ask", [offer] { Buy(offer); }, {}, values));
}

void PlayerEntryListScreen::Buy(const ShopOffer& offer) {
	// Fits Buy to what SendThenChangeScreen expects, a function that takes only the two outcomes.
	// The offer is copied, as the answer can come long after the row was tapped.
	const auto buy = [offer](auto done, auto failed) { DiamondPurchase::Buy(offer, done, failed); };
	SendThenChangeScreen(buy, "purchase_failed", [offer] {
		// Set before the change of screen, since OnShown there looks for it.
		GameServer::Player().Of<Bought>().diamonds = offer.diamonds;
		ScreenManager::ChangeScreen(ScreenId::Diamonds);
	});
}

void BuildPlayerEntryListScreen(GameObject& root) {
	auto& screen = root.Add<PlayerEntryListScreen>();
	screen.titleKey = "screen_50010";
	screen.backScreen = ScreenId::Shop;
	screen.rowPrefab = "row/offer";
	screen.SetListRect(15, 190, 625, 640);
	// Prepare shows or hides this label without a check, so it has to be set here.
	screen.nothing =
		AddLabel(root, "purchase_nothing", screenSize.x / 2, 440, -10, {.width = 500, .wraps = true});
	AddBackground(root, 2);
}
