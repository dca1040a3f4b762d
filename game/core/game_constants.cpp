/*
 * Keeps one table of numbered settings: it starts with defaults, the server's JSON overwrites some
 * entries, and typed getters read them. Numbers count from 1 and the array from 0, so number n
 * lies at n - 1. The default decides each setting's type, and the getters insist on that type.
 */
#include "game/core/game_constants.h"

#include "game/core/common.h"
#include "game/core/watchdog.h"
#include "game/data/fields.h"

#include <array>
#include <fmt/format.h>
#include <random>

using Values = std::array<GameConstants::Value, 78>;

// Draws a new guest number, 0 to 9998, at each call, so a Reset also changes the guest's default
// name.
static Values Defaults() {
	const std::string guest = "Guest" + std::to_string(std::random_device()() % 9999);
	const std::string none;
	// How a literal is written picks its type: 300.0 is a double, while 300 would be an int and
	// make Number throw.
	return {
		false, false, true, "game", false, false, false, false, false, false,                        // 1-10
		false, 0, 0, 300.0, 60, 60, 86400.0, false, false, true,                                     // 11-20
		false, guest, "Player", "Friend", none, none, none, none, none, none,                        // 21-30
		none, none, none, 2, 20, 500, 250, 350, 1800, 0,                                             // 31-40
		0, 33, 200, 1.5, 1.5, 4, 4, 1, none, 170.0,                                                  // 41-50
		"http://127.0.0.1:8620/patch", "patch", false, true, true, true, "desktop", "1", none, none, // 51-60
		none, none, none, none, none, none, none, none, none, none,                                  // 61-70
		none, none, "game", 8623, 1.3, 9, 2, "en",                                                   // 71-78
	};
}

static Values values = Defaults();

void GameConstants::Reset() {
	values = Defaults();
	modeFeatureEnabled = noticeFeatureEnabled = true;
}

// Entries that are not sent keep their present value, not their default; only Reset brings the
// defaults back.
void GameConstants::Apply(const Json& constants) {
	if (!constants.is_object()) return;
	const JsonReader reader(constants);
	for (const auto& [key, json] : constants.items()) {
		int number = 0;
		if (!key.starts_with('c') || !ParseNumber(std::string_view(key).substr(1), number)) continue;
		if (number < 1 || number > static_cast<int>(values.size())) continue;
		// The visitor gets a reference to the type held now, so reading can't turn a setting into
		// another type.
		std::visit([&](auto& value) { reader.Read(json, value); }, values[number - 1]);
	}
}

// An unknown number throws std::out_of_range, a wrong type std::bad_variant_access.
bool GameConstants::Flag(int number) { return std::get<bool>(values.at(number - 1)); }
int GameConstants::Int(int number) { return std::get<int>(values.at(number - 1)); }
double GameConstants::Number(int number) { return std::get<double>(values.at(number - 1)); }
// The reference points into the table, so a later Reset or Apply can change the text behind it.
const std::string& GameConstants::Text(int number) { return std::get<std::string>(values.at(number - 1)); }

void GameConstants::SetServerText(std::string text) {
	Watchdog::Log("server text: " + text);
	values[48] = std::move(text);
}

void GameConstants::SetPatchBaseUrl(std::string url) {
	while (url.ends_with('/')) url.pop_back();
	values[50] = std::move(url);
}

bool GameConstants::IsVersionAtLeastClient(std::string_view version) {
	if (Flag(10)) return false;
	double number;
	// An unparsed number is not compared. With the default 1.3, "1.3" passes and "1.2" fails.
	return !ParseNumber(version, number) || number >= ClientVersion();
}

std::string GameConstants::BuildVersionQuery() {
	return fmt::format("{}/list?t={}&v={}", PatchBaseUrl(), Common::GetServerUnixTime(), ClientVersion());
}
