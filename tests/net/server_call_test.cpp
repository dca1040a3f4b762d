/*
 * Tests the way of a request from ServerCall::Send to its single end, done or failed, with
 * retries, questions to the player and signing in between. A fixture logs a player in, prepares
 * answers by path and moves a fake clock, so that waiting costs no real time. Several tests then
 * look at the list of sent HTTP requests, because the number of attempts and the nonce are what
 * the server would see. The later tests go through GameServer and check what an answer does to the
 * player's data.
 */
#include "game/bridge/spare_receivers.h"
#include "game/data/signing.h"
#include "game/net/account.h"
#include "game/net/floors.h"
#include "game/net/friends.h"
#include "tests/net/services.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;

class Requests : public Services {
protected:
	static constexpr const char* base = "http://127.0.0.1:8620/game/";

	// A path such as card/sell fails with NotLoggedIn unless there is a login, so each test starts
	// with one.
	Requests() { services.calls.SetLogin("2", "secret-token"); }

	void AnswerWith(std::string path, FakeAnswer answer) { platform.http.On("POST", base + path, answer); }

	Outcome Send(const std::string& path, ServerCall::Way way, Params params = {}) {
		Outcome outcome;
		ServerCall::Send(
			path, std::move(params), [&](const Json&) { ++outcome.done; },
			[&](int code) {
				++outcome.failed;
				outcome.code = code;
			},
			way);
		// Small steps let a retry that one answer sets off come due in a later step. The callbacks
		// refer to the local outcome, so the request has to end within these two minutes.
		for (int second = 0; second < 120; ++second) platform.Advance(1);
		return outcome;
	}
};

// A waitMode of 1000 shows a window and -1 shows none; awaited says whether the game depends on
// the answer. Both change how often a lost request is sent, as the table below shows.
static const ServerCall::Way visible{.waitMode = 1000, .awaited = true};
static const ServerCall::Way visibleButOptional{.waitMode = 1000, .awaited = false};
static const ServerCall::Way quiet{.waitMode = -1, .awaited = false};
static const ServerCall::Way quietButAwaited{.waitMode = -1, .awaited = true};

TEST_F(Requests, EndExactlyOnceWhateverHappens) {
	const Error lost{httpErrorDomain, HttpError::ConnectionLost, "lost"};
	const struct {
		const char* what;
		FakeAnswer answer;
		ServerCall::Way way;
		// What is expected in the end: 1 if the request was done, otherwise the code that the
		// failure callback gets.
		int code; // 1: done
		std::size_t sent = 1;
	} cases[] = {
		{"answered", {.body = R"({"code":1})"}, visible, 1},
		{"late, but nothing depends on it", {.body = "", .delay = 60}, visibleButOptional,
			ResultCode::GaveUp},
		{"answered late", {.body = R"({"code":1})", .delay = 60}, visible, ResultCode::GaveUp, 2},
		{"refused", {.body = R"({"code":7})"}, visible, 7},
		{"an error with a dialog", {.body = R"({"code":3})"}, visible, 3},
		{"an error of a quiet one", {.body = R"({"code":3})"}, quiet, 3},
		{"an unknown code", {.body = R"({"code":4711})"}, visible, 4711},
		{"asked for patience", {.body = R"({"code":6,"wait":2000000000})"}, visible, 6},
		{"overloaded", {.body = R"({"code":8})"}, visible, ResultCode::GaveUp},
		{"no JSON", {.body = "<html>"}, visible, ResultCode::GaveUp},
		{"no JSON for a quiet one", {.body = "<html>"}, quiet, ResultCode::Unreadable},
		{"no object", {.body = "[1]"}, visible, ResultCode::GaveUp},
		{"no code", {.body = "{}"}, visible, ResultCode::GaveUp},
		{"status 404", {.status = 404, .body = R"({"code":1})"}, visible, ResultCode::GaveUp, 5},
		{"connection lost", {.status = 0, .error = lost}, visible, ResultCode::GaveUp, 5},
		{"lost, quiet", {.status = 0, .error = lost}, quiet, ResultCode::GaveUp, 2},
		{"lost, quiet but awaited", {.status = 0, .error = lost}, quietButAwaited, ResultCode::GaveUp, 6},
	};
	for (const auto& one : cases) {
		SCOPED_TRACE(one.what);
		AnswerWith("x/y", one.answer);
		platform.http.requests.clear();
		// The name goes along as a parameter to make each case a request of its own.
		const Outcome outcome = Send("x/y", one.way, {{"case", one.what}});
		EXPECT_EQ(outcome.Ends(), 1);
		EXPECT_EQ(outcome.done ? 1 : outcome.code, one.code);
		EXPECT_EQ(platform.http.requests.size(), one.sent);
		EXPECT_FALSE(dialogs.isWaiting) << "a window stays open";
	}
}

