#include "server/game_service.h"

#include "platform/log.h"

using namespace GameJSON;

static constexpr int answersKeptFor = 24 * 3600;

static Json ToAnswer(const Refusal& refusal) { return {{"code", refusal.code}, {"error", refusal.reason}}; }

GameService::GameService(const Settings& settings, const Clock& clock)
	: world(settings.world), settings(settings), clock(clock),
	  database((std::filesystem::create_directories(settings.data), settings.data / "players.db")),
	  random(settings.seed) {
	database.Run(
		"CREATE TABLE IF NOT EXISTS accounts (id INTEGER PRIMARY KEY, login TEXT UNIQUE, salt TEXT, "
		"secret TEXT, uid INTEGER, bound TEXT);"
		"CREATE TABLE IF NOT EXISTS sessions (token TEXT PRIMARY KEY, account INTEGER, time INTEGER);"
		"CREATE TABLE IF NOT EXISTS players (uid INTEGER PRIMARY KEY, state TEXT);"
		"CREATE TABLE IF NOT EXISTS answers (account INTEGER, nonce TEXT, time INTEGER, answer TEXT, "
		"PRIMARY KEY (account, nonce));"
		"CREATE INDEX IF NOT EXISTS answers_by_time ON answers (time);"
		"CREATE TABLE IF NOT EXISTS clears (label TEXT PRIMARY KEY, uid INTEGER, data TEXT);");

	On(&GameService::CheckAccount);
	On(&GameService::FindBinding);
	On(&GameService::Bind);
	On(&GameService::CreatePlayer);
	On(&GameService::EnterGame);
	On(&GameService::EnterGameAgain);
	On(&GameService::Refresh);

	On(&GameService::FindHelpers);
	On(&GameService::EnterFloor);
	On(&GameService::ClearFloor);
	On(&GameService::RetryFloor);
	On(&GameService::FailFloor);

	On(&GameService::SaveTeams);
	On(&GameService::MergeCards);
	On(&GameService::EvolveCard);
	On(&GameService::SellCards);
	On(&GameService::EnlargeBox);
	On(&GameService::RestoreStamina);
	for (const std::string kind : {"friend", "paid"})
		for (const bool many : {false, true}) {
			request::LuckyDraw draw;
			draw.kind = kind;
			draw.many = many;
			handlers[draw.Path()] = [this, draw](Player& player, const Parameters& given) {
				request::LuckyDraw request = FromParams<request::LuckyDraw>(given);
				request.kind = draw.kind;
				request.many = draw.many;
				return ToJson(Draw(player, request));
			};
		}

	On(&GameService::ListFriends);
	On(&GameService::ListRequests);
	On(&GameService::ListFriendsOf);
	On(&GameService::FindPlayer);
	On(&GameService::AskFriend);
	On(&GameService::AcceptFriend);
	On(&GameService::DeclineFriend);
	On(&GameService::RemoveFriend);
	On(&GameService::AcceptAll);
	On(&GameService::DeclineAll);
	On(&GameService::Ranking);
	On(&GameService::Inbox);
	On(&GameService::ClaimGifts);
	On(&GameService::SendGift);
}

std::string GameService::Answer(std::string_view path, const Parameters& given) {
	const std::lock_guard lock(mutex);
	now = static_cast<int>(clock.Now());
	try {
		return Handle(path, given);
	} catch (const Refusal& refusal) {
		return Finish(ToAnswer(refusal));
	} catch (...) {
		LogException(path);
		return Finish({{"code", ServerFailed}});
	}
}

std::string GameService::Handle(std::string_view path, const Parameters& given) {
	if (path == request::ConfigEntry::endPoint.path) return Finish(ToJson(Configuration()));
	if (path == request::VerifyAccount::endPoint.path || path == request::RegisterAccount::endPoint.path)
		return Finish(ToJson(VerifyAccount(
			FromParams<request::AccountRecord>(given), path == request::RegisterAccount::endPoint.path)));

	const auto found = FindSession(given);
	if (!found) throw Refusal{NotLoggedIn, "not logged in"};
	session = *found;
	const auto handler = handlers.find(path);
	if (handler == handlers.end()) return Finish({{"code", Success}});
	return HandleForPlayer(handler->second, given);
}

std::string GameService::HandleForPlayer(const Handler& handler, const Parameters& given) {
	const auto nonceGiven = given.find("nonce");
	const std::string nonce = nonceGiven == given.end() ? "" : nonceGiven->second;
	if (Statement known(database, "SELECT answer FROM answers WHERE account = ? AND nonce = ?");
		known.With(session.account, nonce).Next())
		return known.Text(0);

	Transaction transaction(database);
	const auto stored = LoadPlayer(session.uid);
	const Player before = stored ? *stored : NewPlayer(session.uid);
	Player player = before;
	player.RegainStamina(now);
	Json answer;
	try {
		answer = handler(player, given);
		answer["code"] = Success;
	} catch (const Refusal& refusal) {
		player = before;
		answer = ToAnswer(refusal);
	}

	if (answer["code"] == Success) {
		answer["user"] = ToJson(player.Record(world, now));
		const auto cards = player.CardLines();
		if (!answer.contains("cards") && cards != before.CardLines()) answer["cards"] = cards;
		if (!answer.contains("teams") && player.decks != before.decks)
			answer["teams"] = ToJson(Teams{player.decks});
	}
	if (player.uid != nobody) SavePlayer(player);

	const std::string text = Finish(std::move(answer));
	if (!nonce.empty()) {
		Statement(database, "DELETE FROM answers WHERE time < ?").With(now - answersKeptFor).Run();
		Statement(database, "INSERT INTO answers VALUES (?, ?, ?, ?)")
			.With(session.account, nonce, now, text)
			.Run();
	}
	transaction.Commit();
	return text;
}

std::string GameService::Finish(Json answer) const {
	answer["time"] = now;
	return WriteJson(answer);
}

Player GameService::NewPlayer(int uid, int starter) const {
	Player player;
	player.uid = uid;
	player.name = "Traveller " + std::to_string(uid);
	player.starter = starter;
	player.Begin(world, now);
	return player;
}

std::optional<Player> GameService::LoadPlayer(int uid) {
	Statement found(database, "SELECT state FROM players WHERE uid = ?");
	if (!found.With(uid).Next()) return {};
	const auto state = ParseJson(found.Text(0));
	if (!state) throw std::runtime_error("player " + std::to_string(uid) + " is unreadable");
	return FromJson<Player>(*state);
}

void GameService::SavePlayer(const Player& player) {
	Statement(database, "INSERT OR REPLACE INTO players VALUES (?, ?)")
		.With(player.uid, WriteJson(ToJson(player)))
		.Run();
}
