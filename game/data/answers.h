#pragma once

#include "game/data/fields.h"

// What the game server answers: the common members of every answer, and the data of each.
namespace GameJSON {

struct Value {
	int value = 0;
	static void Fields(auto& v, auto& field) { field("value", v.value); }
};

// The player as the server knows him, sent whole with every change.
struct UserRecord {
	int uid = 0;
	std::string key, name, label;
	int starter = 0, loginValue = 0, level = 1, exp = 0, coins = 0, diamonds = 0;
	bool diamondsExact = true;
	int counter1 = 0, counter5 = 0, friendPoints = 0;
	int box = 50; // cards he may hold
	int cost = 0; // of one team
	int openTeams = 1, team = 0, leader = 0;
	int friends = 0, friendLimit = 0, unreadFriends = 0, unreadRequests = 0;
	bool news1 = false, news2 = false, news3 = false, newsMenu = false, returning = false;
	int boost = 0; // 1, 2: merging pays more
	int staminaTime = 0, stamina = 0, staminaMax = 0;
	std::vector<int> clearedStages, seenFloors;
	int serverTime = 0;
	std::vector<int> monstersOwned, monstersSeen;
	std::optional<Value> counter2;
	int gateSeconds = 0;

	static void Fields(auto& u, auto& field) {
		field("uid", u.uid)("key", u.key)("name", u.name)("label", u.label)("starter", u.starter);
		field("login_value", u.loginValue)("level", u.level)("exp", u.exp)("coins", u.coins);
		field("diamonds", u.diamonds)("diamonds_exact", u.diamondsExact)("counter1", u.counter1);
		field("counter5", u.counter5)("friend_points", u.friendPoints)("box", u.box)("cost", u.cost);
		field("open_teams", u.openTeams)("team", u.team)("leader", u.leader)("friends", u.friends);
		field("friend_limit", u.friendLimit)("unread_friends", u.unreadFriends);
		field("unread_requests", u.unreadRequests)("news1", u.news1)("news2", u.news2);
		field("news3", u.news3)("news_menu", u.newsMenu)("returning", u.returning)("boost", u.boost);
		field("stamina_time", u.staminaTime)("stamina", u.stamina)("stamina_max", u.staminaMax);
		field("cleared_stages", u.clearedStages)("seen_floors", u.seenFloors);
		field("server_time", u.serverTime)("monsters_owned", u.monstersOwned);
		field("monsters_seen", u.monstersSeen)("counter2", u.counter2)("gate_seconds", u.gateSeconds);
	}
};

// One card: an object in answers, a line in the card list.
struct CardRecord {
	int uid = 0, monster = 0, exp = 0, level = 1, skill = 1;
	int time = 0; // acquired, server clock
	int boost = 0, extra = 0;

	static void Fields(auto& c, auto& field) {
		field("uid", c.uid)("time", c.time)("monster", c.monster)("exp", c.exp)("level", c.level);
		field("skill", c.skill);
	}
	static constexpr int leastColumns = 6;
	static void Columns(auto& c, auto& column) {
		column(c.uid)(c.monster)(c.exp)(c.level)(c.skill)(c.time)(c.boost)(c.extra);
	}
};

struct Teams {
	std::vector<std::vector<int>> decks; // five of five card uids, 0 empty, the first leads

	static void Fields(auto& t, auto& field) { field("decks", t.decks); }
};

struct BaseJson {
	int code = 0;
	int wait = 0; // seconds
	std::optional<UserRecord> user;
	std::optional<std::vector<std::string>> cards; // the whole collection, one CardRecord a line
	std::optional<Teams> teams;
	int time = 0; // server clock
	std::string error;
	int zone = 0; // hours

