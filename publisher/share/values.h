#pragma once

#include "platform/basics.h"

#include <optional>
#include <string>

namespace share {

// On the wire and in archives, none and empty differ.
using Text = std::optional<std::string>;
using Data = std::optional<Bytes>;

} // namespace share
