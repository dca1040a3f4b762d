#include "game/ui/card_box.h"

#include "game/net/game_server.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/game_main.h"

bool CardBox::SendIfNeeded(int screen, bool tellsWhy) {
	PlayerState& player = GameServer::Player();
	if (GameServer::TutorialActive() || !player.IsCardBoxOverLimit()) return false;
	player.returnAction = [screen] { ScreenManager::ChangeScreen(screen); };
	const auto tell = [] {
		DialogBuilder::Show(DialogPresets::CardBoxFull([] { ScreenManager::SetWaiting(false); }));
	};
	ScreenManager::ChangeScreen(ScreenId::CardBoxFull, tellsWhy ? Fn(tell) : Fn());
	return true;
}

void CardBox::GoOn() {
	PlayerState& player = GameServer::Player();
	if (player.IsCardBoxOverLimit()) return ScreenManager::ChangeScreen(ScreenId::CardBoxFull);
	const Fn go = std::exchange(player.returnAction, {});
	go ? go() : GameMain::GoHome();
}
