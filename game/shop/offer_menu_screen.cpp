#include "game/shop/offer_menu_screen.h"

#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/core/local_settings.h"
#include "game/core/prefs_store.h"
#include "game/net/game_server.h"
#include "game/shop/pending_purchase.h"
#include "game/ui/card_box.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/lucky_draw.h"
#include "game/ui/scenery.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/card_icon.h"
#include "game/ui/widgets/offer_row.h"
#include "game/ui/widgets/toggles.h"

#include <algorithm>
#include <functional>

namespace {

constexpr int many = 10;

// Whoever wants no question today is asked again tomorrow.
class Question {
public:
	explicit Question(int count)
		: setting(count == 1 ? LocalSettings::Instance().skipConfirmOne
							 : LocalSettings::Instance().skipConfirmTen),
		  day(count == 1 ? "no_question_one" : "no_question_ten") {}

	bool IsSkipped() const { return setting && PrefsStore::GetInt(day, 0) == Today(); }
	void Skip(bool on) const {
		setting = on;
		PrefsStore::SetInt(day, on ? Today() : 0);
	}

private:
	static int Today() { return Common::GetServerUnixTime() / (24 * 3600); }

	LocalSettings::Value<bool>& setting;
	const char* const day;
};

std::string CardsText(int count) { return GameText::FormatCount(count, "unit_card"); }
std::string DiamondsText(int count) { return GameText::FormatCount(count, "unit_diamond"); }

} // namespace

bool OfferMenuScreen::Prepare() {
	const PlayerState& player = GameServer::Player();
	const auto machine =
		MakeOffer("offer_machine", "draw", [] { ScreenManager::ChangeScreen(ScreenId::DrawMachine); });
	machine->count = player.profile->DrawPoints();
	std::vector<RowPointer> offers{machine};
	for (const auto& [key, picture, count] :
		{std::tuple("offer_one", "card", 1), {"offer_ten", "cards", many}}) {
		auto row = MakeOffer(key, picture, [count] { Ask(count); });
		row->price = std::to_string(count * player.prices.draw);
		row->priceIcon = "diamond";
		offers.push_back(std::move(row));
	}
	BuildListInPlace(std::move(offers));
	ShowRarest();
	return MenuListScreen::Prepare();
}

void OfferMenuScreen::OnShown() { PendingPurchase::Resume(); }

// Those that nothing but a draw brings, if the player is lucky.
void OfferMenuScreen::ShowRarest() {
	constexpr std::size_t most = 5;
	constexpr float step = 116;
	std::vector<CardPtr> rarest;
	for (const master::Monster* monster : master::MonstersToDraw(GameServer::Catalogue().monsters, true))
		rarest.push_back(std::make_shared<Card>(monster->id));
	std::ranges::stable_sort(rarest, std::greater(), [](const CardPtr& card) { return card->rarity; });
	if (rarest.size() > most) rarest.resize(most);
	for (std::size_t i = 0; i < rarest.size(); ++i) {
		const float x = screenSize.x / 2 + (float(i) - float(rarest.size() - 1) / 2) * step;
		CardIcon::Spawn(rarest[i], panel).Object().SetLocalPosition({x, -694, -4});
		AddLabel(*panel, "", x, 750, -4,
			{.size = 16, .colour = Look::quiet, .anchor = Anchor::Upper, .width = step - 4, .wraps = true})
			.SetText(rarest[i]->Name());
	}
}

void OfferMenuScreen::Ask(int count) {
	const PlayerState& player = GameServer::Player();
	const int price = count * player.prices.draw, diamonds = player.profile->Diamonds();
	if (!PendingPurchase::CanPay(price, ScreenId::Offers, [count] { Ask(count); })) return;
	if (!CardBox::HasRoomFor(count, ScreenId::Offers)) return;
	const auto draw = [count] { SendDraw(GameServer::DrawKind::Paid, count); };
	if (Question(count).IsSkipped()) return draw();

	DialogBuilder box = DialogPresets::Confirm("draw_confirm", draw, {},
		{{"cards", CardsText(count)}, {"price", DiamondsText(price)}, {"balance", DiamondsText(diamonds)}});
	// It waits out of view until the dialog takes it in.
	CheckBox& skip = AddCheckBox(*UiCamera::RootTransform(), "offer_no_question", 0, 5000, 0);
	skip.onChanged = [count](bool on) { Question(count).Skip(on); };
	box.AddExtra(skip.Object());
	DialogBuilder::Show(std::move(box));
}

void BuildOfferMenuScreen(GameObject& root) {
	auto& screen = root.Add<OfferMenuScreen>();
	screen.titleKey = "screen_50011";
	screen.backScreen = ScreenId::Shop;
	screen.rowPrefab = "row/offer";
	screen.SetListRect(15, 190, 625, 384);
	GameObject& panel = AddPart(root, "rarest");
	screen.panel = panel;
	AddFrame(panel, "panel", {20, 584, 600, 220});
	AddLabel(panel, "offer_rarest", screenSize.x / 2, 614, -4, {.size = Look::small, .width = 560});
	AddBackground(root, 9);
}
