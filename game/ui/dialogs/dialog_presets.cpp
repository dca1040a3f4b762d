/*
 * Puts together the game's standard dialogs from text keys, values and callbacks. Plain looks up
 * the texts, Question adds a rest before the buttons answer, and Notice, Confirm, Warning and
 * Retry add buttons on top; the named boxes below choose among these. Button order carries
 * meaning, as the first is golden and the last answers back unless a button says otherwise. Most
 * functions only return a box, but ShowNoticeThenScreen and AskBoxPlaces show theirs themselves.
 */
#include "game/ui/dialogs/dialog_presets.h"

#include "engine/engine.h"
#include "game/core/common.h"
#include "game/net/account.h"
#include "game/ui/dialogs/confirm_row.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/touch_router.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/game_main.h"
#include "game/ui/ui_parts.h"
#include "platform/lifecycle.h"
#include "platform/platform.h"

#include <array>
#include <fmt/format.h>

namespace {

// RandomTip builds its key from a number, so this must go along with the texts "tip_1" to
// "tip_12".
constexpr int tipCount = 12;

std::string RandomTip() {
	return GameText::Get(fmt::format("tip_{}", Engine::Get().random.Range(1, tipCount + 1)));
}

// Only the title comes from the name; the message is a random tip, so no "<name>_text" is looked
// up. It has no button, as the player has nothing to decide.
DialogBuilder WaitingBox(std::string_view name) {
	DialogBuilder box;
	box.title = GameText::Get(fmt::format("{}_title", name));
	box.SetMessage(RandomTip());
	box.centerMessage = true;
	box.isWaiting = true;
	return box;
}

// Retry comes first and is therefore golden; back comes last and so is also what the back key
// answers.
DialogBuilder Retry(std::string_view name, Fn retry, Fn back, const GameText::Values& values = {}) {
	DialogBuilder box = DialogPresets::Plain(name, values);
	box.AddButton(GameText::Get("button_retry"), std::move(retry));
	box.AddButton(GameText::Get("button_back"), std::move(back));
	return box;
}

// Needs a player whose profile is loaded, since it is dereferenced unchecked. So do the boxes that
// call it.
const OwnPlayerRecord& Profile() { return *GameServer::Player().profile; }

} // namespace

// Title and text get the same values, so a placeholder may stand in either.
DialogBuilder DialogPresets::Plain(std::string_view name, const GameText::Values& values) {
	DialogBuilder box;
	box.title = GameText::Format(fmt::format("{}_title", name), values);
	box.SetMessage(GameText::Format(fmt::format("{}_text", name), values));
	box.centerMessage = true;
	return box;
}

DialogBuilder DialogPresets::Question(std::string_view name, const GameText::Values& values) {
	DialogBuilder box = Plain(name, values);
	box.restSeconds = TouchRouter::unread;
	return box;
}

DialogBuilder DialogPresets::Notice(std::string_view name, Fn onOk, const GameText::Values& values) {
	DialogBuilder box = Plain(name, values);
	box.AddButton(GameText::Get("button_ok"), std::move(onOk));
	return box;
}

// Yes is golden by its place and No answers back. An empty callback leaves a button that just
// closes the box.
DialogBuilder DialogPresets::Confirm(
	std::string_view name, Fn onYes, Fn onNo, const GameText::Values& values) {
	DialogBuilder box = Question(name, values);
	box.AddButton(GameText::Get("button_yes"), std::move(onYes));
	box.AddButton(GameText::Get("button_no"), std::move(onNo));
	return box;
}

// takesAway makes any touch prolong the rest that Question sets, so that a hurried tap doesn't
// cost him something.
static DialogBuilder QuestionOfLoss(std::string_view name, const GameText::Values& values = {}) {
	DialogBuilder box = DialogPresets::Question(name, values);
	box.takesAway = true;
	return box;
}

// Unlike in Confirm, No is golden here. It also stays last, so going back keeps things as well.
DialogBuilder DialogPresets::Warning(
	std::string_view name, Fn onYes, Fn onNo, const GameText::Values& values) {
	DialogBuilder box = QuestionOfLoss(name, values);
	box.AddButton(GameText::Get("button_yes"), std::move(onYes));
	box.AddButton({.text = GameText::Get("button_no"), .onClick = std::move(onNo), .highlighted = true});
	return box;
}

