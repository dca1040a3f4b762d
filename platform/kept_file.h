#pragma once

#include "platform/files.h"

// A file in somebody else's format that must not get lost. Its copy, NAME.copy, ends with the sum of its
// content: while that is whole it tells what the file holds, unless somebody else has written the file since.
std::optional<Bytes> ReadKeptFile(const std::filesystem::path&, std::size_t limit = 16 << 20);
bool WriteKeptFile(const std::filesystem::path&, ByteView, FileMode = FileMode::OwnerOnly);
