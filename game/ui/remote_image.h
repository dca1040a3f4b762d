#pragma once

#include "platform/http.h"

#include <functional>
#include <memory>
#include <string>

class Texture;

namespace RemoteImage {

// A picture from somewhere else. It comes as long as the transfer is kept; without an address, or if it can't
// be had, never.
HttpTransfer Load(std::string url, std::function<void(std::shared_ptr<Texture>)> onLoaded);

} // namespace RemoteImage
