/*
 * Leads a player from the wish for cards to the draw machine. AskForPaidDraw notes whether his
 * hand is in a hurry, then Ask checks room, then diamonds, and only then puts the question or
 * skips it. A yes ends in SendDraw, which changes the screen after the server has agreed. Question
 * keeps the choice to go unasked as a setting together with a day, separately for one card and for
 * many.
 */
#include "game/ui/lucky_draw.h"

#include "game/core/game_text.h"
#include "game/core/local_settings.h"
#include "game/core/prefs_store.h"
#include "game/core/server_clock.h"
#include "game/net/game_server.h"
#include "game/ui/card_box.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/touch_router.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/pending_purchase.h"
#include "game/ui/requests.h"
#include "game/ui/widgets/toggles.h"

#include <fmt/format.h>

namespace {

// Whoever wants no question today is asked again tomorrow.
class Question {
public:
	explicit Question(int count)
		: setting(count == 1 ? LocalSettings::Instance().skipConfirmOne
							 : LocalSettings::Instance().skipConfirmTen),
		  day(count == 1 ? "no_question_one" : "no_question_ten") {}

	// Both must hold: the setting is on and was last written today. A setting left on from
	// yesterday no longer counts.
	bool IsSkipped() const {
		return setting && PrefsStore::GetInt(day, 0) == ServerClock::Instance().Today();
	}
	// The day is written with false too, which does no harm, since IsSkipped looks at the setting
	// first.
	void SetSkipped(bool isSkipped) const {
		setting = isSkipped;
		PrefsStore::SetInt(day, ServerClock::Instance().Today());
		LocalSettings::Instance().Save();
		PrefsStore::Instance().Save();
	}

private:
	LocalSettings::Value<bool>& setting;
	const char* const day;
};

enum class Asks { UnlessSkipped, InAnyCase, Hasty };

constexpr const char* drawnKey = "has_drawn";

} // namespace

void SendDraw(GameServer::DrawKind kind, int count, int element) {
	const auto draw = [kind, count, element](auto done, auto failed) {
		// The element goes along only with a single card; for larger counts it plays no part in
		// the request.
		if (count == 1)
			GameServer::LuckyDrawA(kind, done, failed, element);
		else
			GameServer::LuckyDrawB(kind, count, done, failed);
	};
	SendThenChangeScreen(draw, "draw_refused", [] {
		// Noted only after success, and saved before the screen changes.
		PrefsStore::SetBool(drawnKey, true);
		PrefsStore::Instance().Save();
		ScreenManager::ChangeScreen(ScreenId::DrawMachine);
	});
}

bool HasDrawnBefore() { return PrefsStore::GetBool(drawnKey, false); }

// Whoever comes back from a purchase or from making room said yes to that, not to the draw.
static void Ask(int count, int element, Asks asks) {
	const bool isAtMachine = ScreenManager::CurrentScreenKind() == ScreenId::DrawMachine;
	const int back = isAtMachine ? ScreenId::DrawMachine : ScreenId::Offers;
	// InAnyCase keeps the way back from drawing at once, even if the question is skipped today.
	// The whole of Ask runs again, so room, price and balance are looked at anew.
	const auto askAgain = [=] { Ask(count, element, Asks::InAnyCase); };
	const auto diamonds = [](int amount) { return GameText::FormatCount(amount, "unit_diamond"); };
	const int price = GameServer::DrawPrice(count, element),
			  balance = GameServer::Player().profile->Diamonds();
	const GameText::Values values{{"cards", GameText::FormatCount(count, "unit_card")},
		{"price", diamonds(price)}, {"balance", diamonds(balance)}};
	const std::string note = balance < price ? GameText::Format("draw_dear_too", values) : "";
	// Room comes before diamonds. Whichever check fails ends the attempt here and holds askAgain
	// for later.
	if (!CardBox::HasRoomFor(count, back, askAgain, note)) return;
	if (!PendingPurchase::CanPay(price, back, askAgain)) return;

	// Shared, because the check box writes it and the yes reads it after this function has
	// returned.
	const auto isTicked = std::make_shared<bool>(false); // counts only with a yes
	const auto draw = [=] {
		if (*isTicked) Question(count).SetSkipped(true);
		SendDraw(GameServer::DrawKind::Paid, count, element);
	};
	const bool maySkip = element == 0; // what costs more is asked each time
	const bool isSkipped = maySkip && Question(count).IsSkipped();
	if (isSkipped && asks == Asks::UnlessSkipped) return draw();

	// With the question skipped today, a hasty tap gets "draw_hasty", a return from a purchase
	// gets "draw_confirm", and a calm tap has already drawn above.
	const bool isHasty = isSkipped && asks == Asks::Hasty;
	DialogBuilder box = DialogPresets::Confirm(isHasty ? "draw_hasty" : "draw_confirm", draw, {}, values);
	if (element > 0)
		box.title = GameText::Format(
			"offer_element_ask", {{"element", GameText::Get(fmt::format("element_{}", element))}});
	// No check box where skipping isn't allowed or is already chosen.
	if (!maySkip || isSkipped) return DialogBuilder::Show(std::move(box));
	// It waits out of view until the dialog takes it in.
	const char* caption = count == 1 ? "offer_no_question" : "offer_no_question_many";
	CheckBox& skip = AddCheckBox(*UiCamera::RootTransform(), caption, 0, 5000, 0);
	skip.onChanged = [isTicked](bool on) { *isTicked = on; };
	box.AddExtra(skip.Object());
	DialogBuilder::Show(std::move(box));
}

bool AsksBeforeDraw(int count) { return !Question(count).IsSkipped(); }

void SetAsksBeforeDraw(int count, bool asks) { Question(count).SetSkipped(!asks); }

void AskForPaidDraw(int count, int element) {
	// Read at the tap itself, before a dialog can come between.
	const bool isHasty = TouchRouter::IsHasty() || TouchRouter::HasStayed();
	Ask(count, element, isHasty ? Asks::Hasty : Asks::UnlessSkipped);
}
