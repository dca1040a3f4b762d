#pragma once

#include "publisher/account/head_image.h"

// The publisher's screen for the player's head image, as the game draws it.
using HeadImageScreen = account::SetHeadImageViewController;
using HeadImageNotice = account::UINotifyView;
using account::NotifyImage;
