#pragma once

#include "platform/files.h"
#include "platform/json.h"

// An object in a file of a few pages that must not get lost. It bears the sum of its content, and a copy lies
// beside it as NAME.copy: whatever happens to one of them, the other goes on.
Json ReadKept(const std::filesystem::path&); // empty when there is none; what can't be read is set aside
bool WriteKept(const std::filesystem::path&, Json object, FileMode = FileMode::Everyone);
