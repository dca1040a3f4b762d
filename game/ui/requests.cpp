/*
 * Wraps server requests with what the player sees meanwhile: a waiting notice, a retry for
 * repeated requests, and a notice for refusals. SendAwaited is the core; SendThenChangeScreen runs
 * it from an intermediate screen and leaves that by the outcome.
 */
#include "game/ui/requests.h"

#include "game/net/server_call.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/dialogs/dialog_window.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/game_main.h"

// Says that the game waits, whenever there is nothing else to be read.
static void ShowWaitingUntil(const std::shared_ptr<bool>& ended) {
	// Looks again every second until the shared flag is set, so the notice can return after a
	// dialog has closed.
	constexpr float moment = 1;
	GameMain::Delay(moment, [ended] {
		if (*ended) return;
		if (!DialogWindow::Current() && !DialogWindow::IsWaiting()) GameServer::ShowWaiting();
		ShowWaitingUntil(ended);
	});
}

void SendAwaited(const Request& request, GameServer::Done done, GameServer::Failed failed) {
	// A retry goes through SendAwaited anew, with its own flag, since the old attempt has already
	// ended.
	const auto fail = [=](int code) {
		if (code != ResultCode::Repeated) return GameServer::InvokeCallback(failed, code);
		GameMain::Delay(float(ServerCall::Instance().limits.repetition),
			[=] { SendAwaited(request, done, failed); }); // a quick finger
	};
	const auto ended = std::make_shared<bool>(false);
	// Wraps either callback: the flag stops the waiting loop at once, while the callback itself
	// runs through ContinueAfterWaiting.
	const auto end = [ended](const auto& callback) {
		return [ended, callback](auto... code) {
			*ended = true;
			DialogWindow::ContinueAfterWaiting([=] { GameServer::InvokeCallback(callback, code...); });
		};
	};
	ShowWaitingUntil(ended);
	request(GameServer::Done(end(done)), GameServer::Failed(end(GameServer::Failed(fail))));
}

void SendThenChangeScreen(Request request, std::string refusalNotice, Fn change) {
	ScreenManager::ChangeScreenTo140001([=] {
		// The screen that asked is noted now, before another change can replace it as the previous
		// one.
		const auto back = [asking = ScreenManager::PreviousScreenKind()] {
			ScreenManager::ChangeScreen(asking);
		};
		SendAwaited(request, change, [=](int code) { TellRefusal(code, refusalNotice, back); });
	});
}

bool IsFailureTold(int code) {
	return code != ResultCode::Refused && code != ResultCode::None && code != ResultCode::Gone;
}

void TellRefusal(int code, std::string_view notice, Fn then, const GameText::Values& values) {
	if (IsFailureTold(code)) return GameServer::InvokeCallback(then);
	DialogBuilder::Show(DialogPresets::Notice(notice, std::move(then), values));
}
