#pragma once

#include "game/bridge/publisher_service.h"

#include <functional>
#include <string>

// What the game shows to others: a picture of the screen.
namespace ShareService {

// A PNG of the screen as it stands in a moment.
void CaptureForShare(std::function<void(ByteView png)> done);

} // namespace ShareService
