#pragma once

#include "game/data/requests/account.h"

#include <functional>
#include <string>

// Begins the game anew with this login. One that the server refuses changes nothing: the player is told, and
// goes on as before.
void SwitchLogin(const request::AccountRecord&, std::string refusalNotice, bool isNew = false);
