#pragma once

#include "engine/signal.h"

// What the player sees of a request that fails.
namespace RequestErrors {

void ShowErrorForCode(Fn onOk, int code);

} // namespace RequestErrors