TEST_F(Requests, ThatAreRefusedSayWhy) {
	AnswerWith("x/y", {.body = R"({"code":1})"});
	EXPECT_EQ(Send("x/y", visible, {{"a", "1"}}).done, 1);

	int code = 0;
	const auto note = [&code](int failure) { code = failure; };
	// The first is still on its way when the same one follows, so the second fails as Repeated
	// without being sent.
	ServerCall::Send("x/y", {{"b", "1"}}, {}, {}, visible);
	ServerCall::Send("x/y", {{"b", "1"}}, {}, note, visible);
	platform.Turn();
	EXPECT_EQ(code, ResultCode::Repeated);
	ServerCall::Send("x/y", {{"b", "2"}}, {}, note, visible);
	platform.Advance(1);
	EXPECT_EQ(code, ResultCode::Repeated) << "other parameters are another request";

	services.calls.SetServerBase("http://game.example/game");
	platform.network.kind = NetworkKind::None;
	// A quiet request fails at once with NoNetwork. A visible one asks the player first, and his
	// no turns it into GaveUp.
	EXPECT_EQ(Send("x/y", quiet).code, ResultCode::NoNetwork);
	EXPECT_EQ(Send("x/z", visible).code, ResultCode::GaveUp) << "after asking the player";
	EXPECT_EQ(dialogs.questions, 1);

	services.calls.SetLogin("", "");
	EXPECT_EQ(Send("card/sell", quiet).code, ResultCode::NotLoggedIn);
}

TEST_F(Requests, AreSentAgainUnchangedUntilTheyAreAnswered) {
	dialogs.retries = 2;
	for (const ServerCall::Way& way : {quietButAwaited, visible}) {
		// The quiet one fails six times before the player is asked and the visible one five times,
		// by the counts in the table above. After his yes the remaining failures follow and the
		// ninth attempt is answered, so each way asks once.
		int failures = 8; // some of them while he is asked nothing yet
		platform.http.requests.clear();
		platform.http.On("POST", std::string(base) + "card/sell", [&](const HttpRequest&) {
			return failures-- > 0 ? FakeAnswer{.status = 500} : FakeAnswer{.body = R"({"code":1})"};
		});
		EXPECT_EQ(Send("card/sell", way, {{"cards", "5"}}).done, 1);

		const auto& sent = platform.http.requests;
		ASSERT_EQ(sent.size(), 9u);
		for (const auto& request : sent) {
			// The URL holds the nonce and the signature, so an equal URL means that the server can
			// recognise the repetition.
			EXPECT_EQ(request.url, sent[0].url);
			EXPECT_EQ(request.body, sent[0].body);
		}
		EXPECT_THAT(sent[0].url, HasSubstr("cards=5&uid=2&token=secret-token&"));
		EXPECT_THAT(std::string(AsText(sent[0].body)), HasSubstr("facts="));
	}
	EXPECT_EQ(dialogs.questions, 2);
	// The token is part of each URL, so the log must not take URLs as they are.
	EXPECT_THAT(Watchdog::GetLog(false), testing::Not(HasSubstr("secret-token")));
}

TEST_F(Requests, StayTheSameUntilTheServerWasHeard) {
	constexpr int hour = 3600;
	const struct {
		// An empty answer is one that the client couldn't read: it doesn't know whether the server
		// acted, so the next equal request has to carry the same nonce.
		const char *what, *path, *answer = "";
		Params second = {{"card", "5"}};
		int later = 0;
		bool isSame = false;
	} cases[] = {
		{.what = "asked again", .path = "card/sell", .isSame = true},
		{.what = "answered", .path = "card/sell", .answer = R"({"code":1})"},
		{.what = "refused", .path = "card/sell", .answer = R"({"code":7})"},
		{.what = "something else", .path = "card/sell", .second = {{"card", "6"}}},
		{.what = "after a new login",
			.path = "card/sell",
			.second = {{"card", "5"}, {"pay_token", "new"}},
			.isSame = true},
		{.what = "an hour later", .path = "card/sell", .later = hour, .isSame = true},
		{.what = "a gift code", .path = "code", .isSame = true},
		{.what = "a new friend", .path = "friend/accept", .isSame = true},
		{.what = "a list", .path = "friend/list"},
		{.what = "still the same battle", .path = "floor/retry", .later = hour, .isSame = true},
	};
	AnswerWith("player/refresh", {.body = R"({"code":1})"});
	for (const auto& one : cases) {
		SCOPED_TRACE(one.what);
		platform.http.requests.clear();
		AnswerWith(one.path, {.body = one.answer});
		Send(one.path, visible, {{"card", "5"}});
		platform.clock.now += one.later;
		AnswerWith(one.path, {.body = R"({"code":1})"});
		Send(one.path, visible, one.second);

		const auto nonceOf = [](const HttpRequest& request) {
			// "nonce=" has 6 characters and the nonce 16, together 22.
			return request.url.substr(request.url.find("nonce="), 22);
		};
		ASSERT_GE(platform.http.requests.size(), 2u);
		EXPECT_EQ(
			nonceOf(platform.http.requests.front()) == nonceOf(platform.http.requests.back()), one.isSame);
	}
}

