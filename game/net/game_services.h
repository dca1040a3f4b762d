#pragma once

#include "game/core/local_settings.h"
#include "game/core/manager_root.h"
#include "game/core/prefs_store.h"
#include "game/core/server_clock.h"
#include "game/net/game_session.h"
#include "game/net/keyed_store.h"
#include "game/net/server_call.h"

// Everything of the game that outlives its scenes, in the order in which it needs each other. The program
// makes one before its first scene; each part is then found by its class.
class GameServices {
public:
	GameServices(Platform& platform, RequestDialogs& dialogs);

private:
	struct Ground {
		explicit Ground(Platform& platform);
	} ground; // texts and constants, which need no object

public:
	ServerClock clock;
	LocalSettings settings;
	PrefsStore prefs;
	KeyedStore store;
	RequestQueue queue;
	ServerCall calls;
	GameSession session;
	ManagerRoot managers;

private:
	void DropOldData(Platform& platform);

	Timer ticking;
	std::vector<Connection> connections;
};