	static void Fields(auto& a, auto& field) {
		field("code", a.code)("wait", a.wait)("user", a.user)("cards", a.cards)("teams", a.teams);
		field("time", a.time)("error", a.error)("zone", a.zone);
	}
};

template <class Content> struct Answer : BaseJson {
	using Data = Content;
	std::optional<Data> data;

	static void Fields(auto& a, auto& field) {
		BaseJson::Fields(a, field);
		field("data", a.data);
	}
};

// The server

struct EntryData {
	std::string server; // base address of the game requests
	bool resume = true, notices = true;
	Json constants = Json::object(); // "c<N>": value of setting N

	static void Fields(auto& d, auto& field) {
		field("server", d.server)("resume", d.resume)("notices", d.notices)("constants", d.constants);
	}
};

struct VerifyData {
	std::string uid, token;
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
	bool flag = false; // campaign: floors cost half
	static void Fields(auto& s, auto& field) { field("value", s.value)("time", s.time)("flag", s.flag); }
};

struct Adjustment {
	int id = 0, value = 0;
	static void Fields(auto& a, auto& field) { field("id", a.id)("value", a.value); }
};

// Master tables as lines; a table that was not sent stays as it is.
struct Tables {
	using Lines = std::optional<std::vector<std::string>>;
	Lines skills, monsters, teamSkills, combineSkills, stages;
	std::vector<Adjustment> adjust;

	static void Fields(auto& t, auto& field) {
		field("skills", t.skills)("monsters", t.monsters)("team_skills", t.teamSkills);
		field("combine_skills", t.combineSkills)("stages", t.stages)("adjust", t.adjust);
	}
};

// What this player sees: stages as StageState lines, the floors that he can reach as full lines.
struct World {
	std::vector<std::string> stages, floors;
	static void Fields(auto& w, auto& field) { field("stages", w.stages)("floors", w.floors); }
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
	std::string text;
	std::vector<NewsEntry> entries;
	static void Fields(auto& n, auto& field) { field("text", n.text)("entries", n.entries); }
};

struct TimedEvent {
	int start = 0, end = 0, id = 0, kind = 0, param = 0;
	static void Fields(auto& e, auto& field) {
		field("start", e.start)("end", e.end)("id", e.id)("kind", e.kind)("param", e.param);
	}
};

struct LoginData {
	bool debug = false, flag = false;
	int number = 300; // seconds per point of stamina
	Prices prices;
	std::optional<StaminaBlock> stamina;
	Tables tables;
	std::optional<World> world;
	std::optional<std::vector<std::string>> eventZones;
	int check1 = 0, check2 = 0;
	std::vector<NotificationRecord> notifications;
	std::optional<Constants> constants;
	int loginValue = 0;
	Json profile;
	std::vector<int> list;
	std::optional<std::string> text1, text2, text3, text4, text5;
	News news;
	std::optional<TimedEvent> event;

	static void Fields(auto& d, auto& field) {
		field("debug", d.debug)("flag", d.flag)("number", d.number)("prices", d.prices);
		field("stamina", d.stamina)("tables", d.tables)("world", d.world)("event_zones", d.eventZones);
		field("check1", d.check1)("check2", d.check2)("notifications", d.notifications);
		field("constants", d.constants)("login_value", d.loginValue)("profile", d.profile);
		field("list", d.list)("text1", d.text1)("text2", d.text2)("text3", d.text3)("text4", d.text4);
		field("text5", d.text5)("news", d.news)("event", d.event);
	}
};

// Floors

struct FriendRecord {
	int uid = 0;
	std::string name;
	int time = 0, level = 1, friends = 0, friendLimit = 0;
	CardRecord leader;
	int kind = 0; // 0 friend, 1 stranger, 2 special
	int mark = 0, boost = 0;
	std::string openId, text;

