#pragma once

#include "platform/basics.h"

#include <optional>

Bytes Gzip(ByteView); // nothing stays nothing
// Reads gzip and zlib streams; a cut one gives what there is. None when it is neither, or longer than the
// limit.
std::optional<Bytes> Gunzip(ByteView, std::size_t limit = 64 << 20);
