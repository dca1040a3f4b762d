/*
 * Registers accounts, opens and finds their sessions, ties them to players and answers the login.
 * ConcealSecret does the slow hashing with the mutex released, VerifyAccount then checks or adds
 * the account, and OpenSession hands out a token by which FindSession knows later requests. An
 * account may exist before its player: its uid is nobody until CreatePlayer fills it in. HasLogin,
 * HasPlayer, FindPlayer and PublisherAccounts lock the mutex themselves and DeliverDiamonds takes
 * a turn, so none of them may be called with the mutex held.
 */
#include "game/data/login_type.h"
#include "game/data/login_value.h"
#include "platform/digest.h"
#include "platform/text.h"
#include "server/game_service.h"

#include <nettle/pbkdf2.h>

using namespace GameJSON;

// In seconds: 2,592,000, which is 30 days.
static constexpr int sessionsKeptFor = 30 * 24 * 3600;

// Secrets are kept only in a form that does not give them away.
static std::string Conceal(std::string_view secret, std::string_view salt) {
	// Accounts store the salt and the result but not this number. Changing it, or the size of the
	// key, would make the secrets already stored fail to match.
	constexpr unsigned rounds = 20'000;
	Bytes key(32);
	pbkdf2_hmac_sha256(secret.size(), reinterpret_cast<const std::uint8_t*>(secret.data()), rounds,
		salt.size(), reinterpret_cast<const std::uint8_t*>(salt.data()), key.size(),
		reinterpret_cast<std::uint8_t*>(key.data()));
	return Sha256(key);
}

// Lets others have their turn for as long as it lives.
struct Unlocked {
	std::mutex& mutex;

	// The calling thread must hold the mutex already. This is a lock_guard turned round: the
	// destructor locks again, also when an exception leaves the scope.
	explicit Unlocked(std::mutex& mutex) : mutex(mutex) { mutex.unlock(); }
	~Unlocked() { mutex.lock(); }
};

// The first colon divides the kind from the account, and the queries below split there too. So an
// action must not contain a colon, while an account may.
static std::string LoginOf(const request::AccountRecord& given) { return given.action + ':' + given.account; }

// Some months have a title of their own.
static const char* VariantOfMonth(std::time_t now) {
	std::tm date{};
	localtime_r(&now, &date);
	// tm_mon counts from 0, so 11 and 0 are December and January, 3 is April and 9 is October.
	switch (date.tm_mon) {
	case 11:
	case 0: return "winter";
	case 3: return "spring";
	case 9: return "autumn";
	default: return "desktop";
	}
}

Entry GameService::Configuration() const {
	Entry answer{.data = EntryData{}};
	answer.code = ResultCode::Success;
	answer.data->server = address + "/game/";
	answer.data->constants = {{"c11", true}, {"c49", "Server on your own machine"},
		{"c51", address + "/patch"}, {"c57", VariantOfMonth(now)}, {"c59", address + "/news"},
		{"c60", address + "/help"}};
	return answer;
}

std::optional<GameService::Session> GameService::FindSession(const Parameters& given) {
	const auto token = given.find("token"), uid = given.find("uid");
	if (token == given.end() || uid == given.end()) return {};
	// The table holds digests of tokens, so the given one is hashed before it is looked up.
	const Rows found = Query(
		"SELECT a.id, a.uid, a.login FROM sessions s JOIN accounts a ON a.id = s.account WHERE s.token = ?",
		{Sha256(AsBytes(token->second))});
	if (found.empty()) return {};
	Session session{found[0].Integer(0), static_cast<int>(found[0].Integer(1))};
	const std::string login = found[0].Text(2), kind = login.substr(0, login.find(':'));
	// Mail and guest accounts leave session.login as it was made; other kinds put their name
	// there.
	if (kind != LoginType::mail && kind != LoginType::guest) session.login = kind;
	// Between creating a player and hearing of it, a client still calls itself nobody.
	session.knowsPlayer = uid->second == std::to_string(session.uid);
	// For an account with player 7, a client that says 7 knows its player, one that says nobody is
	// let in without knowing him, and one that says 8 gets no session.
	if (!session.knowsPlayer && uid->second != std::to_string(nobody)) return {};
	return session;
}

