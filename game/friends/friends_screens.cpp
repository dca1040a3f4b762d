#include "game/friends/friends_screens.h"

void RegisterFriendsScreens() {}
