#pragma once

#include "engine/signal.h"

#include <functional>

// What the player sees of a request that fails.
namespace RequestErrors {

using Done = std::function<void(int code)>; // 1: success

void ShowErrorForCode(Fn onOk, int code);

// A trip between two screens: `request` is sent while none is up and reports its code once. Then `screenId`
// comes, or the error and after it the screen that asked.
void SendThenChangeScreen(int screenId, std::function<void(Done)> request);

} // namespace RequestErrors
