#pragma once

#include "game/data/signing.h"
#include "platform/database.h"
#include "platform/digest.h"
#include "platform/fake.h"
#include "server/server.h"

#include <httplib.h>

// What is kept of the only player in a server's folder.
inline Json ReadPlayerIn(const std::filesystem::path& data) {
	Database players(data / "players.db", "");
	return *ParseJson(players.Run("SELECT state FROM players").value->at(0).Text(0));
}

// A server of its own on a free port, with an empty folder that outlives its restarts. Its clock stands
// still.
class TestServer {
public:
	explicit TestServer(bool newPlayers = false) {
		settings.data = files.folders.documents / "server";
		settings.bundles = files.folders.documents / "offered";
		settings.world = ResourceFolder() / "data";
		settings.newPlayers = newPlayers;
		settings.seed = 1;
		Restart();
	}
	void Stop() { server.reset(); }
	void Restart() {
		server.reset();
		server = std::make_unique<Server>(settings, clock);
		settings.port = server->Port(); // clients go on with the address that they know
	}
	Server* operator->() { return server.get(); }

	// What it knows of its only player, who hears of a change when he comes again.
	Json ReadPlayer() const { return ReadPlayerIn(settings.data); }
	void WritePlayer(const Json& state) {
		Database(settings.data / "players.db", "").Run("UPDATE players SET state = ?", {state.dump()});
	}

	FakeClock clock;
	Server::Settings settings;

private:
	FakePlatform files; // for its temporary folder
	std::unique_ptr<Server> server;
};

// Speaks the server's language without the game: one account, its session and what it was told last.
class RawClient {
public:
	RawClient(std::string address, std::string account)
		: address(std::move(address)), account(std::move(account)) {}

	struct Reply {
		bool arrived = false;
		int status = 0;
		std::string text;
	};
	// Sends the parameters as they are; those of a form in the body.
	Reply Send(std::string_view path, const Params& given) {
		httplib::Client http(address);
		http.set_read_timeout(10);
		Params query, form;
		for (const auto& param : given) (signing::IsFormName(param.first) ? form : query).push_back(param);
		const std::string target = "/game/" + std::string(path) + "?" + signing::BuildQuery(query);
		const httplib::Result result =
			form.empty() ? http.Get(target)
						 : http.Post(target, signing::BuildQuery(form), "application/x-www-form-urlencoded");
		if (!result) return {};
		return {true, result->status, result->body};
	}

	Params Signed(std::string_view path, Params given) const {
		if (!token.empty()) given.insert(given.end(), {{"uid", uid}, {"token", token}});
		if (std::ranges::find(given, "nonce", &Params::value_type::first) == given.end())
			given.emplace_back("nonce", RandomHex(8));
		Params query;
		std::ranges::copy_if(given, std::back_inserter(query),
			[](const auto& param) { return !signing::IsFormName(param.first); });
		given.emplace_back("sig", signing::Sign(path, query));
		return given;
	}

	template <class Request>
	typename Request::Answer Ask(const Request& request, const std::string& nonce = {}) {
		std::string path(Request::endPoint.path);
		if constexpr (requires { request.Path(); }) path = request.Path();
		Params params = ToParams(request);
		if (!nonce.empty()) params.emplace_back("nonce", nonce);
		last = Send(path, Signed(path, std::move(params)));
		return FromJson<typename Request::Answer>(ParseJson(last.text).value_or(Json::object()));
	}

	GameJSON::NewLogin Login(const std::string& secret = "s") {
		request::VerifyAccount verify;
		verify.action = "Guest";
		verify.account = account;
		verify.secret = secret;
		if (const auto verified = Ask(verify); verified.data) {
			uid = verified.data->uid;
			token = verified.data->token;
		}
		return Ask(request::NewLogin());
	}

	std::string address, account, uid, token;
	Reply last;
};