Verify GameService::OpenSession(std::int64_t account, int uid) {
	const std::string token = RandomHex(16);
	// Each opening also sweeps out what is too old, whichever account it belongs to.
	Query("DELETE FROM sessions WHERE time < ?", {now - sessionsKeptFor});
	Query("INSERT INTO sessions VALUES (?, ?, ?)", {Sha256(AsBytes(token)), account, now});
	Verify answer{.data = VerifyData{std::to_string(uid), token, true}};
	answer.code = ResultCode::Success;
	return answer;
}

// Must be called with the mutex held. An unknown login gets a fresh salt, which VerifyAccount
// stores with the new account.
GameService::Concealed GameService::ConcealSecret(const request::AccountRecord& given) {
	const Rows found = Query("SELECT salt FROM accounts WHERE login = ?", {LoginOf(given)});
	const std::string salt = found.empty() ? RandomHex(16) : found[0].Text(0);
	// The salt is already copied, so nothing below needs the database while others use it. The
	// result is complete before the mutex is locked again, but the account may have changed
	// meanwhile, which is why VerifyAccount reads it anew.
	const Unlocked others(turns.mutex);
	return {salt, Conceal(given.secret, salt)};
}

Verify GameService::VerifyAccount(
	const request::AccountRecord& given, const Concealed& secret, bool onlyNew) {
	if (given.account.empty()) throw Refusal{ResultCode::BadRequest, "no account"};
	const std::string login = LoginOf(given);
	const Rows found = Query("SELECT id, uid, salt, secret FROM accounts WHERE login = ?", {login});
	if (!found.empty()) {
		// The account may have been made since.
		const std::string salt = found[0].Text(2);
		// Two first requests for one login each draw their own salt. The second then finds the
		// salt of the first, and its secret has to be concealed again to be comparable.
		const std::string proof = salt == secret.salt ? secret.text : Conceal(given.secret, salt);
		// Registering again with the same secret is the repetition of a request whose answer was lost.
		if (proof != found[0].Text(3))
			throw Refusal{ResultCode::Refused, onlyNew ? "the account is taken" : "wrong secret"};
		const int uid = static_cast<int>(found[0].Integer(1));
		// With newPlayers an account starts as nobody, so a uid shows that CreatePlayer has run
		// since and this is no mere repetition. Without it the uid is there from the start and
		// tells nothing.
		if (onlyNew && settings.newPlayers && uid != nobody) // it has long been in use
			throw Refusal{ResultCode::Refused, "the account is taken"};
		return OpenSession(found[0].Integer(0), uid);
	}
	// Whoever mistypes his address must not end up with a new player.
	if (given.action == LoginType::mail && !onlyNew) throw Refusal{ResultCode::Refused, "no such address"};
	int uid = nobody;
	// With newPlayers the account stays without a player until CreatePlayer. Otherwise he is made
	// at once, and saved, because FreeUid counts only saved players.
	if (!settings.newPlayers) {
		const Player player = NewPlayer(FreeUid());
		uid = player.uid;
		SavePlayer(player);
	}
	return OpenSession(AddAccount(login, secret, uid, ""), uid);
}

// The proof may be the token of a session or the secret itself. The account comes without its
// kind, so several logins can match and one fitting secret is enough.
bool GameService::HasLogin(const std::string& account, std::string_view proof) {
	const char* sql = "SELECT salt, secret FROM accounts WHERE substr(login, instr(login, ':') + 1) = ?";
	const char* sessionSql = "SELECT 1 FROM sessions s JOIN accounts a ON a.id = s.account "
							 "WHERE s.token = ? AND substr(a.login, instr(a.login, ':') + 1) = ?";
	std::unique_lock lock(turns.mutex);
	if (!Query(sessionSql, {Sha256(AsBytes(proof)), account}).empty()) return true;
	const Rows found = Query(sql, {account});
	// The rows are copies, so the slow concealing below can go on without the mutex.
	lock.unlock();
	return std::any_of(found.begin(), found.end(),
		[&](const DbRow& row) { return Conceal(proof, row.Text(0)) == row.Text(1); });
}

bool GameService::HasPlayer(const std::string& account, int uid) {
	const std::lock_guard lock(turns.mutex);
	const char* sql = "SELECT 1 FROM accounts WHERE uid = ? AND substr(login, instr(login, ':') + 1) = ?";
	// Accounts that have no player yet share the uid nobody, which must not pass as a player of
	// theirs.
	return uid != nobody && !Query(sql, {uid, account}).empty();
}

