#include "platform/files.h"
#include "server/game_service.h"

#include <fmt/format.h>

// One of each player, so that nobody can fill the disk.
GameJSON::BaseJson GameService::TakeReport(Player& player, const request::ClientError& report) {
	const auto file = settings.data / "reports" / fmt::format("{}.json", player.uid);
	std::filesystem::create_directories(file.parent_path());
	const std::string text = ToJson(report).dump(-1, ' ', false, Json::error_handler_t::replace);
	if (!WriteFile(file, AsBytes(text))) throw std::runtime_error("the report could not be written");
	return {};
}
