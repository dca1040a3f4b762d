/*
 * Gathers the state of the player, floor and team into a numbered report, and holds the signals
 * declared beside it. BuildClientReport names the values by their position, and ToFigures turns
 * the same report into request parameters.
 */
#include "game/net/client_report.h"

#include "game/core/common.h"
#include "game/core/local_settings.h"
#include "game/net/game_server.h"
#include "game/net/server_call.h"

#include <fmt/format.h>

Json BuildClientReport() {
	const PlayerState& player = GameServer::Player();
	// Without a profile the report is still complete, with the values of an empty record.
	const OwnPlayerRecord profile = player.profile ? *player.profile : OwnPlayerRecord();
	const GameJSON::UserRecord& user = profile.user;
	const TeamCards& team = player.ActiveTeam();
	// A share, so 30 of 40 gives 0.75; a maximum of 0 gives 0 instead of a division by zero.
	const float stamina = user.staminaMax > 0 ? static_cast<float>(user.stamina) / user.staminaMax : 0;

	// The position is the name, so a value taken out would rename those after it. That is why
	// withheld values stay as null.
	const Json values = {// The player.
		user.level, user.exp, user.name, user.coins, stamina, user.diamonds, user.friendPoints, user.stamina,
		user.staminaMax, profile.cards.Count(), user.box, user.cost, user.openTeams,
		// The floor.
		player.TeamIndex(), player.floor ? player.floor->id : 0, player.stage ? player.stage->id : 0,
		player.waveIndex, player.bonusA, player.bonusB, Common::GetServerUnixTime(),
		// The team.
		team.TotalCost(), team.TotalStat1(), team.TotalStat3(), team.ElementStat2(1), team.ElementStat2(2),
		team.ElementStat2(3), team.ElementStat2(4),
		// The login: its kind alone. What proves who the player is stays where it is needed.
		nullptr, std::string(LocalSettings::Instance().loginType), nullptr, nullptr, nullptr,
		// Counters.
		user.counter1, user.counter2.value_or(GameJSON::Value()).value, user.counter5};

	Json report = Json::object();
	// The size is read before the new entry exists: the first value becomes r01, the last r35.
	for (const Json& value : values) report[fmt::format("r{:02}", report.size() + 1)] = value;
	return report;
}

Params ToFigures(const Json& report) {
	Params figures;
	for (const auto& [name, value] : report.items()) {
		// Text goes without the quotes that dump would add, and null becomes an empty parameter.
		figures.emplace_back(name, value.is_string() ? value.get<std::string>()
								   : value.is_null() ? ""
													 : value.dump());
	}
	return figures;
}

Signal<>& GameServer::SignalHandler() {
	// Created at the first call and shared by everyone who connects or emits.
	static Signal<> arrived;
	return arrived;
}

Signal<>& GameServer::DoneCallback() {
	static Signal<> done;
	return done;
}

std::string GameServer::PendingRequest() { return ServerCall::Instance().AwaitedPath(); }