void GameService::DeliverDiamonds(const std::string& purchase, int uid, int diamonds) {
	auto turn = turns.Take();
	const auto time = static_cast<std::int64_t>(clock.Now());
	std::exception_ptr trouble;
	try {
		Atomically([&] {
			Query("INSERT OR IGNORE INTO purchases VALUES (?, ?, ?, ?)", {purchase, uid, diamonds, time});
			// The purchase was recorded before, so its diamonds are not given twice. Recording and
			// giving share one Atomically, because a purchase recorded without its diamonds would
			// be ignored when it is repeated.
			if (database.Changes() == 0) return;
			auto player = LoadPlayer(uid);
			if (!player) throw std::runtime_error("player " + std::to_string(uid) + " is missing");
			player->GainDiamonds(diamonds);
			SavePlayer(*player);
		});
	} catch (...) {
		// Held back so that the turn is ended in any case. If ending it fails, that error is
		// thrown instead of this one.
		trouble = std::current_exception();
	}
	if (!turns.End(turn)) throw std::runtime_error("players.db cannot be written");
	if (trouble) std::rethrow_exception(trouble);
}

Player GameService::FindPlayer(int uid) {
	const std::lock_guard lock(turns.mutex);
	return LoadPlayer(uid).value_or(Player());
}

std::vector<std::string> GameService::PublisherAccounts(const std::string& login) {
	const std::lock_guard lock(turns.mutex);
	std::vector<std::string> accounts;
	// In ASCII the semicolon follows the colon directly, so the range holds the logins that begin
	// with the given kind and a colon. Both are then cut off.
	for (const DbRow& row :
		Query("SELECT login FROM accounts WHERE login BETWEEN ? AND ?", {login + ':', login + ';'}))
		accounts.push_back(row.Text(0).substr(login.size() + 1));
	return accounts;
}

std::int64_t GameService::AddAccount(
	const std::string& login, const Concealed& secret, int uid, const std::string& bound) {
	Query("INSERT INTO accounts (login, salt, secret, uid, bound) VALUES (?, ?, ?, ?, ?)",
		{login, secret.salt, secret.text, uid, bound});
	return database.LastId();
}

// Without players this gives 2; with 7 as the highest uid it gives 8. The number is not reserved:
// a second call before the player is saved gives the same.
int GameService::FreeUid() {
	return static_cast<int>(Query("SELECT coalesce(max(uid), 1) + 1 FROM players")[0].Integer(0));
}

static bool IsGoodName(std::string_view name) {
	constexpr std::size_t longest = 48; // bytes
	// Without the cast, the bytes of UTF-8 letters beyond ASCII would be negative where char is
	// signed, and count as control characters.
	return !name.empty() && name.size() <= longest && std::none_of(name.begin(), name.end(), [](char c) {
		return c == '|' || c == '<' || static_cast<unsigned char>(c) < ' ';
	});
}

static constexpr int firstBun = 66; // one of each element

Verify GameService::CreatePlayer(Player& player, const request::SubmitAccountKind& given) {
	// Whoever never heard of his player may have chosen another name or monster since.
	const bool isUnheard = !session.knowsPlayer && player.exp == 0;
	if (player.uid != nobody && !isUnheard) throw Refusal{ResultCode::Refused, "the account has a player"};
	if (!IsGoodName(given.name)) throw Refusal{ResultCode::Refused, "not a name"};
	// A repeated creation keeps the uid, so it replaces the unheard player and leaves no second
	// one behind.
	player = NewPlayer(player.uid == nobody ? FreeUid() : player.uid, given.starter);
	// Starter 1 brings card 66, starter 3 brings card 68.
	player.AddCard(firstBun + player.starter - 1, now); // to feed his first monster with
	player.name = given.name;
	// He may have bound an address before he had a player.
	Query("UPDATE accounts SET uid = ?1 WHERE id = ?2 OR "
		  "(bound <> '' AND bound = (SELECT bound FROM accounts WHERE id = ?2))",
		{player.uid, session.account});
	return OpenSession(session.account, player.uid);
}

Verify GameService::CheckAccount(Player& player, const request::VerifyAccountQuiet&) {
	return {.data = VerifyData{std::to_string(player.uid), {}, true}};
}

// Binding gives a player a second way to log in.

