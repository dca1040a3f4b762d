/*
 * Takes a gift code from a text field, cleans it, submits it to the server and tells the outcome
 * in a dialog. Whoever opens the screen can put a code in beforehand. The enter key and the button
 * lead to the same sending, and a flag keeps that to one request at a time until it is answered.
 */
#include "game/news/code_entry_screen.h"

#include "game/core/game_text.h"
#include "game/net/gifts.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_id.h"
#include "game/ui/monster_picture.h"
#include "game/ui/requests.h"
#include "game/ui/scenery.h"
#include "game/ui/server_message.h"
#include "game/ui/ui_parts.h"

// Hyphens go first, wherever they are, then blanks and tabs at both ends; blanks inside stay. "
// AB-12 " becomes "AB12", and input of nothing but these gives an empty string.
std::string CodeEntryScreen::Clean(std::string typed) {
	std::erase(typed, '-');
	const std::size_t first = typed.find_first_not_of(" \t");
	if (first == std::string::npos) return "";
	return typed.substr(first, typed.find_last_not_of(" \t") + 1 - first);
}

void CodeEntryScreen::OnShown() {
	// Taking the offered code also empties it, or it would come back at the next opening.
	if (!offered.empty()) return field->SetText(std::exchange(offered, ""));
	if (opensByItself) field->Open();
}

void CodeEntryScreen::OnSideButton1() { ServerMessage::Show(ServerMessage::Codes); }

float CodeEntryScreen::TransitionOut() {
	field->Close();
	return ScreenBase::TransitionOut();
}

void CodeEntryScreen::Send() {
	field->Close();
	const std::string code = Clean(field->Text());
	if (code.empty()) return DialogBuilder::Show(DialogPresets::Notice("code_empty"));

	// Set only after the check for an empty code, which returns without an answer that could clear
	// it.
	if (std::exchange(isSending, true)) return; // a second touch
	// Carries the server's text from keep to tell, which takes no argument; shared, as both may
	// run after this method has returned.
	const auto what = std::make_shared<std::string>();
	const Request submit = [code, what](GameServer::Done done, GameServer::Failed failed) {
		const auto keep = [what, done](std::string text) {
			*what = std::move(text);
			GameServer::InvokeCallback(done);
		};
		GameServer::SubmitCode(code, keep, failed);
	};
	// The screen may be gone when the answer comes, so it is touched only through the Ref; the
	// dialog is shown either way.
	const auto tell = [self = Ref(this), what] {
		opensByItself = false;
		if (self) {
			self->isSending = false;
			self->field->SetText("");
		}
		DialogBuilder box = DialogPresets::Plain("code_done", {{"what", *what}});
		box.AddButton(GameText::Get("calendar_to_rewards"), ServerMessage::OpenRewards);
		box.AddButton(GameText::Get("button_close"));
		DialogBuilder::Show(std::move(box));
	};
	SendAwaited(submit, tell, [self = Ref(this), code](int result) {
		opensByItself = false;
		if (self) self->isSending = false;
		const bool isUsed = result == ResultCode::Gone;
		// Other failures open no dialog here.
		if (isUsed || result == ResultCode::Refused || result == ResultCode::None)
			DialogBuilder::Show(
				DialogPresets::Notice(isUsed ? "code_used" : "code_refused", {}, {{"code", code}}));
	});
}

void BuildCodeEntryScreen(GameObject& root) {
	auto& screen = root.Add<CodeEntryScreen>();
	screen.titleKey = "screen_30007";
	screen.backScreen = ScreenId::OthersMenu;
	screen.usesSideButton1 = true;
	screen.sideKey1 = "code_where";
	AddBackground(root, 5);
	AddTeam(root, 615, 755);

	constexpr float middle = screenSize.x / 2;
	GameObject& panel = AddPart(root, "code", 20, 200);
	AddFrame(panel, "panel", {0, 0, 600, 400});
	AddSprite(panel, "ui/goods", "present", 300, 84, -2);
	AddLabel(panel, "code_about", 300, 180, -2,
		{.size = Look::small + 2, .colour = Look::quiet, .width = 520, .wraps = true});
	screen.field = AddTextField(panel, "code_hint", {50, 222, 500, 64}, -2);
	screen.field->longest = 32;
	screen.field->onEnter = [&screen] { screen.Send(); };
	AddButton(
		root, "code_send", {middle - 130, 510, 260, 68}, -4, ButtonStyle::Main, [&screen] { screen.Send(); });
}
