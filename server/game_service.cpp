/*
 * Turns a request's path and parameters into an answer in JSON. Requests take turns, because they
 * share `now`, `session` and the database. Configuration and accounts are served without a
 * session; for the rest Handle finds the session first, then HandleForPlayer looks for an answer
 * already given to the same nonce. If there is none, CarryOut loads the player, brings him up to
 * date, runs the handler from the table and saves him. That save and the kept answer share one
 * transaction, so a repeat can't find one without the other.
 */
#include "server/game_service.h"

#include "platform/log.h"

#include <algorithm>

using namespace GameJSON;

// In seconds, 86400. An older answer loses its text but keeps its row, so that a late repeat is
// still recognised and not carried out again.
static constexpr int answersKeptFor = 24 * 3600; // what was asked is known for good

// Asked when the handler table has nothing for a path, so a path listed here that has a handler
// still reaches it. The paths named here get their success without a line in the log.
static bool WantsOnlyToArrive(std::string_view path) {
	static constexpr std::string_view paths[] = {request::RawRequest::endPoint.path,
		request::FloorNumber::endPoint.path, request::PushToken::endPoint.path,
		request::ClientError::endPoint.path, request::SyncValues::endPoint.path};
	return path.starts_with(request::miscPath) || std::ranges::find(paths, path) != std::end(paths);
}

static Json ToAnswer(const Refusal& refusal) { return {{"code", refusal.code}, {"error", refusal.reason}}; }

// It has to run on a database that already has these tables, hence IF NOT EXISTS. FULL makes a
// commit reach the disk before it counts as done, which WAL alone doesn't promise. The index
// `whole_answers` holds just the rows that still have text; SQLite can use it for the clean-up in
// HandleForPlayer because that query repeats the condition `answer <> ''`. The key of `answers`
// includes the account, so two accounts may use the same nonce.
static constexpr const char* schema = R"(
	PRAGMA journal_mode = WAL;
	PRAGMA synchronous = FULL;
	CREATE TABLE IF NOT EXISTS accounts
		(id INTEGER PRIMARY KEY, login TEXT UNIQUE, salt TEXT, secret TEXT, uid INTEGER, bound TEXT);
	CREATE INDEX IF NOT EXISTS accounts_by_player ON accounts (uid);
	CREATE TABLE IF NOT EXISTS sessions (token TEXT PRIMARY KEY, account INTEGER, time INTEGER);
	CREATE INDEX IF NOT EXISTS sessions_by_time ON sessions (time);
	CREATE TABLE IF NOT EXISTS players (uid INTEGER PRIMARY KEY, state TEXT);
	CREATE TABLE IF NOT EXISTS answers
		(account INTEGER, nonce TEXT, time INTEGER, answer TEXT, PRIMARY KEY (account, nonce));
	DROP INDEX IF EXISTS answers_by_time;
	CREATE INDEX IF NOT EXISTS whole_answers ON answers (time) WHERE answer <> '';
	CREATE TABLE IF NOT EXISTS purchases (id TEXT PRIMARY KEY, uid INTEGER, diamonds INTEGER, time INTEGER);
	CREATE TABLE IF NOT EXISTS standings (uid INTEGER PRIMARY KEY, floors INTEGER);
	CREATE INDEX IF NOT EXISTS standings_by_floors ON standings (floors);
	CREATE TABLE IF NOT EXISTS clears (label TEXT PRIMARY KEY, uid INTEGER, data TEXT);
)";

