#pragma once

#include <string>
#include <string_view>
#include <vector>

// The device's functions by name. Those that only a phone has do nothing here and answer an empty text, which
// reads as 0 or false.
namespace NativeEntryPoints {

std::string Call(std::string_view name, const std::vector<std::string>& arguments = {});

}
