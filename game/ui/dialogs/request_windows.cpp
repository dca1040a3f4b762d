/*
 * Puts what the request layer reports on the screen as dialogs. A question, an error, a countdown
 * or late news first takes the waiting window away, then hands its callbacks on to the new dialog.
 */
#include "game/ui/dialogs/request_windows.h"

#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/dialogs/dialog_window.h"
#include "game/ui/dialogs/request_errors.h"

void RequestWindows::ShowWaiting() { DialogBuilder::Show(DialogPresets::Waiting()); }

void RequestWindows::ShowModeTwoNotice() { DialogBuilder::Show(DialogPresets::ModeTwoNotice()); }

// Builds no dialog: the figures go to the alternate window, the same one that HideWaiting closes.
void RequestWindows::ShowProgress(std::int64_t done, std::int64_t total) {
	DialogWindow::ForwardToAlternate(done, total);
}

void RequestWindows::HideWaiting() { DialogWindow::CloseAlternate(); }

void RequestWindows::AskRetry(Trouble trouble, Fn retry, Fn back) {
	HideWaiting();
	// A known trouble of the server outranks what the connection reported, so `trouble` isn't
	// looked at then.
	if (!serverTrouble.empty()) {
		DialogBuilder::Show(DialogPresets::ServerTrouble(serverTrouble, std::move(retry), std::move(back)));
		return;
	}
	// Both presets take the same two callbacks, so it is enough to pick the function here.
	const auto preset =
		trouble == Trouble::NoNetwork ? DialogPresets::NoNetwork : DialogPresets::NetworkError;
	DialogBuilder::Show(preset(std::move(retry), std::move(back)));
}

void RequestWindows::ShowError(int code, Fn closed) {
	HideWaiting();
	RequestErrors::ShowErrorForCode(std::move(closed), code);
}

void RequestWindows::ShowBusy(int seconds, Fn closed) {
	HideWaiting();
	DialogBuilder box = DialogPresets::Plain("busy");
	box.AddButton({.onClick = std::move(closed), .countdownSeconds = seconds});
	DialogBuilder::Show(std::move(box));
}

void RequestWindows::TellDone(const std::vector<std::string>& news, Fn closed) {
	HideWaiting();
	std::string text = GameText::Get("late_text");
	// The news are keys of texts. Two of them give the first text and then two more, each begun on
	// a new line.
	for (const std::string& one : news) text += "\n" + GameText::Get(one);
	DialogBuilder box;
	box.title = GameText::Get("late_title");
	box.SetMessage(text).AddButton({}, std::move(closed));
	box.centerMessage = true;
	DialogBuilder::Show(std::move(box));
}
