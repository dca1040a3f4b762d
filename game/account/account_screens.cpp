#include "game/account/account_screens.h"

void RegisterAccountScreens() {}
