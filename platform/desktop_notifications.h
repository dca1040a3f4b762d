#pragma once

#include <string>

// Has the desktop's notification service tell the player something. False when there is none, and then nobody
// is told. Blocks: for workers only.
bool NotifyDesktop(const std::string& application, const std::string& text);
