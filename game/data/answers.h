#pragma once

#include "game/data/fields.h"

// What the game server answers: the common members of every answer, and the records that several subjects
// read. The others stand with their requests.
namespace GameJSON {

struct Value {
	int value = 0;
	static void Fields(auto& v, auto& field) { field("value", v.value); }
};

// A draw of one card that costs something else for a while.
struct DrawOffer {
	int price = 0, element = 0; // of which the card will be; 0: the usual draw
	int end = 0;
	static void Fields(auto& o, auto& field) { field("price", o.price)("element", o.element)("end", o.end); }
};

// Stages whose enemies leave more coins for a while.
struct StageBonus {
	struct StageBonusItem {
		int stage = 0, percent = 0, end = 0;
		static void Fields(auto& i, auto& field) {
			field("stage", i.stage)("percent", i.percent)("end", i.end);
		}
	};
	std::vector<StageBonusItem> items;

	int PercentFor(int stage, int now) const {
		int percent = 0;
		for (const StageBonusItem& item : items)
			if (item.stage == stage && now < item.end) percent = std::max(percent, item.percent);
		return percent;
	}
	static void Fields(auto& b, auto& field) { field("items", b.items); }
};

// Packs of diamonds that are for sale only for a while; the others always are.
struct DiamondPurshaceOptions {
	struct Option {
		std::string product;
		int start = 0, end = 0;
		static void Fields(auto& o, auto& field) {
			field("product", o.product)("start", o.start)("end", o.end);
		}
	};
	std::vector<Option> options;
	static void Fields(auto& d, auto& field) { field("options", d.options); }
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
	int boost = 0;                   // 1, 2: merging pays half as much more, twice as much
	std::optional<bool> halfStamina; // floors cost half
	int staminaTime = 0, stamina = 0, staminaMax = 0;
	std::vector<int> clearedStages, seenFloors;
	int serverTime = 0;
	std::vector<int> monstersOwned, monstersSeen;
	std::optional<Value> counter2;
	int gateSeconds = 0;
	std::vector<DrawOffer> offers;
	StageBonus stageBonus;
	DiamondPurshaceOptions shop;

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
		field("half_stamina", u.halfStamina)("offers", u.offers)("stage_bonus", u.stageBonus);
		field("shop", u.shop);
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

	static void Fields(auto& a, auto& field) {
		field("code", a.code)("wait", a.wait)("user", a.user)("cards", a.cards)("teams", a.teams);
		field("time", a.time)("error", a.error);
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

struct Adjustment {
	int id = 0, value = 0;
	static void Fields(auto& a, auto& field) { field("id", a.id)("value", a.value); }
};

// Master tables as lines; a table that was not sent stays as it is.
struct Tables {
	using Lines = std::optional<std::vector<std::string>>;
	Lines skills, monsters, teamSkills, combineSkills, stages, homes, lentCards;
	std::vector<Adjustment> adjust;

	static void Fields(auto& t, auto& field) {
		field("skills", t.skills)("monsters", t.monsters)("team_skills", t.teamSkills);
		field("combine_skills", t.combineSkills)("stages", t.stages)("homes", t.homes);
		field("lent_cards", t.lentCards)("adjust", t.adjust);
	}
};

// What this player sees: stages as StageState lines, the floors that he can reach as full lines.
struct World {
	std::vector<std::string> stages, floors;
	static void Fields(auto& w, auto& field) { field("stages", w.stages)("floors", w.floors); }
};

struct FriendRecord {
	enum Kind { Friend, Stranger, Special }; // who is far ahead of the player
	int uid = 0;
	std::string name;
	int time = 0, level = 1, friends = 0, friendLimit = 0;
	CardRecord leader;
	int kind = Friend;
	int mark = 0, boost = 0;
	std::string openId, text;
	bool isNew = false; // he has yet to see him in his list

	static void Fields(auto& f, auto& field) {
		field("uid", f.uid)("name", f.name)("time", f.time)("level", f.level)("friends", f.friends);
		field("friend_limit", f.friendLimit)("leader", f.leader)("kind", f.kind)("mark", f.mark);
		field("boost", f.boost)("openid", f.openId)("text", f.text)("new", f.isNew);
	}
};

struct PlayersData {
	std::vector<FriendRecord> players;
	static void Fields(auto& d, auto& field) { field("players", d.players); }
};

// Ranking and inbox lists: lines of the ranking and inbox managers.
struct LinesData {
	std::vector<std::string> lines;
	int a = 0, b = 0, c = 0;
	static void Fields(auto& d, auto& field) { field("lines", d.lines)("a", d.a)("b", d.b)("c", d.c); }
};

struct TextData {
	std::string text;
	static void Fields(auto& d, auto& field) { field("text", d.text); }
};

using Chat = Answer<TextData>;

} // namespace GameJSON
