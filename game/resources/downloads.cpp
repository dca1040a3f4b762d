/*
 * Builds the bundle folder, the patch run and the later downloads in the order they need each
 * other, and updates again after a data reset.
 */
#include "game/resources/downloads.h"

#include "game/net/game_server.h"

Downloads::Downloads(Platform& platform, RequestDialogs& dialogs)
	: bundles(platform), patches(platform, dialogs, bundles), later(platform, bundles, patches),
	  wiped(GameServer::AllDataReset().Connect([this] { FetchAgain(); })) {
	later.isBusy = [] { return GameServer::Player().inBattle; };
}

// The player starts over meanwhile.
void Downloads::FetchAgain() {
	patches.Start([this] { later.Begin(); }, PatchManager::Mode::Background);
}
