/*
 * Describes the requests that buy box places, refill stamina and draw cards, with their answers.
 * Each of them can carry the publisher's credentials in an optional Payment, which is listed under
 * an empty name since its parts bring their own. The draw alone puts some of its choices into the
 * path.
 */
#pragma once

#include "game/data/requests/request.h"

// What costs something: places, stamina and draws.

namespace GameJSON {

struct RestoredStamina {
	int stamina = 0, diamonds = 0;
	static void Fields(auto& d, auto& field) { field("stamina", d.stamina)("diamonds", d.diamonds); }
};

struct LuckyDrawData {
	static constexpr int present = 3; // no draw: a reward brought it
	std::vector<CardRecord> cards;
	std::vector<int> slots, extras;
	int kind = 0;
	static void Fields(auto& d, auto& field) {
		field("cards", d.cards)("slots", d.slots)("extras", d.extras)("kind", d.kind);
	}
};

using DiamondRestoreStamina = Answer<RestoredStamina>;
using LuckyDraw = Answer<LuckyDrawData>;

} // namespace GameJSON

namespace request {

struct BoxExpand {
	using Answer = GameJSON::BaseJson;
	static constexpr EndPoint endPoint{"box/expand"};
	// A factor and not a number of places: 2 asks for twice master::placesAtOnce.
	int count = 1; // times master::placesAtOnce
	Payment payment;

	static void Fields(auto& r, auto& field) { field("count", r.count)("", r.payment); }
};

struct StaminaRestore {
	using Answer = GameJSON::DiamondRestoreStamina;
	static constexpr EndPoint endPoint{"stamina/restore"};
	Payment payment;

	static void Fields(auto& r, auto& field) { field("", r.payment); }
};

struct LuckyDraw {
	using Answer = GameJSON::LuckyDraw;
	// Only the beginning of the address; the request has to go to what Path() returns.
	static constexpr EndPoint endPoint{"draw/"}; // draw/<kind>/one or draw/<kind>/many
	std::string kind = "friend";                 // or "paid"
	bool many = false;
	int count = 1;
	std::optional<std::string> extra;
	Payment payment;
	std::string state;

	// The defaults give draw/friend/one; kind "paid" with many set gives draw/paid/many. Both
	// choices travel in the path alone, so Fields leaves them out.
	std::string Path() const { return std::string(endPoint.path) + kind + (many ? "/many" : "/one"); }
	static void Fields(auto& r, auto& field) {
		field("count", r.count)("extra", r.extra)("", r.payment)("state", r.state);
	}
};

} // namespace request
