#pragma once

#include "game/data/signing.h"
#include "platform/thread.h"
#include "server/faults.h"
#include "server/game_service.h"
#include "server/login_pages.h"
#include "server/patch_service.h"
#include "server/payment_service.h"

// Game, patch and payment server on one port of this machine. It listens from its making to its end.
class Server {
public:
	struct Settings : GameService::Settings {
		int port = 0;                         // 0: any free one
		double patience = 4;                  // seconds that a request may take to arrive
		std::filesystem::path bundles;        // offered for download
		std::string key{signing::defaultKey}; // of the signatures
		// Lets the owner of the data folder, where control.key lies, order faults:
		// POST /control/fault?key=…&kind=drop&path=…&times=1&seconds=0&code=500
		bool control = false;
		bool login = false;                      // also stands in for the publisher's login
		Application application{Json::object()}; // what is for sale, and the keys of payments
	};
	Server(const Settings&, const Clock&);
	~Server();

	int Port() const { return port; }
	const std::string& Address() const { return game.address; }

	GameService game;
	PatchService patches;
	PaymentService payments;
	Faults faults;

private:
	struct Wire;
	std::optional<LoginPages> login;
	std::unique_ptr<Wire> wire;
	int port = 0;
	Thread thread;
};
