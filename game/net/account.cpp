/*
 * Signs the player in and turns the server's answers into local state. The entry answer sets the
 * server's address and the switches, verifying an account sets the user and token for calls and
 * the payer, and a login fills the catalogue, the player and the settings. Logins also store what
 * they brought, so that ReplayCachedAnswers can rebuild the state without the server. Results come
 * through the callbacks, with refusals reported through the same one as failed calls.
 */
#include "game/net/account.h"

#include "game/bridge/publisher_service.h"
#include "game/bridge/system_information.h"
#include "game/core/common.h"
#include "game/core/event_hub.h"
#include "game/core/former_logins.h"
#include "game/core/game_constants.h"
#include "game/core/notification_manager.h"
#include "game/core/prefs_store.h"
#include "game/core/server_clock.h"
#include "game/data/login_type.h"
#include "game/net/ask.h"
#include "game/net/game_session.h"
#include "game/net/keyed_store.h"
#include "game/net/progress_step.h"
#include "game/net/sync_value_manager.h"
#include "platform/platform.h"

#include <fmt/format.h>

namespace GameServer {

void RequestEntry(Done done, Failed failed) {
	AskRaw(
		request::ConfigEntry{},
		[done = std::move(done)](const GameJSON::Entry& answer) {
			const auto data = DataOf(answer);
			// An answer without an address leaves the one in use.
			if (!data.server.empty()) ServerCall::Instance().SetServerBase(data.server);
			GameConstants::Apply(data.constants);
			GameConstants::modeFeatureEnabled = data.resume;
			// IsGateOpen depends on this, so an answer with notices off keeps the gate shut
			// whatever else holds.
			GameConstants::noticeFeatureEnabled = data.notices;
			InvokeCallback(done);
		},
		std::move(failed));
}

request::AccountRecord RememberedAccount() {
	const LocalSettings& settings = LocalSettings::Instance();
	return {.action = settings.loginType,
		.account = settings.loginAccount,
		.secret = settings.loginSecret,
		.extra = settings.loginExtra1,
		.last = settings.loginExtra2};
}

// Counterpart of RememberedAccount: both have to pair the same fields, or an account would come
// back with its parts swapped.
void RememberAccount(const request::AccountRecord& account) {
	LocalSettings& settings = LocalSettings::Instance();
	settings.loginType = account.action;
	settings.loginAccount = account.account;
	settings.loginSecret = account.secret;
	settings.loginExtra1 = account.extra;
	settings.loginExtra2 = account.last;
}

// Gives a publisher's login the shape of a remembered account; the pay token goes to extra and the
// pfKey to last.
request::AccountRecord AccountOf(const LoginDataRecord& login) {
	return {.action = login.loginType,
		.account = login.openID,
		.secret = login.accessToken,
		.extra = login.payToken,
		.last = login.pfKey};
}

// With nothing kept, or text that is no JSON object, this is a blank record and no error.
static request::AccountRecord FormerAccount() {
	const auto json = ParseJson(LocalSettings::Instance().formerLogin.Get());
	return json && json->is_object() ? FromJson<request::AccountRecord>(*json) : request::AccountRecord();
}

std::string FormerPlayer() {
	const request::AccountRecord former = FormerAccount();
	return PlayerOf(GameSession::Instance().platform.credentials, former.action, former.account);
}

// Kept as one JSON string. ApplyLogin empties it as soon as a login has brought a player, so the
// way back exists only until then.
void KeepFormer(const request::AccountRecord& account) {
	LocalSettings::Instance().formerLogin = WriteJson(ToJson(account));
}

// Call it only while a former account is kept; otherwise a blank record replaces the remembered
// one.
void RememberFormer() { RememberAccount(FormerAccount()); }

// The payment server knows an address by the session that was opened with it: the password stays here.
static std::optional<LoginDataRecord> PayerWith(const std::string& token) {
	const LocalSettings& settings = LocalSettings::Instance();
	// Other kinds of login get no payer from here: SetPayer is then handed an empty optional.
	if (settings.loginType.Get() != LoginType::mail) return {};
	LoginDataRecord payer;
	payer.loginType = LoginType::mail;
	payer.openID = settings.loginAccount;
	payer.accessToken = token;
	payer.pf = payer.pfKey = payer.channelID = payer.sessionID = payer.sessionType = "local";
	return payer;
}

// Who the player is, or a refusal.
static std::function<void(const GameJSON::Verify&)> Verified(Done done, Failed failed) {
	// Shared by the calls that settle who the player is. A refusal changes nothing; on success
	// user, token and payer are set before done runs, so that it can go on to ask in the player's
	// name.
	return [=](const GameJSON::Verify& answer) {
		if (!answer.data || !answer.data->verified || answer.data->token.empty()) {
			return InvokeCallback(failed, ResultCode::Refused);
		}
		ServerCall::Instance().SetLogin(answer.data->uid, answer.data->token);
		PublisherService::Instance().SetPayer(PayerWith(answer.data->token));
		InvokeCallback(done);
	};
}

void VerifyAccount(Done done, Failed failed) {
	// The failure callback is needed twice, for a refusal in the answer and for a call that fails
	// altogether, so it is copied and not moved.
	AskRaw(request::VerifyAccount{RememberedAccount()}, Verified(std::move(done), failed), failed);
}

void RegisterAccount(request::AccountRecord account, Done done, Failed failed) {
	AskRaw(request::RegisterAccount{std::move(account)}, Verified(std::move(done), failed), failed);
}

void SubmitAccountKind(std::string name, int starter, Done done, Failed failed) {
	AskRaw(request::SubmitAccountKind{.name = std::move(name), .starter = starter},
		Verified(std::move(done), failed), failed);
}

// Only asks whether the account still holds: token, user and payer stay as they are, even if the
// answer is yes.
void VerifyAccountQuiet(Done done, Failed failed) {
	AskRaw(
		request::VerifyAccountQuiet{},
		[=](const GameJSON::Verify& answer) {
			if (answer.data && answer.data->verified)
				InvokeCallback(done);
			else
				InvokeCallback(failed, ResultCode::Refused);
		},
		failed);
}

static auto Bound(Done done) {
	return [done = std::move(done)](const GameJSON::Binding& answer) {
		if (answer.data) {
			LocalSettings& settings = LocalSettings::Instance();
			// Comes before the assignment below, which does the saving. An empty address isn't
			// added to the list, but it does clear the bound account.
			if (!answer.data->bound.empty()) settings.AddOwnAddress(answer.data->bound);
			settings.boundAccount = answer.data->bound; // saves both
		}
		InvokeCallback(done);
	};
}

void VerifyBinding(Done done, Failed failed) {
	AskRaw(request::VerifyBinding{}, Bound(std::move(done)), std::move(failed));
}

void BindAccount(std::string account, std::string secret, Done done, Failed failed) {
	AskRaw(request::BindAccount{.account = std::move(account), .secret = std::move(secret)},
		Bound(std::move(done)), std::move(failed));
}

static void ApplyLoginData(const GameJSON::LoginData& data) {
	PlayerState& player = Player();
	// A number of 0 or less becomes 1, so a point takes at least a second.
	player.secondsPerPoint = std::max(data.number, 1);
	player.prices = data.prices;
	if (data.stamina) player.campaign = data.stamina->flag;
	player.news = data.news;
	player.event = data.event;
	// Calendar, campaign flag and texts keep their former values if the answer lacks them; prices,
	// news and event are overwritten each time. The stored copy of a login has no calendar, so a
	// replay leaves the player's alone.
	if (data.calendar) player.calendar = data.calendar;
	// The order is deliberate: text3 goes to place 1 and text2 to place 2.
	const std::optional<std::string>* const texts[] = {
		&data.text1, &data.text3, &data.text2, &data.text4, &data.text5};
	for (std::size_t i = 0; i < std::size(texts); ++i) {
		if (*texts[i]) player.loginTexts[i] = **texts[i];
	}
	if (data.eventZones) Catalogue().LoadEventZones(*data.eventZones);
}

// Used by both kinds of login. Tables, login data, world and user record are applied in this
// order, and ReplayCachedAnswers keeps to the same one; change both together.
static void ApplyLogin(const GameJSON::NewLogin& answer) {
	if (!answer.data) return;
	const GameJSON::LoginData& data = *answer.data;
	Player().loginDay = ServerClock::Instance().Today();
	// The answer holds the whole list, so the old one goes first; else each login would add its
	// notifications again.
	NotificationManager::Instance().Clear();
	for (const auto& record : data.notifications) {
		NotificationManager::Instance().Add(record.text, record.time, NotificationKind::Server);
	}
	Catalogue().LoadTables(data.tables);
	ApplyLoginData(data);
	SyncValueManager::Instance().Take(data.news);
	data.world ? ApplyWorld(*data.world) : Player().FollowTables();
	ApplyUserRecord(answer); // schedules the notifications, too
	// Asked only after the user record has been applied, as that may be what brings the player.
	if (HasPlayer()) {
		LocalSettings::Instance().playerName = Player().profile->name;
		LocalSettings::Instance().formerLogin = "";
	}

	// A known player never meets the first steps again, not even on a new device.
	if (data.loginValue > 1 && UserId() >= 2 && ProgressStep::Get() == 0)
		ProgressStep::Set(ProgressStep::finished);

	// A slimmer copy for the store: tables and world have entries of their own.
	GameJSON::LoginData rest = data;
	rest.tables = {};
	rest.world.reset();
	rest.calendar.reset();
	KeyedStore::Put(KeyedStore::tables, WriteJson(ToJson(data.tables)));
	KeyedStore::Put(KeyedStore::login, WriteJson(ToJson(rest)));
	// Without a world in the answer, the stored one stays and is what a replay loads.
	if (data.world) KeyedStore::Put(KeyedStore::stages, WriteJson(ToJson(*data.world)));
	KeyedStore::Flush(KeyedStore::Group::Log);
}

// Tries counts this sending, too: starting with 3, the request goes out three times at most, and
// only ResultCode::None leads to another.
static void SendLogin(Done done, Failed failed, int tries) {
	request::NewLogin login;
	// Without a publisher's login, token and payId stay unset and the request carries just what
	// describes the device and client.
	if (const auto data = PublisherService::Instance().GetLoginData()) {
		login.accessToken = data->accessToken;
		login.payId = data->openID;
	}
	login.deviceId = Native::SystemInformation::GetDeviceUniqueIdentifier();
	login.deviceInfo = Native::SystemInformation::GetDeviceInfo();
	login.text1 = Native::SystemInformation::GetApplicationVersion();
	login.text2 = fmt::format("{}", GameConstants::ClientVersion());

	AskRaw(
		std::move(login),
		[done, failed](const GameJSON::NewLogin& answer) {
			if (!answer.data || !answer.user) return InvokeCallback(failed, ResultCode::Refused);
			PublisherService::Instance().SetOnline(true);
			constexpr std::size_t forAPlayer = 2000, forADeveloper = 20000;
			Watchdog::SetMaxEntries(answer.data->debug ? forADeveloper : forAPlayer);
			ApplyLogin(answer);
			// Only tells the server that the client is ready.
			const auto finished = [done] {
				EventHub::loggedIn.Raise();
				InvokeCallback(done);
			};
			// Both outcomes end in finished, so a failure here doesn't undo a login that has
			// already been applied. Listeners to loggedIn run before the caller's done.
			AskRaw(
				request::RawRequest{}, [finished](const auto&) { finished(); },
				[finished](int) { finished(); });
		},
		[done, failed, tries](int code) {
			if (code == ResultCode::None && tries > 1) { // the server wants it once more
				GameSession& session = GameSession::Instance();
				// The session holds the timer, since this callback ends before it fires.
				session.loginAgain = session.platform.loop.After(
					ServerCall::Instance().limits.repetition, [=] { SendLogin(done, failed, tries - 1); });
				return;
			}
			// The data is reset before the caller hears of it, so failed already finds the cleared
			// state.
			if (code == ResultCode::StartOver) ResetAllData();
			InvokeCallback(failed, code);
		});
}

void NewLogin(Done done, Failed failed) { SendLogin(std::move(done), std::move(failed), 3); }

// Unlike NewLogin it sends no device data, doesn't repeat itself and doesn't raise loggedIn. The
// end point is copied, so being quiet affects this call alone.
void Login(Done done, Failed failed, bool quietly) {
	request::EndPoint endPoint = request::Login::endPoint;
	endPoint.awaited = !quietly;
	AskRaw(
		request::Login{},
		[done = std::move(done)](const GameJSON::Login& answer) {
			ApplyLogin(answer);
			InvokeCallback(done);
		},
		std::move(failed), endPoint);
}

void ReloginThenRefresh(Done done, Failed failed) {
	// Runs only once the login has succeeded; failed serves both steps.
	const auto refresh = [done = std::move(done), failed] {
		request::PlayerRefresh refresh;
		// The difference is sent only if the clock is ahead: 5 is sent as 5, while 0 or -3 leaves
		// the field alone.
		if (const int ahead = ServerClock::Instance().Ahead(); ahead > 0) refresh.diff = ahead;
		request::EndPoint endPoint = request::PlayerRefresh::endPoint;
		endPoint.awaited = true;
		Ask(
			std::move(refresh), [done](const auto&) { InvokeCallback(done); }, failed, endPoint);
	};
	Login(refresh, failed);
}

// Entries that are missing or no JSON object are skipped, so a partly filled store still gives
// what it has. The player's own Replay comes last, when all parts are in.
void ReplayCachedAnswers() {
	const auto replay = [](KeyedStore::Name name, auto apply) {
		const auto text = KeyedStore::Read(name);
		if (const auto json = ParseJson(text.value_or("")); json && json->is_object()) apply(*json);
	};
	replay(KeyedStore::tables,
		[](const Json& json) { Catalogue().LoadTables(FromJson<GameJSON::Tables>(json)); });
	replay(KeyedStore::login, [](const Json& json) { ApplyLoginData(FromJson<GameJSON::LoginData>(json)); });
	replay(
		KeyedStore::stages, [](const Json& json) { Catalogue().LoadWorld(FromJson<GameJSON::World>(json)); });
	for (const KeyedStore::Name part : {KeyedStore::user, KeyedStore::cards, KeyedStore::teams})
		replay(part, [](const Json& json) { ChangePlayer(FromJson<GameJSON::BaseJson>(json)); });
	Player().Replay();
}

// The title alone makes the key, so notices with the same title share one mark.
static std::string KeyOf(const GameJSON::Notice& notice) { return "notice " + notice.title; }

// Stores the end time instead of a plain yes: a notice read with end 500 is news again if it
// returns with end 900.
void NoteRead(const GameJSON::Notice& notice) { PrefsStore::SetInt(KeyOf(notice), notice.end); }

void GetEmergencyNotice(Notice done, Failed failed, int waitMode) {
	// Shut before asking, not when the answer comes, so IsGateOpen is false from here until the
	// session's flag is set again.
	GameSession::Instance().gateOpen = false;
	request::EndPoint endPoint = request::EmergencyNotice::endPoint;
	endPoint.waitMode = waitMode;
	Ask(
		request::EmergencyNotice{},
		[done = std::move(done)](const GameJSON::newEmergency& answer) {
			std::optional<GameJSON::Notice> notice;
			if (answer.data) notice = answer.data->notice;
			const auto isNews = [](const GameJSON::Notice& one) {
				return !one.title.empty() && Common::GetServerUnixTime() < one.end &&
					   PrefsStore::GetInt(KeyOf(one), 0) != one.end;
			};
			// Read, expired or untitled notices are dropped, and done then gets an empty optional;
			// that isn't a failure.
			if (notice && !isNews(*notice)) notice.reset();
			InvokeCallback(done, notice);
		},
		std::move(failed), endPoint);
}

void RequestServerMessage(int mode, Message done, Failed failed) {
	Ask(
		request::ServerMessage{mode},
		[done = std::move(done)](
			const GameJSON::APIResultData& answer) { InvokeCallback(done, DataOf(answer)); },
		std::move(failed));
}

std::string NewsAddress(const std::string& page) {
	return fmt::format("{}/{}?player={}", GameConstants::NewsUrl(), page, UserId());
}

void SendTextRequest(std::string text, Text done, Failed failed) {
	// Nothing to send: done is called at once, before this function returns, and the server isn't
	// asked.
	if (text.empty()) return InvokeCallback(done, "");
	Ask(
		request::SyncValues{std::move(text)},
		[done = std::move(done)](const GameJSON::Chat& answer) { InvokeCallback(done, DataOf(answer).text); },
		std::move(failed));
}

void RegisterPushToken(std::string token, bool alert, bool badge, bool sound) {
	request::PushToken push{.token = std::move(token),
		.os = Native::SystemInformation::GetSystemVersion(),
		.model = Native::SystemInformation::GetModel(),
		.alert = alert,
		.badge = badge,
		.sound = sound};
	// Follows the alert permission alone; badge or sound without it leaves this off.
	push.enabled = alert;
	Ask(std::move(push), Done(), {});
}

void ReportClientError(std::string a, std::string b, std::string c, std::string d, Done done, Failed failed) {
	Ask(request::ClientError{std::move(a), std::move(b), std::move(c), std::move(d)}, std::move(done),
		std::move(failed));
}

// All four have to hold. The login value has to exceed 1, the same bound by which ApplyLogin tells
// a known player.
bool IsGateOpen() {
	return GameSession::Instance().gateOpen && LocalSettings::Instance().loginValue > 1 &&
		   !TutorialActive() && GameConstants::noticeFeatureEnabled;
}

} // namespace GameServer
