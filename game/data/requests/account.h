/*
 * Describes the messages that open a session and keep it informed: the entry settings, account
 * checks and binding, both kinds of login, the refresh of the player, notices and reports from the
 * device. Each request names the type of its answer and its end point, and each record lists its
 * members with their names in the message through a static Fields. Because Fields takes the record
 * and the visitor as templates, one list suits whatever walks it. The entry answer brings the base
 * address for the game requests, and the login answer the tables and the player's world.
 */
#pragma once

#include "game/data/requests/gifts.h"
#include "game/data/requests/request.h"

// Start, login and account; what the server has to say, and what it is told of the device.

namespace GameJSON {

struct EntryData {
	std::string server; // base address of the game requests
	bool resume = true, notices = true;
	// Starts as an empty object, so it can be searched even if nothing was filled in; setting 12
	// would stand under "c12".
	Json constants = Json::object(); // "c<N>": value of setting N

	static void Fields(auto& d, auto& field) {
		field("server", d.server)("resume", d.resume)("notices", d.notices)("constants", d.constants);
	}
};

struct VerifyData {
	std::string uid, token;
	// False until an answer says otherwise. Verifying, registering, creating and the quiet check
	// all share this answer, so a change here touches all four.
	bool verified = false;

	static void Fields(auto& d, auto& field) {
		field("uid", d.uid)("token", d.token)("verified", d.verified);
	}
};

struct BindingData {
	std::string bound;
	static void Fields(auto& d, auto& field) { field("bound", d.bound); }
};

struct NotificationRecord {
	std::string text;
	int time = 0;
	static void Fields(auto& n, auto& field) { field("text", n.text)("time", n.time); }
};

struct Prices { // in diamonds
	int stamina = 1, retry = 1, draw = 5, box = 1;
	static void Fields(auto& p, auto& field) {
		field("stamina", p.stamina)("retry", p.retry)("draw", p.draw)("box", p.box);
	}
};

struct StaminaBlock {
	int value = 0, time = 0;
	// Half is rounded up by master::Floor::Cost: a floor of 5 stamina then costs (5 + 1) / 2 = 3.
	bool flag = false; // campaign: floors cost half
	static void Fields(auto& s, auto& field) { field("value", s.value)("time", s.time)("flag", s.flag); }
};

struct Constants {
	int a = 0, b = 0, c = 0, d = 0, e = 0;
	static void Fields(auto& v, auto& field) { field("a", v.a)("b", v.b)("c", v.c)("d", v.d)("e", v.e); }
};

struct NewsEntry {
	std::string name;
	int a = 0, b = 0;
	static void Fields(auto& n, auto& field) { field("name", n.name)("a", n.a)("b", n.b); }
};

struct News {
	// Both parts travel in one string, so the title itself can't contain a "|".
	std::string text;               // a greeting: "title|text"
	std::vector<NewsEntry> entries; // of the line that runs over the map, with the times it shows them
	int pages = 0, unread = 0;
	int events = 0; // that have begun and were not looked at
	static void Fields(auto& n, auto& field) {
		field("text", n.text)("entries", n.entries)("pages", n.pages)("unread", n.unread)("events", n.events);
	}
};

// What each day of a week brings to those who log in.
struct BonusDay {
	int kind = 0, param = 0; // as Rewards
	bool received = false;
	std::string picture; // its address; empty: as the kind looks
	static void Fields(auto& d, auto& field) {
		field("kind", d.kind)("param", d.param)("received", d.received)("picture", d.picture);
	}
};

struct SevenDaysListData {
	std::string title;
	// Counts from 1 while the vector counts from 0: with the days in order, today 3 is days[2].
	// The initial 0 stands for no day.
	int today = 0; // from 1
	std::vector<BonusDay> days;
	static void Fields(auto& c, auto& field) { field("title", c.title)("today", c.today)("days", c.days); }
};

struct TimedEvent {
	int start = 0, end = 0, id = 0, kind = 0, param = 0;
	static void Fields(auto& e, auto& field) {
		field("start", e.start)("end", e.end)("id", e.id)("kind", e.kind)("param", e.param);
	}
};

// Both the new and the full login answer with this record. The optional members keep "not sent"
// apart from an empty or zero value, so test them before use; the plain ones hold their defaults
// until they are filled.
struct LoginData {
	bool debug = false, flag = false;
	// At 300, ten points take 3000 seconds, or 50 minutes. A level 10 player, whose
	// PlayerLevel::Stamina is 60, fills up from nothing in 5 hours.
	int number = 300; // seconds per point of stamina
	Prices prices;
	std::optional<StaminaBlock> stamina;
	Tables tables;
	std::optional<World> world;
	std::optional<std::vector<std::string>> eventZones;
	int check1 = 0, check2 = 0;
	std::vector<NotificationRecord> notifications;
	std::optional<Constants> constants;
	// The constants in LoginValue begin at 1, so this initial 0 equals none of them.
	int loginValue = 0;
	Json profile;
	std::vector<int> list;
	std::optional<std::string> text1, text2, text3, text4, text5;
	News news;
	std::optional<TimedEvent> event;
	std::optional<SevenDaysListData> calendar; // on the first login of a day