DialogBuilder DialogPresets::GiveUp(std::string_view name, Fn onGiveUp, Fn onBack) {
	DialogBuilder box = QuestionOfLoss(name);
	box.AddButton(GameText::Get("pause_give_up"), std::move(onGiveUp));
	box.AddButton({.text = GameText::Get("button_back"), .onClick = std::move(onBack), .highlighted = true});
	return box;
}

DialogBuilder DialogPresets::Waiting() { return WaitingBox("waiting"); }

DialogBuilder DialogPresets::ModeTwoNotice() {
	DialogBuilder box = WaitingBox("mode_two");
	box.hasTip = true;
	return box;
}

DialogBuilder DialogPresets::NetworkError(Fn retry, Fn back) {
	return Retry("network_error", std::move(retry), std::move(back));
}

DialogBuilder DialogPresets::NoNetwork(Fn retry, Fn back) {
	return Retry("no_network", std::move(retry), std::move(back));
}

DialogBuilder DialogPresets::ServerTrouble(std::string_view reason, Fn retry, Fn back) {
	return Retry("server_trouble", std::move(retry), std::move(back), {{"reason", std::string(reason)}});
}

DialogBuilder DialogPresets::Error(Fn onOk, int code) {
	return Notice("error", std::move(onOk), {{"code", code}});
}

DialogBuilder DialogPresets::CardBoxFull(Fn onOk) {
	const CardCollection& box = Profile().cards;
	return Notice("card_box_full", std::move(onOk), {{"count", box.Count()}, {"limit", box.limit}});
}

DialogBuilder DialogPresets::CostLimit(int limit) {
	const int cost = GameServer::Player().ActiveTeam().TotalCost();
	return Notice("cost_limit", {}, {{"cost", cost}, {"limit", limit}});
}

DialogBuilder DialogPresets::LockedFloor() { return Notice("locked_floor"); }

DialogBuilder DialogPresets::StaminaTooLow() { return Notice("stamina_too_low"); }

DialogBuilder DialogPresets::StaminaFull() { return Notice("stamina_full"); }

DialogBuilder DialogPresets::ItemNotice(int needed) {
	return Notice("item_notice", {}, {{"count", GameText::FormatCount(needed, "unit_diamond")}});
}

DialogBuilder DialogPresets::ItemDialog(int needed, Fn onYes) {
	return Confirm(
		"item_dialog", std::move(onYes), {}, {{"count", GameText::FormatCount(needed, "unit_diamond")}});
}

DialogBuilder DialogPresets::BoxDialog(int needed, Fn onYes) {
	return Confirm("box_dialog", std::move(onYes), {}, {{"count", needed}});
}

DialogBuilder DialogPresets::StaminaOffer(Fn onYes, Fn onNo) {
	const PlayerState& player = GameServer::Player();
	// Without a chosen floor there is no cost to look up, and 0 is shown.
	return Confirm("stamina_offer", std::move(onYes), std::move(onNo),
		{{"needed", player.floor ? player.FloorCost(*player.floor) : 0}, {"now", Profile().StaminaNow()},
			{"price", GameText::FormatCount(player.prices.stamina, "unit_diamond")},
			{"diamonds", Common::FormatNumber(Profile().Diamonds())}});
}

DialogBuilder DialogPresets::FriendListFull() {
	return Notice("friend_list_full", {}, {{"count", Profile().friendCount}});
}

DialogBuilder DialogPresets::OtherListFull(int count) {
	return Notice("other_list_full", {}, {{"count", count}});
}

DialogBuilder DialogPresets::OwnId() { return Notice("own_id"); }

DialogBuilder DialogPresets::NothingLeft() { return Notice("nothing_left"); }

DialogBuilder DialogPresets::LoginSucceeded(Fn onOk) { return Notice("login_succeeded", std::move(onOk)); }

DialogBuilder DialogPresets::LoginFailed(Fn onOk) { return Notice("login_failed", std::move(onOk)); }