	static void Fields(auto& f, auto& field) {
		field("uid", f.uid)("name", f.name)("time", f.time)("level", f.level)("friends", f.friends);
		field("friend_limit", f.friendLimit)("leader", f.leader)("kind", f.kind)("mark", f.mark);
		field("boost", f.boost)("openid", f.openId)("text", f.text);
	}
};
using Helper = FriendRecord;

struct HelpersData {
	std::vector<Helper> helpers;
	static void Fields(auto& d, auto& field) { field("helpers", d.helpers); }
};

enum class DropKind { None, Item, Token, Card, Amount };
constexpr auto NamesOf(DropKind) {
	return std::array<std::string_view, 5>{"none", "item", "token", "card", "amount"};
}

struct DropRecord {
	DropKind kind = DropKind::None;
	std::optional<CardRecord> card;
	int amount = 0, count = 0;

	static void Fields(auto& d, auto& field) {
		field("kind", d.kind)("card", d.card)("amount", d.amount)("count", d.count);
	}
};

struct UnitOverride {
	int hp = -1, attack = -1, defence = -1, turns = -1; // -1: as the monster's own
	bool atOnce = false;

	static void Fields(auto& o, auto& field) {
		field("hp", o.hp)("attack", o.attack)("defence", o.defence)("turns", o.turns)("at_once", o.atOnce);
	}
};

struct UnitRecord {
	int monster = 0, level = 1;
	int attribute = 0; // enemy attribute, 0 none
	std::optional<UnitOverride> over;
	std::shared_ptr<UnitRecord> next; // takes its place when it is beaten
	std::optional<DropRecord> drop;

	static void Fields(auto& u, auto& field) {
		field("monster", u.monster)("level", u.level)("attribute", u.attribute)("over", u.over);
		field("next", u.next)("drop", u.drop);
	}
};

struct WaveRecord {
	std::vector<UnitRecord> units; // 1-7
	static void Fields(auto& w, auto& field) { field("units", w.units); }
};

struct Numbers {
	int a = 0, b = 0, c = 0;
	static void Fields(auto& n, auto& field) { field("a", n.a)("b", n.b)("c", n.c); }
};

struct Preload {
	int number = 0; // a monster whose picture will be needed
	static void Fields(auto& p, auto& field) { field("number", p.number); }
};

struct FloorEnterData {
	std::vector<WaveRecord> waves;
	Numbers numbers;
	std::string label; // names this run until it ends
	std::vector<std::vector<Preload>> groups;
	int stage = 0;

	static void Fields(auto& d, auto& field) {
		field("waves", d.waves)("numbers", d.numbers)("label", d.label)("groups", d.groups);
		field("stage", d.stage);
	}
};

struct FloorRetryData {
	int stage = 0;
	static void Fields(auto& d, auto& field) { field("stage", d.stage); }
};

struct FloorResult {
	int firstGain = 0;  // coins
	int secondGain = 0; // friend points
	bool secondFlag = false;
	int exp = 0;
	bool notice = false;
	int noticeValue = 0;
	bool special = false, offer = false;
	int offer1 = 0, offer2 = 0;
	std::vector<int> offers;

	static void Fields(auto& r, auto& field) {
		field("first_gain", r.firstGain)("second_gain", r.secondGain)("second_flag", r.secondFlag);
		field("exp", r.exp)("notice", r.notice)("notice_value", r.noticeValue)("special", r.special);
		field("offer", r.offer)("offer1", r.offer1)("offer2", r.offer2)("offers", r.offers);
	}
};

struct FloorClearData {
	FloorResult result;
	std::vector<DropRecord> drops;
	std::vector<CardRecord> newCards;
	std::optional<World> world;

