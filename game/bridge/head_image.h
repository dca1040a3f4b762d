#pragma once

#include "game/bridge/publisher_service.h"
#include "publisher/account/head_image.h"

// The publisher's screen for the player's head image, as the game draws it.
using HeadImageNotice = account::UINotifyView;
using account::NotifyImage;