	// The names in the message are fixed here and differ from some members, as "event_zones" does
	// from eventZones. A new member has to be added to this list as well, or whatever walks the
	// record passes over it.
	static void Fields(auto& d, auto& field) {
		field("debug", d.debug)("flag", d.flag)("number", d.number)("prices", d.prices);
		field("stamina", d.stamina)("tables", d.tables)("world", d.world)("event_zones", d.eventZones);
		field("check1", d.check1)("check2", d.check2)("notifications", d.notifications);
		field("constants", d.constants)("login_value", d.loginValue)("profile", d.profile);
		field("list", d.list)("text1", d.text1)("text2", d.text2)("text3", d.text3)("text4", d.text4);
		field("text5", d.text5)("news", d.news)("event", d.event);
		field("calendar", d.calendar);
	}
};

struct Notice {
	std::string title, text;
	int end = 0;
	static void Fields(auto& n, auto& field) { field("title", n.title)("text", n.text)("end", n.end); }
};

struct EmergencyData {
	// Empty when there is nothing to announce, which differs from a notice with empty texts.
	std::optional<Notice> notice;
	static void Fields(auto& d, auto& field) { field("notice", d.notice); }
};

struct MessageData {
	std::string title, text;
	// The initial 0 is neither of these, just a plain message.
	int kind = 0; // 1: there is more in the news; 2: with the player's number
	static void Fields(auto& d, auto& field) { field("title", d.title)("text", d.text)("kind", d.kind); }
};

// The answer to PlayerRefresh. The request lists in givenUp the numbers that got no answer, and
// done returns those that were carried out after all; a number that was asked about but is not in
// done can be dropped for good.
struct Fates {
	std::vector<std::string> done; // of the requests that were asked about; the others never will be
	std::vector<RewardRecord> rewards;
	std::optional<TimedEvent> event;
	static void Fields(auto& f, auto& field) {
		field("done", f.done)("rewards", f.rewards)("event", f.event);
	}
};

using Entry = Answer<EntryData>;
using Verify = Answer<VerifyData>;
using Binding = Answer<BindingData>;
using Login = Answer<LoginData>;
using NewLogin = Answer<LoginData>;
using newEmergency = Answer<EmergencyData>;
using APIResultData = Answer<MessageData>;

} // namespace GameJSON

namespace request {

struct ConfigEntry : NoParameters {
	using Answer = GameJSON::Entry;
	static constexpr EndPoint endPoint{"config/entry"};
};

// Common fields of verifying and registering. The derived requests inherit Fields, which sees
// their members too; a field added to one of them stays out of the message unless that request
// declares its own Fields, which then hides this one and must list these names again.
struct AccountRecord {
	std::string action, account, secret, extra, last;
	static void Fields(auto& r, auto& field) {
		field("action", r.action)("account", r.account)("secret", r.secret)("extra", r.extra);
		field("last", r.last);
	}
};

struct VerifyAccount : AccountRecord {
	using Answer = GameJSON::Verify;
	static constexpr EndPoint endPoint{"account/verify", QuietTwice, true};
};

struct RegisterAccount : AccountRecord {
	using Answer = GameJSON::Verify;
	static constexpr EndPoint endPoint{"account/register"};
};

struct SubmitAccountKind {
	using Answer = GameJSON::Verify;
	static constexpr EndPoint endPoint{"account/create"};
	std::string name;
	int starter = 1; // 1-3
	std::string action;