// Members are initialised in the order of the header, `world` and `news` before the member
// `settings`. That works because the initialisers read the parameter of the same name. The clock
// is kept as a reference and must outlive this object.
GameService::GameService(const Settings& settings, const Clock& clock)
	: world(settings.world), news(settings.data / "news.json", settings.world / "news.json"),
	  settings(settings), clock(clock),
	  database(settings.data / "players.db", schema, Database::Damage::Rescue), dice(settings.seed) {
	// Query throws on an error, so the constructor fails here rather than the first request.
	Query("SELECT 1 FROM players"); // a folder that cannot be written shows now

	// On takes the path from the request type in the method's signature, so a new request needs
	// its method and a line here. A second method for the same path would replace the first.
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
	// Draws have a path for each pair of kind and number, four in all, so they can't go through
	// On, which knows one path per type.
	for (const std::string kind : {"friend", "paid"})
		for (const bool many : {false, true}) {
			request::LuckyDraw draw;
			draw.kind = kind;
			draw.many = many;
			handlers[draw.Path()] = [this, draw](Player& player, const Parameters& given) {
				request::LuckyDraw request = FromParams<request::LuckyDraw>(given);
				// The path decides these two, whatever the parameters say.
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
	On(&GameService::TellFriends);
	On(&GameService::RankFriends);
	On(&GameService::RankAll);
	On(&GameService::Inbox);
	On(&GameService::ClaimGifts);
	On(&GameService::SendGift);

	On(&GameService::ListRewards);
	On(&GameService::TakeReport);
	On(&GameService::RewardPage);
	On(&GameService::ClaimReward);
	On(&GameService::ListPresents);
	On(&GameService::ChoosePresent);
	On(&GameService::TellEmergency);
	On(&GameService::TellMessage);
	On(&GameService::NoteSeen);
	On(&GameService::Chat);
	On(&GameService::RedeemCode);
}

std::string GameService::Answer(std::string_view path, const Parameters& given) {
	// Taken before `now` and `session` are touched, since the next request overwrites both.
	auto turn = turns.Take();
	// Read once, so that all times within a request agree.
	now = static_cast<int>(clock.Now());
	std::string answer;
	try {
		answer = Handle(path, given);
	} catch (const Refusal& refusal) {
		// Refusals from outside a handler end here, such as a missing session. Those of a handler
		// are caught in CarryOut, which adds the player's state.
		answer = Finish(ToAnswer(refusal));
	} catch (...) {
		LogException(path);
		answer = Finish({{"code", ResultCode::ServerFailed}});
	}
	// The answer goes out only when End agrees. Otherwise the client hears of a failure, even if
	// the handler had succeeded.
	return turns.End(turn) ? answer : Finish({{"code", ResultCode::ServerFailed}});
}

std::string GameService::Handle(std::string_view path, const Parameters& given) {
	if (path == request::ConfigEntry::endPoint.path) return Finish(ToJson(Configuration()));
	const bool registers = path == request::RegisterAccount::endPoint.path;
	if (registers || path == request::VerifyAccount::endPoint.path) {
		const auto account = FromParams<request::AccountRecord>(given);
		// Stays outside the Atomically below, because the turn passes to others while it works.
		const Concealed secret = ConcealSecret(account);
		Json answer;
		Atomically([&] { answer = ToJson(VerifyAccount(account, secret, registers)); });
		return Finish(std::move(answer));
	}

	const auto found = FindSession(given);
	if (!found) throw Refusal{ResultCode::UnknownSession, "not logged in"};
	// FindAnswer, KeepAnswer and CarryOut read this member, so it must be set before they run.
	session = *found;
	const auto handler = handlers.find(path);
	// An unknown path is answered with success, but after the session check: who isn't logged in
	// gets UnknownSession here too.
	if (handler == handlers.end()) {
		if (!WantsOnlyToArrive(path)) Log("Nobody serves the path " + std::string(path));
		return Finish({{"code", ResultCode::Success}});
	}
	return HandleForPlayer(handler->second, given);
}

// With a nonce the first arrival is carried out and its text kept; the second finds that text and
// doesn't reach the handler. Without a nonce every arrival is carried out.
std::string GameService::HandleForPlayer(const Handler& handler, const Parameters& given) {
	const auto nonceGiven = given.find("nonce");
	const std::string nonce = nonceGiven == given.end() ? "" : nonceGiven->second;
	if (const auto known = FindAnswer(nonce)) return Repeat(*known);

	std::string text;
	Atomically([&] {
		// A handler's refusal comes back as an ordinary answer and is kept like one, so repeating
		// it doesn't try again.
		text = Finish(CarryOut(handler, given));
		if (nonce.empty()) return;
		// At 200000 this empties the answers from before 113600. The second condition passes over
		// those already empty.
		Query("UPDATE answers SET answer = '' WHERE time < ? AND answer <> ''", {now - answersKeptFor});
		KeepAnswer(nonce, text);
	});
	return text;
}

// Nothing means that the nonce is new, an empty text that it was answered too long ago. Callers
// must tell the two apart, or an old request would be carried out twice.
std::optional<std::string> GameService::FindAnswer(const std::string& nonce) {
	const Rows known =
		Query("SELECT answer FROM answers WHERE account = ? AND nonce = ?", {session.account, nonce});
	if (known.empty()) return {};
	return known[0].Text(0);
}

void GameService::KeepAnswer(const std::string& nonce, const std::string& answer) {
	Query("INSERT INTO answers VALUES (?, ?, ?, ?)", {session.account, nonce, now, answer});
}

// What was done stays done, and the player hears how he stands by now.
std::string GameService::Repeat(const std::string& text) {
	const auto player = LoadPlayer(session.uid);
	Json state = Json::object();
	if (player) TellState(*player, state);
	auto answer = ParseJson(text);
	// An emptied text doesn't parse. The request isn't done again, but the refusal carries the
	// present state.
	if (!answer) {
		state.update(ToAnswer({ResultCode::Refused, "done long ago"}));
		return Finish(std::move(state));
	}
	// Only fields that the old answer had are renewed, so it keeps its shape: one with "user" but
	// no "cards" gets a new "user" and still no "cards".
	for (auto& [name, value] : state.items())
		if (answer->contains(name)) (*answer)[name] = std::move(value);
	return Finish(std::move(*answer));
}

UserRecord GameService::RecordOf(const Player& player) const {
	UserRecord record = player.Record(world, now);
	const auto sheet = news.Sheet();
	const NewsItem* notice = sheet->NextUrgent(player, now);
	// -1 stands for no urgent notice.
	record.gateSeconds = notice ? notice->Wait(now) : -1;
	record.shop = ShopFor(player);
	return record;
}

// The player comes by value: stamina and news are brought up to date for the telling, and nothing
// of it is saved.
void GameService::TellState(Player player, Json& answer) {
	player.RegainStamina(now);
	ReadNews(player);
	answer["user"] = ToJson(RecordOf(player));
	answer["cards"] = player.CardLines();
	answer["teams"] = ToJson(Teams{player.decks});
}

Json GameService::CarryOut(const Handler& handler, const Parameters& given) {
	const auto stored = LoadPlayer(session.uid);
	// Kept as loaded, to see below whether cards or teams have changed. An account without a
	// player gets a fresh one to work on.
	const Player before = stored ? *stored : NewPlayer(session.uid);
	// The handler works on a copy, so a refusal drops whatever it had already changed in the
	// player, along with the regained stamina.
	Player player = before;
	player.RegainStamina(now);
	CatchUp(player);
	Json answer;
	try {
		answer = handler(player, given);
	} catch (const Refusal& refusal) {
		// Whoever asks for what he can't have may know an old state of his.
		answer = ToAnswer(refusal);
		if (stored) TellState(*stored, answer);
		return answer;
	}

	Favour(player); // from now on: he paid what he had been shown
	answer["code"] = ResultCode::Success;
	answer["user"] = ToJson(RecordOf(player));
	const auto cards = player.CardLines();
	// Cards are sent when they differ from those loaded, unless the handler has put in its own.
	// Teams follow the same rule.
	if (!answer.contains("cards") && cards != before.CardLines()) answer["cards"] = cards;
	if (!answer.contains("teams") && player.decks != before.decks)
		answer["teams"] = ToJson(Teams{player.decks});
	// Accounts without a player share the uid `nobody`, so a row for it would mix them up. The uid
	// is tested after the handler, which may have given the player one of his own.
	if (player.uid != nobody) SavePlayer(player);
	return answer;
}

// Works everything out anew, so that specials which have ended leave nothing behind. Boosts don't
// add up, the highest counts: his own 2 and a special's 3 give 3.
void GameService::Favour(Player& player) const {
	player.boost = player.boostEnd > now ? 2 : 0;
	player.halfStamina = false;
	player.offers.clear();
	player.stageBonus = {};
	const auto sheet = news.Sheet();
	for (const Special& special : sheet->specials) {
		if (!special.IsOn(now) || !special.IsFor(player)) continue;
		player.boost = std::max(player.boost, special.merging);
		player.halfStamina |= special.halfStamina;
		// A price of 0 means that this special has no draw to offer.
		if (special.drawPrice > 0)
			player.offers.push_back({special.drawPrice, special.drawElement, special.End(now)});
		for (const int stage : special.stages)
			player.stageBonus.items.push_back({stage, special.coins, special.End(now)});
	}
}

std::string GameService::Finish(Json answer) const {
	// Set last, so a repeated answer gets the present time in place of its old one. The zone is in
	// whole hours: an offset of 7200 seconds gives 2.
	answer["time"] = now;
	answer["zone"] = clock.UtcOffset() / 3600;
	return WriteJson(answer);
}

// Stores nothing; the player lasts only if a caller saves him.
Player GameService::NewPlayer(int uid, int starter) const {
	Player player;
	player.uid = uid;
	player.name = "Traveller " + std::to_string(uid);
	player.starter = starter;
	player.Begin(world, now);
	if (settings.richCards > 0) player.Prosper(world, now, settings.richCards);
	return player;
}

// Turns an error of the database into an exception, which leads Answer to log it and report
// ServerFailed. Callers needn't check the result.
GameService::Rows GameService::Query(std::string_view sql, const std::vector<DbValue>& values) {
	auto result = database.Run(sql, values);
	if (result.error) throw std::runtime_error("players.db: " + result.error->text);
	return std::move(*result.value);
}

std::optional<Player> GameService::LoadPlayer(int uid) {
	const Rows found = Query("SELECT state FROM players WHERE uid = ?", {uid});
	if (found.empty()) return {};
	const auto state = ParseJson(found[0].Text(0));
	// Unreadable is not the same as missing. Were nothing returned here, CarryOut would begin a
	// new player and save him over the damaged row.
	if (!state) throw std::runtime_error("player " + std::to_string(uid) + " is unreadable");
	return FromJson<Player>(*state);
}

// Replaces the whole row. CarryOut saves after the handler, so anything a handler has itself saved
// under the same uid is overwritten.
void GameService::SavePlayer(const Player& player) {
	Query("INSERT OR REPLACE INTO players VALUES (?, ?)", {player.uid, WriteJson(ToJson(player))});
}
