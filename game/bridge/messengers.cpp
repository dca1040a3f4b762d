/*
 * Takes a messenger as set up if the application's information holds an ID for its login type.
 */
#include "game/bridge/messengers.h"

#include "engine/engine.h"
#include "platform/platform.h"

bool HasMessenger(std::string_view loginType) {
	const Application& application = Engine::Get().platform.application;
	if (loginType == "ZQ") return !application.Info("ZQAppID").empty();
	return loginType == "Pixtal" && !application.Info("PXAppID").empty();
}
