#pragma once

#include <string>

// What the account's screens hand each other: GameServer::Player().Of<AccountWork>().
struct AccountWork {
	bool isOutside = false; // he has come from the title, and is nobody yet
	bool binds = false;     // the form secures the present player instead of making another
	std::string address;    // typed in one form, for the other
};
