#include "publisher/pay/settings.h"

// The settings file that comes with the game.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
	pay::APGlobalInfoManager settings{Application(Json::object())};
	pay::LoadConfigFile(settings, AsText(std::as_bytes(std::span(data, size))));
	return 0;
}
