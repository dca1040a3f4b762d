#include "game/account/switch_login.h"

#include "game/core/local_settings.h"
#include "game/net/account.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/game_main.h"
#include "game/ui/requests.h"

namespace {

request::AccountRecord Remembered() {
	const LocalSettings& settings = LocalSettings::Instance();
	return {.action = settings.loginType,
		.account = settings.loginAccount,
		.secret = settings.loginSecret,
		.extra = settings.loginExtra1,
		.last = settings.loginExtra2};
}

void Remember(const request::AccountRecord& login) {
	LocalSettings& settings = LocalSettings::Instance();
	settings.loginType = login.action;
	settings.loginAccount = login.account;
	settings.loginSecret = login.secret;
	settings.loginExtra1 = login.extra;
	settings.loginExtra2 = login.last;
}

} // namespace

void SwitchLogin(const request::AccountRecord& login, std::string refusalNotice, bool isNew) {
	const request::AccountRecord former = Remembered();
	Remember(login); // requests name it
	const auto send = [login, isNew](auto done, auto failed) {
		if (isNew)
			GameServer::RegisterAccount(login, done, failed);
		else
			GameServer::VerifyAccount(done, failed);
	};
	const auto begin = [] { DialogBuilder::Show(DialogPresets::LoginSucceeded(GameMain::RestartGame)); };
	GameServer::ShowWaiting(); // at once: nothing else may be touched
	SendAwaited(send, begin, [former, refusalNotice](int code) {
		Remember(former);
		TellRefusal(code, refusalNotice, [] {});
	});
}
