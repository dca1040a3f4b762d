#pragma once

#include "game/data/fields.h"

// Addresses and signatures of game requests, the same on both ends.
namespace signing {

inline constexpr std::string_view defaultKey = "loopback";

// k=v&k=v in the order given; keys stay as they are.
std::string BuildQuery(const Params& params);

// Lower hex, over the path and the sorted query; "sig" itself is left out.
std::string Sign(std::string_view path, Params query, std::string_view key = defaultKey);

// These travel in the body, all others in the address.
bool IsFormName(std::string_view name);

} // namespace signing