Binding GameService::FindBinding(Player&, const request::VerifyBinding&) {
	const std::string bound = Query("SELECT bound FROM accounts WHERE id = ?", {session.account})[0].Text(0);
	if (bound.empty()) throw Refusal{ResultCode::None, "nothing is bound"};
	return {.data = BindingData{bound}};
}

Binding GameService::Bind(Player& player, const request::BindAccount& given) {
	const std::string login = std::string(LoginType::mail) + ':' + given.account;
	if (given.account.empty()) throw Refusal{ResultCode::None, "no account"};
	const Rows known = Query("SELECT uid, salt, secret, bound FROM accounts WHERE login = ?", {login});
	if (!known.empty()) {
		const bool isOwn = known[0].Integer(0) == player.uid;
		// An account that was registered but has neither a player nor a binding. Its secret must
		// still match before it is taken over.
		const bool isUnused = known[0].Integer(0) == nobody && known[0].Text(3).empty();
		if ((!isOwn && !isUnused) || Conceal(given.secret, known[0].Text(1)) != known[0].Text(2))
			throw Refusal{ResultCode::None, "the account is taken"};
		if (isOwn) return {.data = BindingData{given.account}}; // the last answer was lost
		// He made it for a new player, and thought better of it.
		Query("UPDATE accounts SET uid = ?, bound = ? WHERE login = ?", {player.uid, given.account, login});
	} else {
		const std::string salt = RandomHex(16);
		AddAccount(login, {salt, Conceal(given.secret, salt)}, player.uid, given.account);
	}
	// Both accounts now carry the same bound address. If there is no player yet, CreatePlayer
	// finds the pair by it and gives both the same uid.
	Query("UPDATE accounts SET bound = ? WHERE id = ?", {given.account, session.account});
	return {.data = BindingData{given.account}};
}

// Login

NewLogin GameService::EnterGame(Player& player, const request::NewLogin& given) {
	double version = 0;
	// A version that cannot be read as a number is let through.
	if (ParseNumber(given.text2, version) && version < news.Sheet()->oldestGame)
		throw Refusal{ResultCode::ClientOld, "the game is too old"};
	// This is what sets a new login apart from EnterGameAgain, which leaves the told notices
	// alone.
	player.toldNotices.clear();
	return EnterGameAgain(player, {});
}

Login GameService::EnterGameAgain(Player& player, const request::Login&) {
	// Comes before the player is copied into the answer, so that the answer shows him as he is
	// afterwards.
	Favour(player);
	Login answer{.data = LoginData{}};
	answer.cards = player.CardLines();
	answer.teams = Teams{player.decks};

	LoginData& data = *answer.data;
	data.number = Player::secondsPerStamina;
	data.stamina = StaminaBlock{player.stamina, player.staminaTime, player.halfStamina};
	data.tables = world.tables;
	data.world = player.Sees(world);
	data.eventZones = world.EventZonesAt(now);
	data.constants = Constants{};
	data.loginValue = player.uid == nobody ? LoginValue::nobody : LoginValue::player;
	data.profile = Json::object();
	if (player.uid != nobody) {
		data.event = EventFor(player);
		data.news = NewsFor(player);
		data.calendar = CalendarFor(player);
		data.notifications = Announcements(player);
	}
	return answer;
}

// Whoever gave up waiting learns what was done. The rest never will be: it may still be on its way.
request::PlayerRefresh::Answer GameService::Refresh(Player& player, const request::PlayerRefresh& given) {
	request::PlayerRefresh::Answer answer{.data = Fates{}};
	answer.cards = player.CardLines();
	answer.teams = Teams{player.decks};
	for (const std::string& nonce : Split(given.givenUp.value_or(""), ',')) {
		if (nonce.empty()) continue;
		const auto known = FindAnswer(nonce);
		if (!known) {
			KeepAnswer(nonce, WriteJson({{"code", ResultCode::Refused}, {"error", "given up"}}));
		} else if (const auto told = ParseJson(*known); !told || (*told)["code"] == ResultCode::Success) {
			// Counts as done when the kept answer was a success, or is not readable as JSON. A
			// kept refusal is left out.
			answer.data->done.push_back(nonce);
		}
	}
	answer.data->rewards = Current(player.rewards, now);
	if (player.uid != nobody) answer.data->event = EventFor(player);
	return answer;
}
