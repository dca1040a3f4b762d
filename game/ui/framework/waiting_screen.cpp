#include "game/ui/framework/waiting_screen.h"

#include "game/net/game_server.h"
#include "game/ui/framework/screen_cover.h"
#include "game/ui/framework/screen_manager.h"

bool WaitingScreen::IsBusy() {
	return dynamic_cast<WaitingScreen*>(ScreenManager::CurrentScreen()) != nullptr;
}

void WaitingScreen::OnShown() {
	if (GameServer::Player().inBattle) return ScreenShade::Hide();
	// Whoever asked for it named no next screen: the player must not be left on an empty one.
	const int previous = ScreenManager::PreviousScreenKind();
	ScreenManager::ChangeScreen(ScreenManager::IsKnown(previous) ? previous : ScreenId::AreaMap);
}
