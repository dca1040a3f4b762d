/*
 * Carries the changes a player makes to his cards and teams: saving teams, merging, evolving and
 * selling, and the message to friends about a card. Merging and evolving have answers with data of
 * their own, while the others are answered by a plain BaseJson. Each Fields pairs the members with
 * their names in the message.
 */
#pragma once

#include "game/data/requests/request.h"

// Cards and teams.

namespace GameJSON {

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

using UserTeam = BaseJson;
using CardMerge = Answer<CardMergeData>;
using CardEvolve = Answer<CardEvolveData>;
using CardSell = BaseJson;

} // namespace GameJSON

namespace request {

// His friends are to hear of this card of his.
struct SendCardMessage {
	using Answer = GameJSON::BaseJson;
	// The names p1 and p2 don't tell what they hold and both values are ints, so a swap of card
	// and monster would go unnoticed by the compiler.
	static constexpr EndPoint endPoint{"misc/SendCardMessage", QuietTwice, false};
	int card = 0, monster = 0;
	static void Fields(auto& r, auto& field) { field("p1", r.card)("p2", r.monster); }
};

struct TeamSave {
	using Answer = GameJSON::UserTeam;
	static constexpr EndPoint endPoint{"team/save", QuietTwice, true};
	std::string action;
	int team = 0;
	// Every team is sent, not just the chosen one. Counted from 0, the team at place 2 fills
	// decks[10] to decks[14].
	std::vector<int> decks; // 25 uids, five for each team

	static void Fields(auto& r, auto& field) { field("action", r.action)("team", r.team)("decks", r.decks); }
};

struct CardMerge {
	using Answer = GameJSON::CardMerge;
	static constexpr EndPoint endPoint{"card/merge", QuietTwice, true};
	std::string action;
	// The card that grows; those it takes in are listed apart in materials.
	int card = 0;
	std::vector<int> materials;
	int version = 1;

	static void Fields(auto& r, auto& field) {
		field("action", r.action)("card", r.card)("materials", r.materials)("version", r.version);
	}
};

struct CardEvolve {
	using Answer = GameJSON::CardEvolve;
	static constexpr EndPoint endPoint{"card/evolve", QuietTwice, true};
	std::string action;
	int card = 0;
	std::vector<int> materials;

	static void Fields(auto& r, auto& field) {
		field("action", r.action)("card", r.card)("materials", r.materials);
	}
};

struct CardSell {
	using Answer = GameJSON::CardSell;
	static constexpr EndPoint endPoint{"card/sell", QuietTwice, true};
	std::string action;
	std::vector<int> cards;

	static void Fields(auto& r, auto& field) { field("action", r.action)("cards", r.cards); }
};

} // namespace request