	static void Fields(auto& r, auto& field) {
		field("name", r.name)("starter", r.starter)("action", r.action);
	}
};

struct VerifyAccountQuiet : ActionOnly {
	using Answer = GameJSON::Verify;
	static constexpr EndPoint endPoint{"account/check", QuietTwice};
};

struct VerifyBinding : ActionOnly {
	using Answer = GameJSON::Binding;
	static constexpr EndPoint endPoint{"account/bound", QuietTwice};
};

struct BindAccount {
	using Answer = GameJSON::Binding;
	static constexpr EndPoint endPoint{"account/bind", QuietTwice, true};
	std::string action, account, secret;

	static void Fields(auto& r, auto& field) {
		field("action", r.action)("account", r.account)("secret", r.secret);
	}
};

// Unlike Login, which sends just what ActionOnly holds, this one describes the device and may
// carry an access token and a pay id. These two are optional, so that a missing one can be told
// from an empty text.
struct NewLogin {
	using Answer = GameJSON::NewLogin;
	static constexpr EndPoint endPoint{"login/new"};
	std::optional<std::string> accessToken, payId;
	std::string deviceId, deviceInfo, text1, text2;

	static void Fields(auto& r, auto& field) {
		field("access_token", r.accessToken)("pay_id", r.payId)("device_id", r.deviceId);
		field("device_info", r.deviceInfo)("text1", r.text1)("text2", r.text2);
	}
};

// Within this namespace Login means the request, so its answer has to be written with GameJSON in
// front. The same holds for NewLogin.
struct Login : ActionOnly {
	using Answer = GameJSON::Login;
	static constexpr EndPoint endPoint{"login/full", QuietTwice, true};
};

struct RawRequest : NoParameters {
	using Answer = GameJSON::BaseJson;
	static constexpr EndPoint endPoint{"login/raw", Visible, false};
};

// The player as a whole.
struct PlayerRefresh {
	using Answer = GameJSON::Answer<GameJSON::Fates>;
	static constexpr EndPoint endPoint{"player/refresh", QuietTwice};
	std::string action;
	int refresh = 1;
	// Zero is a real result, that both clocks agree, so an unknown difference is left empty
	// instead.
	std::optional<int> diff;            // seconds by which the server is ahead
	// Requests 12 and 15 would be written as "12,15".
	std::optional<std::string> givenUp; // numbers of requests that got no answer, joined by ","

	static void Fields(auto& r, auto& field) {
		field("action", r.action)("refresh", r.refresh)("diff", r.diff)("given_up", r.givenUp);
	}
};

struct EmergencyNotice : NoParameters {
	using Answer = GameJSON::newEmergency;
	static constexpr EndPoint endPoint{"notice/emergency", Visible, false};
};

// Asks for the MessageData that belongs to one mode, while EmergencyNotice has no parameters and
// may bring no notice at all.
struct ServerMessage {
	using Answer = GameJSON::APIResultData;
	static constexpr EndPoint endPoint{"notice/server", QuietTwice, true};
	int mode = 0; // 0-3
	static void Fields(auto& r, auto& field) { field("mode", r.mode); }
};

struct SyncValues : TextOnly {
	using Answer = GameJSON::Chat;
	static constexpr EndPoint endPoint{"sync", QuietTwice};
};

struct PushToken {
	using Answer = GameJSON::BaseJson;
	static constexpr EndPoint endPoint{"device/push", QuietTwice};
	std::string token, os, model;
	bool enabled = true, alert = true, badge = true, sound = true;

	static void Fields(auto& r, auto& field) {
		// The token goes out as "push_token", not under its member's name. The four switches start
		// as true, so a caller has to clear those that the player has turned off.
		field("push_token", r.token)("os", r.os)("model", r.model)("enabled", r.enabled);
		field("alert", r.alert)("badge", r.badge)("sound", r.sound);
	}
};

struct ClientError {
	using Answer = GameJSON::BaseJson;
	static constexpr EndPoint endPoint{"device/error", QuietTwice, true};
	std::string e1, e2, e3, e4;
	static void Fields(auto& r, auto& field) { field("e1", r.e1)("e2", r.e2)("e3", r.e3)("e4", r.e4); }
};

} // namespace request
