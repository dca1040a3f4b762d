#pragma once

#include "platform/thread.h"
#include "server/faults.h"
#include "server/game_service.h"
#include "server/patch_service.h"

// Game server and patch server on one port of this machine. It listens from its making to its end.
class Server {
public:
	struct Settings : GameService::Settings {
		int port = 0;                  // 0: any free one
		std::filesystem::path bundles; // offered for download
		// Lets the owner of the data folder order faults: POST
		// /control/fault?key=...&kind=drop&path=...&times=1 &seconds=0&code=500, with the key that lies in
		// control.key there.
		bool control = false;
	};
	Server(const Settings&, const Clock&);
	~Server();

	int Port() const { return port; }
	const std::string& Address() const { return game.address; }

	GameService game;
	PatchService patches;
	Faults faults;

private:
	struct Wire;
	std::unique_ptr<Wire> wire;
	int port = 0;
	Thread thread;
};
