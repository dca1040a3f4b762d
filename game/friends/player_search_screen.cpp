/*
 * Lets the player enter a number by the device's keyboard or by keys on the screen, and searches
 * for its owner. Both ways end in Show, which cleans the text, writes it back to the keyboard and
 * switches the search button. Update keeps a keyboard entry open while the screen is idle and
 * treats its regular end as a request to search. The other side button shares a picture together
 * with the player's own number.
 */
#include "game/friends/player_search_screen.h"

#include "engine/engine.h"
#include "game/bridge/share_service.h"
#include "game/core/game_text.h"
#include "game/friends/friend_flow.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/scenery.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/popup_menu.h"

#include <algorithm>
#include <fmt/format.h>

namespace {

constexpr std::size_t longest = 12;

void TellFailure(ShareFailure failure) {
	const bool isMissing = failure == ShareFailure::AppMissing;
	DialogBuilder::Show(DialogPresets::Notice(
		isMissing ? "share_missing" : "share_failed", {}, {{"number", GameServer::UserId()}}));
}

void TellOthers(ShareTarget target) {
	if (!PublisherService::Instance().IsAppInstalled(int(target)))
		return TellFailure(ShareFailure::AppMissing); // no picture is needed
	// The texts are copied into the callback, which may run after this function has returned.
	const SharedTexts texts{
		GameText::Get("share_title"), GameText::Format("share_text", {{"number", GameServer::UserId()}})};
	ShareService::CaptureForShare([target, texts](ByteView picture) {
		PublisherService::Instance().ShareImage(target, texts, picture);
	});
}

} // namespace

// The first twelve characters count, and of those the digits.
std::string PlayerSearchScreen::Clean(const std::string& typed) {
	// Cutting comes before filtering, so other characters use up places too: "ID 0012-3456789" is
	// cut to "ID 0012-3456" and leaves "00123456".
	std::string digits = typed.substr(0, longest);
	std::erase_if(digits, [](char c) { return c < '0' || c > '9'; });
	// Leading zeros go: "0007" becomes "7". For "000" the search finds nothing and returns npos,
	// which min turns into the length 3, so the text becomes empty.
	digits.erase(0, std::min(digits.find_first_not_of('0'), digits.size()));
	return digits;
}

void PlayerSearchScreen::OnShown() {
	// Dropping the old entry makes the next idle Update open a new one, which starts with the
	// number kept from before.
	keyboard = {};
	Show(number);
	PublisherService& publisher = PublisherService::Instance();
	Own(publisher.shareSucceeded.Connect([] { DialogBuilder::Show(DialogPresets::Notice("share_done")); }));
	Own(publisher.shareFailed.Connect([](ShareFailure failure) {
		if (failure == ShareFailure::Cancelled || ScreenManager::IsChanging()) return; // he has gone on
		TellFailure(failure);
	}));
}

// Who types needs no touch first.
void PlayerSearchScreen::Update() {
	if (ScreenManager::CurrentPhase() != ScreenManager::Phase::Idle) return;
	if (!keyboard || keyboard->done) {
		// A touch ends it too, and is still there.
		const bool isEntered = keyboard && Engine::Get().input.Touches().empty() && !ScreenManager::IsModal();
		// Show comes before Open because it sets the number with which the new entry starts.
		if (isEntered) Show(keyboard->text);
		keyboard = Engine::Get().input.Open({.text = number, .kind = TextEntry::Digits});
		if (isEntered) OnSideButton2();
	} else if (!ScreenManager::IsModal() && keyboard->text != number) {
		// Show writes the cleaned text back: "12a" becomes "12" in both places, so the next frame
		// finds no difference and does nothing.
		Show(keyboard->text);
	}
}

void PlayerSearchScreen::Press(std::string_view key) {
	SoundManager::Se().Play(SoundId::Click);
	// Taking back from an empty number removes min(0, 1) = 0 characters. A thirteenth digit is cut
	// off again by Clean.
	if (key.empty())
		Show(number.substr(0, number.size() - std::min<std::size_t>(number.size(), 1)));
	else
		Show(number + std::string(key));
}

void PlayerSearchScreen::Show(const std::string& typed) {
	number = Clean(typed);
	if (keyboard) keyboard->text = number;
	if (number.empty())
		field->SetText(GameText::Get("search_hint"), Look::quiet);
	else
		field->SetText(number, Look::accent);
	sideButton2->button->SetDisabled(number.empty());
}

void PlayerSearchScreen::OnSideButton2() {
	// The button is disabled for an empty number, but Update also comes here when the keyboard
	// entry ends.
	if (number.empty()) return DialogBuilder::Show(DialogPresets::Notice("search_empty"));
	int userId = 0;
	// Twelve digits can exceed an int, whose largest value is 2147483647. A number that does not
	// parse is answered like one that nobody has.
	if (!ParseNumber(std::string_view(number), userId))
		return DialogBuilder::Show(DialogPresets::Notice("search_none", {}, {{"number", number}}));
	if (userId == GameServer::UserId()) return DialogBuilder::Show(DialogPresets::OwnId());
	FriendFlow::Search(userId);
}

void PlayerSearchScreen::OnSideButton1() {
	PopupMenu::Show(GameText::Get("share_where"), {},
		{{"ZQ", [] { TellOthers(ShareTarget::ZQ); }}, {"Pixtal", [] { TellOthers(ShareTarget::Pixtal); }}});
}

void BuildPlayerSearchScreen(GameObject& root) {
	auto& screen = root.Add<PlayerSearchScreen>();
	screen.titleKey = "screen_130001";
	screen.backScreen = ScreenId::FriendMenu;
	screen.sideKey1 = "search_share";
	screen.sideKey2 = "search_start";
	screen.usesSideButton1 = screen.usesSideButton2 = true;
	screen.mainSideButton = 2;
	AddBackground(root, 1);

	constexpr float middle = screenSize.x / 2;
	AddFrame(root, "panel", {20, 186, 600, 150});
	AddLabel(root, "", middle, 216, -2, {.size = Look::small + 2, .colour = Look::quiet, .width = 560})
		.SetText(GameText::Format("friend_own_number", {{"number", GameServer::UserId()}}));
	AddFrame(root, "cell", {50, 244, 540, 72}, -1);
	screen.field = AddLabel(root, "", middle, 280, -2, {.size = Look::title, .width = 510});

	constexpr float keyWidth = 190, keyHeight = 88, gap = 15, top = 352;
	for (int i = 0; i < 12; ++i) {
		// Three columns and four rows: 0 to 8 become the digits 1 to 9, 9 stays a gap, 10 is the
		// zero and 11 deletes, as its empty digit tells Press to take one back. The zero stands at
		// x = 20 + 205 = 225 and y = 352 + 3 * 103 = 661.
		const std::string digit = i < 9 ? std::to_string(i + 1) : i == 10 ? "0" : "";
		const Rect where{
			20 + (keyWidth + gap) * (i % 3), top + (keyHeight + gap) * (i / 3), keyWidth, keyHeight};
		if (i == 9) continue;
		LabelButton& key = AddButton(root, "", where, -2, ButtonStyle::Quiet);
		key.SetLabel(i == 11 ? GameText::Get("search_delete") : digit);
		key.onClick = [&screen, digit] { screen.Press(digit); };
	}
}
