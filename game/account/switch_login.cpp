/*
 * Replaces the remembered account before the request goes out and puts the former one back on a
 * refusal. On success the former account is kept if it had a player, and a dialog leads to the new
 * start.
 */
#include "game/account/switch_login.h"

#include "game/core/local_settings.h"
#include "game/data/login_value.h"
#include "game/net/account.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/game_main.h"
#include "game/ui/requests.h"

void SwitchLogin(const request::AccountRecord& login, std::string refusalNotice, bool isNew) {
	// This and the next line must run before RememberAccount, because the callbacks need to know
	// how things stood before the switch.
	const request::AccountRecord former = GameServer::RememberedAccount();
	const bool hadPlayer = LocalSettings::Instance().loginValue > LoginValue::nobody;
	GameServer::RememberAccount(login);
	const auto send = [login, isNew](auto done, auto failed) {
		if (isNew)
			GameServer::RegisterAccount(login, done, failed);
		else
			GameServer::VerifyAccount(done, failed);
	};
	const auto begin = [former, hadPlayer, isNew] {
		if (hadPlayer) GameServer::KeepFormer(former);
		DialogBuilder::Show(
			DialogPresets::LoginSucceeded(isNew ? GameMain::BeginAnew : GameMain::RestartGame));
	};
	GameServer::ShowWaiting(); // at once: nothing else may be touched
	SendAwaited(send, begin, [former, refusalNotice](int code) {
		GameServer::RememberAccount(former);
		TellRefusal(code, refusalNotice, [] {});
	});
}
