#include "game/ui/dialogs/request_windows.h"

#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/dialogs/dialog_window.h"
#include "game/ui/dialogs/request_errors.h"

namespace {

// Never in the place of a question: the player would lose the way on.
void ShowUnlessAsked(DialogBuilder waiting) {
	if (!DialogBuilder::IsOpen() || DialogWindow::IsWaiting()) DialogBuilder::Show(std::move(waiting));
}

} // namespace

void RequestWindows::ShowWaiting() { ShowUnlessAsked(DialogPresets::Waiting()); }

void RequestWindows::ShowModeTwoNotice() { ShowUnlessAsked(DialogPresets::ModeTwoNotice()); }

void RequestWindows::HideWaiting() { DialogWindow::CloseWaiting(); }

void RequestWindows::AskRetry(Trouble trouble, Fn retry, Fn back) {
	const auto preset =
		trouble == Trouble::NoNetwork ? DialogPresets::NoNetwork : DialogPresets::NetworkError;
	DialogBuilder::Show(preset(std::move(retry), std::move(back)));
}

void RequestWindows::ShowError(int code, Fn closed) {
	RequestErrors::ShowErrorForCode(std::move(closed), code);
}

void RequestWindows::ShowBusy(int seconds, Fn closed) {
	DialogBuilder box = DialogPresets::Plain("busy");
	box.AddButton({.onClick = std::move(closed), .countdownSeconds = seconds});
	DialogBuilder::Show(std::move(box));
}