DialogBuilder DialogPresets::LeaveConfirm(Fn onNo) {
	const Fn quit = [] { Engine::Get().platform.lifecycle.Quit(); };
	// The plain warning serves whoever has a player, and also the newcomer for whom no former
	// player is known. Otherwise the box offers a third way: back to the former player.
	if (GameServer::HasPlayer() || GameServer::FormerPlayer().empty())
		return Warning("leave_confirm", quit, std::move(onNo));
	DialogBuilder box = Plain("leave_newcomer", {{"name", GameServer::FormerPlayer()}});
	box.AddButton(GameText::Get("button_yes"), quit);
	// The third button below would answer back by being last; the flag keeps that with No.
	box.AddButton(DialogBuilderButton{
		.text = GameText::Get("button_no"), .onClick = std::move(onNo), .answersBack = true});
	box.AddButton({.text = GameText::Get("newcomer_return"),
		.onClick = GameMain::PlayAsBefore,
		.highlighted = true}); // he was told that Escape leads there
	return box;
}

void DialogPresets::ShowNoticeThenScreen(std::string_view name, int screenId) {
	// The name is used up at once and only the id is kept for the button, so the name need not
	// outlive this call.
	DialogBuilder::Show(Notice(name, [screenId] { ScreenManager::ChangeScreen(screenId); }));
}

// Two steps: a choice of amounts with prices, then a question naming the chosen price. onYes gets
// the amount and does the buying itself.
void DialogPresets::AskBoxPlaces(std::function<void(int)> onYes, int missing) {
	constexpr std::array amounts{5, 20, 50};
	// How far the box may still grow: with a maximum of 300 and a limit of 270 it is 30.
	const int largest = master::largestCardBox - Profile().cards.limit;
	const auto enough = std::ranges::find_if(amounts, [=](int places) { return places >= missing; });
	// With 7 missing, 20 is the first that is enough. If only 15 more are allowed, or if 60 are
	// missing and no amount is enough, 5 is chosen. Nothing missing gives 5 too.
	const int chosen = enough != amounts.end() && *enough <= largest ? *enough : amounts.front();
	DialogBuilder box =
		Plain("box_places", {{"limit", Profile().cards.limit},
								{"diamonds", GameText::FormatCount(Profile().Diamonds(), "unit_diamond")}});
	for (const int places : amounts) {
		// Stopping here relies on the amounts rising. With 30 allowed, 5 and 20 are offered and 50
		// is not. As only the end is cut off, the position of a choice is also its position in
		// `amounts`.
		if (places > largest) break;
		LabelButton& choice =
			ConfirmRow::Create(GameText::Format("box_places_choice", {{"count", places}}), {140, 80});
		choice.label->Object().Move({0, 12, 0});
		AddLabel(choice.Object(), "", 0, 15, -2, {.size = Look::small - 2, .width = 128})
			.SetText(GameText::FormatCount(GameServer::Player().BoxPrice(places), "unit_diamond"));
		box.AddChoice({.target = choice.Object(), .selected = places == chosen});
	}
	// Runs when the button is pressed, after this function has returned, so it captures copies.
	const auto ask = [=] {
		const int places = amounts[DialogBuilder::SelectedChoice()];
		// An amount he can't pay skips the second question, and onYes must deal with it: AskPlaces
		// in the shop checks with CanPay, while CardBox::Enlarge sends it with a refusal text.
		if (Profile().Diamonds() < GameServer::Player().BoxPrice(places)) return onYes(places); // is told
		const std::string price =
			GameText::FormatCount(GameServer::Player().BoxPrice(places), "unit_diamond");
		// The places are fixed by now, so the answer doesn't depend on SelectedChoice, which
		// belongs to the latest dialog.
		DialogBuilder::Show(
			Confirm("box_places_sure", [=] { onYes(places); }, {}, {{"count", places}, {"price", price}}));
	};
	box.AddButton(GameText::Get("button_ok"), ask);
	// Being last, this answers back, and it buys nothing.
	box.AddButton(GameText::Get("button_cancel"));
	DialogBuilder::Show(std::move(box));
}
