/*
 * Follows one run of a floor from choosing a helper to its end. FloorEnter brings the waves and a
 * label, which the caller keeps and sends back with FloorClear, FloorRetry or FloorFail, so that
 * they refer to the same run. A wave holds units, and each unit may carry changed values, a
 * successor and a drop. Clearing returns the gains, the drops, the new cards and, where it is
 * sent, the player's world.
 */
#pragma once

#include "game/data/requests/request.h"

// A floor: who helps, what waits there, and how the run ended.

namespace GameJSON {

using Helper = FriendRecord;

struct HelpersData {
	std::vector<Helper> helpers;
	static void Fields(auto& d, auto& field) { field("helpers", d.helpers); }
};

enum class DropKind { None, Item, Token, Card, Amount };
// The names stand in the order of the enumerators: Token is 2, and so is the place of "token". A
// new kind needs its name at the same place and a larger array. The argument only selects the
// overload by its type.
constexpr auto NamesOf(DropKind) {
	return std::array<std::string_view, 5>{"none", "item", "token", "card", "amount"};
}

struct DropRecord {
	DropKind kind = DropKind::None;
	// Optional because kinds such as Item or Amount need no card; test it before use.
	std::optional<CardRecord> card;
	int amount = 0, count = 0;

	static void Fields(auto& d, auto& field) {
		field("kind", d.kind)("card", d.card)("amount", d.amount)("count", d.count);
	}
};

struct UnitOverride {
	// Since -1 marks what is unchanged, 0 stays free as a real value: a defence of 0 replaces the
	// monster's own.
	int hp = -1, attack = -1, defence = -1, turns = -1, coins = -1; // -1: as the monster's own
	bool atOnce = false;

	static void Fields(auto& o, auto& field) {
		field("hp", o.hp)("attack", o.attack)("defence", o.defence)("turns", o.turns)("at_once", o.atOnce);
		field("coins", o.coins);
	}
};

struct UnitRecord {
	int monster = 0, level = 1;
	int attribute = 0; // enemy attribute, 0 none
	// Here 0 means unchanged, unlike in UnitOverride, where -1 does.
	int pays = 0;      // the coins of this monster; 0: its own
	std::optional<UnitOverride> over;
	// A record can't contain itself by value, hence the pointer. Successors form a chain that ends
	// at null: a unit with two of them appears as three monsters in turn but is one entry in its
	// wave. Copies of a record share the same successors.
	std::shared_ptr<UnitRecord> next; // takes its place when it is beaten
	std::optional<DropRecord> drop;

	static void Fields(auto& u, auto& field) {
		field("monster", u.monster)("level", u.level)("attribute", u.attribute)("over", u.over);
		field("pays", u.pays)("next", u.next)("drop", u.drop);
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
	// Keep it as long as the run lasts, since clearing, retrying and failing all send it.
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
	// Empty when no world was sent, and then the one already held has to stay.
	std::optional<World> world;

	static void Fields(auto& d, auto& field) {
		field("result", d.result)("drops", d.drops)("new_cards", d.newCards)("world", d.world);
	}
};

using FloorHelpers = Answer<HelpersData>;
using FloorEnter = Answer<FloorEnterData>;
using FloorRetry = Answer<FloorRetryData>;
using FloorClear = Answer<FloorClearData>;
using FloorFail = BaseJson;

} // namespace GameJSON

namespace request {

struct FloorHelpers {
	using Answer = GameJSON::FloorHelpers;
	static constexpr EndPoint endPoint{"floor/helpers"};
	int floor = 0;
	static void Fields(auto& r, auto& field) { field("floor", r.floor); }
};

struct FloorEnter {
	using Answer = GameJSON::FloorEnter;
	static constexpr EndPoint endPoint{"floor/enter"};
	std::string action, identity;
	Payment payment;
	int floor = 0, team = 0;
	// Empty places are sent as 0 rather than left out, so that the position of each card in the
	// team is kept.
	std::vector<int> cards; // five uids, 0 empty
	int helper = 0, helperCard = 0;
	std::string entry; // the same until a battle has begun, so that it is paid once

	static void Fields(auto& r, auto& field) {
		field("action", r.action)("identity", r.identity)("", r.payment)("floor", r.floor);
		field("team", r.team)("cards", r.cards)("helper", r.helper)("helper_card", r.helperCard);
		field("entry", r.entry);
	}
};

struct FloorClear {
	using Answer = GameJSON::FloorClear;
	static constexpr EndPoint endPoint{"floor/clear", QuietTwice, true};
	int floor = 0;
	// A count, not the place of the current wave: after the third wave is won it is 3.
	int index = 0; // finished waves
	std::string label;
	Payment payment;
	// Empty when there is no helper to name, while FloorEnter always has a number in its place.
	std::optional<int> helper;
	std::string report, reportSignature; // the client's figures as JSON
	Params figures;                      // and one by one, r01 to r35
	std::string battle;                  // what was counted in it, as JSON

	static void Fields(auto& r, auto& field) {
		field("floor", r.floor)("index", r.index)("label", r.label)("", r.payment)("helper", r.helper);
		field("battle", r.battle);
		field("report", r.report)("report_sig", r.reportSignature);
		// These names come from the data and not from this list, so each figure becomes a field of
		// its own beside the fixed ones. With no figures the loop adds nothing.
		for (auto& [name, value] : r.figures) field(name.c_str(), value);
	}
};

struct FloorRetry {
	using Answer = GameJSON::FloorRetry;
	static constexpr EndPoint endPoint{"floor/retry", QuietTwice, true};
	// Names the run that goes on, so that no floor or team has to be sent again.
	std::string action, label;
	Payment payment;

	static void Fields(auto& r, auto& field) { field("action", r.action)("label", r.label)("", r.payment); }
};

struct FloorFail {
	using Answer = GameJSON::FloorFail;
	static constexpr EndPoint endPoint{"floor/fail", QuietTwice};
	std::string action, label;
	int index = 0;

	static void Fields(auto& r, auto& field) {
		field("action", r.action)("label", r.label)("index", r.index);
	}
};

// Within this namespace the name hides the outer namespace FloorNumber, so AreaOf has to be called
// here as ::FloorNumber::AreaOf; it turns 1203 into 12.
struct FloorNumber {
	using Answer = GameJSON::BaseJson;
	static constexpr EndPoint endPoint{"floor/number", QuietTwice};
	int number = 0;
	std::string mode = "wave";

	static void Fields(auto& r, auto& field) { field("number", r.number)("mode", r.mode); }
};

} // namespace request
