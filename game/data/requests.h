#pragma once

// Every request to the game server.
#include "game/data/requests/account.h"
#include "game/data/requests/cards.h"
#include "game/data/requests/floors.h"
#include "game/data/requests/friends.h"
#include "game/data/requests/gifts.h"
#include "game/data/requests/shop.h"
