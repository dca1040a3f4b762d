#pragma once

#include "platform/device.h"

namespace share {

double SystemVersion(const Device&); // 7.1 for "7.1.2"

// From then on the messenger apps share one board and log players in without it.
inline bool IsiOS7plus(const Device& device) { return SystemVersion(device) > 6.9; }

} // namespace share
