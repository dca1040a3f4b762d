#include "game/resources/downloads.h"

#include "game/net/game_server.h"

Downloads::Downloads(Platform& platform, RequestDialogs& dialogs)
	: bundles(platform), patches(platform, dialogs, bundles), later(platform, bundles, patches) {
	later.isBusy = [] { return GameServer::Player().inBattle; };
}