	static void Fields(auto& d, auto& field) {
		field("result", d.result)("drops", d.drops)("new_cards", d.newCards)("world", d.world);
	}
};

// Cards

struct CardMergeData {
	int gain = 0; // experience
	static void Fields(auto& d, auto& field) { field("gain", d.gain); }
};

struct Evolved {
	CardRecord card;
	int number1 = 0, number2 = 0;
	static void Fields(auto& e, auto& field) {
		field("card", e.card)("number1", e.number1)("number2", e.number2);
	}
};

struct CardEvolveData {
	Evolved evolved;
	bool show = false;
	static void Fields(auto& d, auto& field) { field("evolved", d.evolved)("show", d.show); }
};

struct RestoredStamina {
	int stamina = 0, diamonds = 0;
	static void Fields(auto& d, auto& field) { field("stamina", d.stamina)("diamonds", d.diamonds); }
};

struct LuckyDrawData {
	std::vector<CardRecord> cards;
	std::vector<int> slots, extras;
	int kind = 0;
	static void Fields(auto& d, auto& field) {
		field("cards", d.cards)("slots", d.slots)("extras", d.extras)("kind", d.kind);
	}
};

// Rewards, friends, notices

struct RewardRecord {
	int id = 0, kind = 0, param = 0;
	std::string text;
	int end = 0;
	static void Fields(auto& r, auto& field) {
		field("id", r.id)("kind", r.kind)("param", r.param)("text", r.text)("end", r.end);
	}
};

struct RewardListData {
	std::vector<RewardRecord> rewards;
	static void Fields(auto& d, auto& field) { field("rewards", d.rewards); }
};

struct PlayersData {
	std::vector<FriendRecord> players;
	static void Fields(auto& d, auto& field) { field("players", d.players); }
};

struct PlayerData {
	std::optional<FriendRecord> player;
	static void Fields(auto& d, auto& field) { field("player", d.player); }
};

// Ranking and inbox lists: lines of the ranking and inbox managers.
struct LinesData {
	std::vector<std::string> lines;
	int a = 0, b = 0, c = 0;
	static void Fields(auto& d, auto& field) { field("lines", d.lines)("a", d.a)("b", d.b)("c", d.c); }
};

struct ReceivedData {
	std::vector<std::string> ids;
	static void Fields(auto& d, auto& field) { field("ids", d.ids); }
};

struct Notice {
	std::string title, text;
	int end = 0;
	static void Fields(auto& n, auto& field) { field("title", n.title)("text", n.text)("end", n.end); }
};

struct EmergencyData {
	std::optional<Notice> notice;
	static void Fields(auto& d, auto& field) { field("notice", d.notice); }
};

struct MessageData {
	std::string title, text;
	int kind = 0;
	static void Fields(auto& d, auto& field) { field("title", d.title)("text", d.text)("kind", d.kind); }
};

struct TextData {
	std::string text;
	static void Fields(auto& d, auto& field) { field("text", d.text); }
};

using Entry = Answer<EntryData>;
using Verify = Answer<VerifyData>;
using Binding = Answer<BindingData>;
using Login = Answer<LoginData>;
using NewLogin = Answer<LoginData>;
using FloorHelpers = Answer<HelpersData>;
using FloorEnter = Answer<FloorEnterData>;
using FloorRetry = Answer<FloorRetryData>;
using FloorClear = Answer<FloorClearData>;
using FloorFail = BaseJson;
using UserTeam = BaseJson;
using CardMerge = Answer<CardMergeData>;
using CardEvolve = Answer<CardEvolveData>;
using CardSell = BaseJson;
using DiamondRestoreStamina = Answer<RestoredStamina>;
using LuckyDraw = Answer<LuckyDrawData>;
using UserRewardList = Answer<RewardListData>;
using UserSearch = Answer<PlayerData>;
using UserFriends = Answer<PlayersData>;
using UserFriendRequests = Answer<PlayersData>;
using UserAcceptFriendRequest = BaseJson;
using UserRemoveFriendRequest = BaseJson;
using UserAcceptAllFriendRequest = Answer<PlayersData>;
using UserRemoveAllFriendRequest = BaseJson;
using VantrelRankingListData = Answer<LinesData>;
using VantrelInboxListData = Answer<LinesData>;
using VantrelClaimStaminaData = Answer<ReceivedData>;
using VantrelSendStaminaData = Answer<ReceivedData>;
using newEmergency = Answer<EmergencyData>;
using APIResultData = Answer<MessageData>;
using Chat = Answer<TextData>;
using Ranking = Answer<TextData>;

} // namespace GameJSON
