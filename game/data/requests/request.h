#pragma once

#include "game/data/answers.h"

// What all requests to the game server share. Each has its path, how the client waits for it, its parameters
// and its answer; they stand by subject beside this file.
namespace request {

// How a request waits. Any other value: milliseconds until the player sees that the game is waiting.
enum WaitMode {
	QuietTwice = -1,  // unseen, sent once more by itself
	Quiet = 1,        // unseen
	QuietWithTip = 2, // the same; whoever has it tried again may read a tip meanwhile, to its end
	Background = 4,   // nobody waits for the answer
	Visible = 1000,
};

struct EndPoint {
	std::string_view path;
	int waitMode = Visible;
	// Nothing goes on without the answer: trouble is shown to the player.
	bool awaited = waitMode == Visible || waitMode == 0;
};

// The publisher's eight texts, sent with whatever costs or earns something.
struct Credentials {
	std::string openId, accessToken, pf, pfKey, payToken, channelId, sessionId, sessionType;

	static void Fields(auto& p, auto& field) {
		std::string mode = "1", payId = p.openId;
		field("pay_mode", mode)("openid", p.openId)("access_token", p.accessToken)("pf", p.pf);
		field("pfkey", p.pfKey)("pay_token", p.payToken)("session_id", p.sessionId);
		field("channel_id", p.channelId)("session_type", p.sessionType)("pay_id", payId);
	}
};
using Payment = std::optional<Credentials>;

struct NoParameters {
	static void Fields(auto&, auto&) {}
};

// Requests with an action send the stored login type in it.
struct ActionOnly {
	std::string action;
	static void Fields(auto& r, auto& field) { field("action", r.action); }
};

struct OfUser {
	int user = 0;
	static void Fields(auto& r, auto& field) { field("user", r.user); }
};

struct TextOnly {
	std::string text;
	static void Fields(auto& r, auto& field) { field("text", r.text); }
};

// Whatever the server need only acknowledge: misc/<name> with p1, p2, …
inline constexpr std::string_view miscPath = "misc/";

} // namespace request
