#pragma once

// What the account's screens hand each other: GameServer::Player().Of<AccountWork>().
struct AccountWork {
	bool binds = false; // the form secures the present player instead of making another
};
