#include "game/ui/dialogs/request_errors.h"

#include "game/bridge/publisher_service.h"
#include "game/core/local_settings.h"
#include "game/net/game_server.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"

namespace {

constexpr int home = 10001;

} // namespace

void RequestErrors::ShowErrorForCode(Fn onOk, int code) {
	switch (code) {
	case 1000:
	case 1002:
	case 2004: // the login is too old: a new one, then on
		return DialogBuilder::Show(DialogPresets::Notice("account_expired", [onOk = std::move(onOk)] {
			PublisherService::Instance().Login(std::string(LocalSettings::Instance().loginType));
			ScreenManager::ChangeScreenTo140001(onOk);
		}));
	case 1004:
	case 1005:
	case 2000:
	case 2001: return DialogBuilder::Show(DialogPresets::Notice("account_refused", std::move(onOk)));
	default: return DialogBuilder::Show(DialogPresets::Error(std::move(onOk), code));
	}
}

void RequestErrors::SendThenChangeScreen(int screenId, std::function<void(Done)> request) {
	ScreenManager::ChangeScreenTo140001([=, request = std::move(request)] {
		const int asking = ScreenManager::PreviousScreenKind();
		request([=](int code) {
			const bool back = code != ResultCode::Success && ScreenManager::IsKnown(asking);
			ScreenManager::ChangeScreen(back ? asking : code == ResultCode::Success ? screenId : home);
		});
	});
}