TEST_F(Requests, GoOneAtATimeAndThosePlayersWaitForFirst) {
	std::vector<std::string> order;
	const auto send = [&](const char* path, ServerCall::Way way) {
		AnswerWith(path, {.body = R"({"code":1})", .delay = 1});
		ServerCall::Send(
			path, {}, [&order, path](const Json&) { order.push_back(path); }, {}, way);
	};
	send("first", quiet);
	send("quiet", quiet);
	send("visible", visible);
	platform.Turn();
	EXPECT_EQ(platform.http.requests.size(), 1u);
	for (int i = 0; i < 8; ++i) platform.Advance(0.5);
	// "visible" was sent last but overtakes "quiet", which was still waiting. It can't overtake
	// "first", which was already on its way.
	EXPECT_THAT(order, ElementsAre("first", "visible", "quiet"));
}

TEST_F(Requests, ThatFailTogetherAreAskedAboutOnceAndLostQuestionsCountAsNo) {
	dialogs.stayOpen = true;
	int failed = 0;
	for (const char* path : {"a", "b"})
		ServerCall::Send(
			path, {}, {}, [&](int) { ++failed; }, quietButAwaited);
	platform.Advance(30);
	// Both have failed by now, but they share one question, and neither is told before it is
	// answered.
	EXPECT_EQ(dialogs.questions, 1);
	EXPECT_EQ(failed, 0);
	dialogs.openQuestion = {};
	platform.Turn();
	EXPECT_EQ(failed, 2);
}

TEST_F(Requests, ToLogInFailWithoutAPlayerInTheAnswer) {
	// The code says success, but without a user in it the answer can't be used as a login.
	AnswerWith("login/new", {.body = R"({"code":1,"data":{}})"});
	Outcome outcome;
	GameServer::NewLogin([&] { ++outcome.done; }, [&](int) { ++outcome.failed; });
	platform.Advance(1);
	EXPECT_EQ(outcome.failed, 1);
	EXPECT_EQ(outcome.done, 0);
}

TEST_F(Requests, ToBecomeFriendsWaitOnWithoutRoom) {
	GameServer::Player().friendRequests = ToPlayers({{.uid = 5}, {.uid = 6}});
	AnswerWith("friend/accept_all", {.body = R"({"code":1,"data":{"players":[{"uid":4},{"uid":5}]}})"});
	GameServer::AcceptAllFriendRequests({}, {});
	platform.Advance(1);
	// The answer's list, 4 and 5, becomes the friends. Request 5 is settled by that, and 6 isn't
	// in the list and keeps waiting.
	EXPECT_EQ(GameServer::Player().friends.size(), 2u);
	ASSERT_EQ(GameServer::Player().friendRequests.size(), 1u);
	EXPECT_EQ(GameServer::Player().friendRequests.front()->userId, 6);
}

TEST_F(Requests, TellWhereTheDeviceCanBeReached) {
	SpareReceivers receivers(engine);
	engine.PostMessage("PushReceiver", "Token", "abc|1|0|1");
	platform.Advance(1);
	ASSERT_FALSE(platform.http.requests.empty());
	// The fields after the token are alert, badge and sound. The token itself travels in the body.
	EXPECT_THAT(platform.http.requests.back().url, HasSubstr("enabled=1&alert=1&badge=0&sound=1"));
	EXPECT_THAT(std::string(AsText(platform.http.requests.back().body)), HasSubstr("push_token=abc"));
}

TEST_F(Requests, OfAnEndedSessionFailAndChangeNothing) {
	AnswerWith("floor/helpers", {.body = R"({"code":1,"user":{"uid":2,"coins":99}})", .delay = 5});
	int failed = 0;
	GameServer::GetFloorHelpers(101, {}, [&](int) { ++failed; });
	platform.Advance(1);
	GameServer::Reset();
	for (int second = 0; second < 10; ++second) platform.Advance(1);
	EXPECT_EQ(failed, 1);
	// The late answer carried a user with 99 coins. Had it been applied after the reset, there
	// would be a profile.
	EXPECT_FALSE(GameServer::Player().profile);
}

TEST(Signing, MatchesThePublishedValue) {
	const Params query{{"time", "1700000000"}, {"device", "pc"}, {"floor", "101"}, {"gen", "1"},
		{"locale", "en"}, {"nonce", "0123456789abcdef"}, {"platform", "mobile"}, {"token", "t1"},
		{"uid", "2"}};
	// A fixed result for fixed input: a change to the order, the joining or the key of what is
	// signed shows here, even if client and server were changed alike.
	EXPECT_EQ(signing::Sign("floor/helpers", query),
		"a481ba7470a6ad133c4fa2835f5b5b2bc0a919ad201c6c1eb10f9fe26d18a040");
}
