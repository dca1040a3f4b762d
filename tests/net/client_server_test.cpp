/*
 * Runs the client's requests through GameServer against a server started for the test and compares
 * what the player owns with what one charge and one delivery would give. The steps in evening are
 * played in order, since later ones use the helpers, floor and waves that earlier answers left in
 * GameServer::Player(). Faults are hung on the server before a request is sent, and TestClient
 * reports how often the request's callbacks ran. The KilledGame tests destroy the client, or fork
 * one and kill it, then start another on the same folder, which has to pick up from what was kept
 * there.
 */
#include "game/core/game_constants.h"
#include "game/net/account.h"
#include "game/net/cards.h"
#include "game/net/floors.h"
#include "game/net/friends.h"
#include "game/net/gifts.h"
#include "game/net/keyed_store.h"
#include "game/net/shop.h"
#include "game/net/sync_value_manager.h"
#include "platform/lifecycle.h"
#include "platform/text.h"
#include "server/local/local_server.h"
#include "tests/net/test_client.h"
#include "tests/net/test_server.h"

#include <csignal>
#include <fstream>
#include <gtest/gtest.h>
#include <sys/wait.h>

using Done = GameServer::Done;
using Failed = GameServer::Failed;

static const GameJSON::UserRecord& User() { return GameServer::Player().profile->user; }

// SetStage has to come first, because the floor is looked up through player.stage. Both containers
// must have an entry, so a login that filled the catalogue must come before this.
static void ChooseFirstFloor() {
	PlayerState& player = GameServer::Player();
	player.SetStage(GameServer::Catalogue().stages.begin()->first);
	player.SetFloor(player.stage->floors.begin()->second->id);
}

// What a player owns, for comparing; clocks left out.
static std::string Belongings() {
	// A copy, so that blanking the clocks leaves the player's own record alone. They would differ
	// between two runs that are otherwise equal.
	GameJSON::UserRecord user = User();
	user.serverTime = user.staminaTime = 0;
	std::string text = WriteJson(ToJson(user));
	for (const auto& [uid, card] : GameServer::Player().profile->cards.cards) {
		// A card merged or drawn twice shows here as another uid or other experience, even where
		// the user record looks the same.
		text +=
			"\n" + std::to_string(uid) + " " + std::to_string(card->id) + " " + std::to_string(card->Exp());
	}
	return text;
}

// A player's first evening, one request a step.
struct Step {
	// Tells the server which requests a fault is meant for and names the step in failures. It need
	// not be a full request path: "draw/" serves as well.
	const char* path;
	std::function<void(Done, Failed)> send;
};

// Read from the player at the moment of the call, so a repeated step picks from the cards he has
// now. Callers use at(0), which throws when every card is in use.
static std::vector<int> SpareCards() {
	std::vector<int> uids;
	for (const auto& [uid, card] : GameServer::Player().profile->cards.cards) {
		if (!card->IsInUse()) uids.push_back(uid);
	}
	return uids;
}

// The index of a step is also the index of its expected state in QuietEvening, and one test takes
// floor/clear as evening[3], so a step put in between shifts both. The lambdas read the player
// when they are sent, not when the table is built.
static const std::vector<Step> evening{
	{"login/new", GameServer::NewLogin},
	{"floor/helpers",
		[](Done done, Failed failed) {
			ChooseFirstFloor();
			GameServer::GetFloorHelpers(GameServer::Player().floor->id, done, failed);
		}},
	{"floor/enter",
		[](Done done, Failed failed) {
			GameServer::Player().SetSupport(GameServer::Player().helpers.front());
			GameServer::EnterFloor(done, failed);
		}},
	{"floor/clear",
		[](Done done, Failed failed) {
			// Waves count from zero, so an index equal to their number means that the last one is
			// behind him: with 3 waves the index becomes 3.
			GameServer::Player().SetWaveIndex(static_cast<int>(GameServer::Player().waves.size()));
			GameServer::ClearFloor("{}", done, failed);
		}},
	{"draw/", [](Done done,
				  Failed failed) { GameServer::LuckyDrawB(GameServer::DrawKind::Paid, 3, done, failed); }},
	{"card/merge",
		[](Done done, Failed failed) {
			const int leader = GameServer::Player().ActiveTeam().Leader()->uid;
			GameServer::MergeCards(leader, {SpareCards().at(0)}, done, failed);
		}},
	{"card/sell",
		[](Done done, Failed failed) { GameServer::SellCards({SpareCards().at(0)}, done, failed); }},
};

// Belongings after each step, when nothing goes wrong. The server is started anew each time, and with it its
// dice: so they fall the same way in every evening.
static const std::vector<std::string>& QuietEvening() {
	// Played once per process, on the first call. That call drives the same global GameServer as
	// the tests do, so they ask for the result before they build a client of their own.
	static const std::vector<std::string> states = [] {
		TestServer server;
		TemporaryFolder data;
		TestClient client(data.path, server->Address());
		// EXPECT and not ASSERT, which returns without a value and so cannot stand in a lambda
		// that returns the states.
		EXPECT_TRUE(client.Login());
		std::vector<std::string> states;
		for (const Step& step : evening) {
			EXPECT_EQ(client.Run(step.send).done, 1) << step.path;
			states.push_back(Belongings());
			// Comes after the state is noted. EveningWith and PlayUntil restart at the same
			// points, and without that the draws would differ and expected[i] would mean nothing.
			server.Restart();
		}
		return states;
	}();
	return states;
}

struct Trouble {
	const char* name;
	// Its path stays empty here; the test fills it in for each step.
	Fault fault;
	bool restarts = false; // the server, before the player tries again
};

class EveningWith : public testing::TestWithParam<Trouble> {};

// Puts the same trouble in the way of each step in turn. Retrying must end in one call of done,
// none of failed, and the belongings of the quiet evening, so a request carried out twice shows at
// the step where it happened.
TEST_P(EveningWith, LosesNothingAndPaysOnce) {
	const auto& expected = QuietEvening();
	TestServer server;
	TemporaryFolder data;
	TestClient client(data.path, server->Address());
	// Far more than the nine drops of the longest trouble, so the player does not give up before
	// the server answers.
	client.dialogs.retries = 100;
	if (GetParam().restarts) client.dialogs.beforeAnswer = [&] { server.Restart(); };
	ASSERT_TRUE(client.Login());

	for (std::size_t i = 0; i < evening.size(); ++i) {
		// A copy for each step, since the path is written into it and the parameter is shared by
		// the whole run.
		Fault fault = GetParam().fault;
		fault.path = evening[i].path;
		server->faults.Add(fault);
		const Outcome outcome = client.Run(evening[i].send);
		EXPECT_EQ(outcome.done, 1) << evening[i].path;
		EXPECT_EQ(outcome.failed, 0) << evening[i].path;
		EXPECT_EQ(Belongings(), expected[i]) << evening[i].path;
		server.Restart();
	}
}

// The names become part of the test names, so they must be unique and made of letters, digits and
// underscores.
INSTANTIATE_TEST_SUITE_P(Client, EveningWith,
	testing::Values(Trouble{"DroppedConnections", {.kind = Fault::Drop, .times = 2}},
		Trouble{"LateAnswers", {.kind = Fault::Delay, .seconds = 1}},
		Trouble{"Status500", {.kind = Fault::Status, .code = 500}},
		Trouble{"HalfAnswers", {.kind = Fault::Half, .times = 3}},
		Trouble{"RestartedServer", {.kind = Fault::Drop, .times = 9}, true}),
	[](const auto& info) { return info.param.name; });

TEST(Client, PaysWhatItWasToldAndKnowsWhatIsNew) {
	TestServer server;
	TemporaryFolder data;
	TestClient client(data.path, server->Address());
	ASSERT_TRUE(client.Login());
	// Read before buying, so the check uses the price the player was told and not one for the
	// larger box.
	const int price = GameServer::Player().BoxPrice(20);
	const auto buy = [](Done done, Failed failed) { GameServer::BuyWithCount(20, done, failed); };
	EXPECT_EQ(client.Run(buy).done, 1);
	// The box starts at 50, so 20 more make 70. The diamonds start at 30.
	EXPECT_EQ(User().box, 70);
	EXPECT_EQ(User().diamonds, 30 - price);

	const auto draw = [](Done done, Failed failed) {
		GameServer::LuckyDrawA(GameServer::DrawKind::Friend, done, failed);
	};
	EXPECT_EQ(client.Run(draw).done, 1);
	const PlayerState& player = GameServer::Player();
	// player.before holds the state from before the answer. One card was drawn, so it has to be
	// exactly one short.
	EXPECT_EQ(player.before.profile->cards.Count() + 1, player.profile->cards.Count())
		<< "what is new can be told";
}

TEST(Client, TellsWhatWasReadOnceTheServerIsBack) {
	TestServer server;
	const TemporaryFolder data;
	TestClient client(data.path, server->Address());
	ASSERT_TRUE(client.Login());
	EXPECT_TRUE(User().newsMenu);
	server.Stop();
	// Noted while nobody can be told. The relogin that follows cannot reach the server, and the
	// note has to outlast that attempt; its outcome is not checked for this reason.
	SyncValueManager::Instance().NoteRead(1, 1);
	client.Run(GameServer::ReloginThenRefresh);
	server.Restart();
	EXPECT_TRUE(client.Until([&] {
		client.Run(GameServer::ReloginThenRefresh);
		return !User().newsMenu;
	}));
}

// What got lost is known before anything else is shown, and then is no reason to swallow the next wish.
TEST(Client, KnowsWhatBecameOfLostPurchases) {
	const Step draw{"draw/", [](Done done, Failed failed) {
						GameServer::LuckyDrawB(GameServer::DrawKind::Paid, 2, done, failed);
					}};
	const Step grow{"box/", [](Done done, Failed failed) { GameServer::BuyWithCount(5, done, failed); }};
	const Step sell{
		"card/", [](Done done, Failed failed) { GameServer::SellCards({SpareCards().at(0)}, done, failed); }};
	const Step look{
		"reward/", [](Done done, Failed failed) { GameServer::GetRewardList(0, 0, 0, done, failed); }};
	using enum Fault::Kind;
	// Each case starts with one draw that goes well: 30 diamonds become 20 and 5 cards become 7. A
	// draw costs 10 and brings 2 cards, a box of 5 more costs 1. For "one after the other" both
	// lost requests were carried out, so 20 - 10 - 1 leaves 9 diamonds, a box of 55 and 9 cards.
	const struct {
		const char* what;
		// The requests in lost fail for the player; those in then must succeed. Asking again at
		// once settles the lost draw and is charged once, while a look in between settles it
		// first, so the next draw is a new one.
		std::vector<Step> lost, then;
		int diamonds, box, cards;
		// The messages the dialogs must have shown, in this order. It stays empty where nothing
		// was carried out or where the repeated request itself brought the answer.
		std::vector<std::string> news = {};
		// With Drop the server does the work and the answer is lost; with Lose the request does
		// not get there, or gets there after the given seconds.
		Fault::Kind fault = Drop;
		double seconds = 0;
	} cases[] = {
		{"asked again at once", {draw}, {draw}, 10, 50, 9},
		{"seen, then asked for anew", {draw}, {look, draw}, 0, 50, 11, {"late_draw"}},
		{"a larger box, twice", {grow}, {look, grow}, 18, 60, 7, {"late_box"}},
		{"never arrived", {draw}, {look}, 20, 50, 7, {}, Lose},
		{"arrives after it was given up", {draw}, {look}, 20, 50, 7, {}, Lose, 1},
		{"cards that were sold are gone", {sell}, {look}, 20, 50, 6, {"late_sale"}},
		{"one after the other", {draw, grow}, {look}, 9, 55, 9, {"late_draw", "late_box"}},
	};
	for (const auto& one : cases) {
		SCOPED_TRACE(one.what);
		TestServer server;
		TemporaryFolder data;
		TestClient client(data.path, server->Address());
		ASSERT_TRUE(client.Login());
		ASSERT_EQ(client.Run(draw.send).done, 1);
		for (const Step& step : one.lost) {
			// A sale is given up after two dropped answers, the other requests after one. With a
			// single drop the sale would succeed and the expected failure would be missing.
			const int tries = std::string_view(step.path) == sell.path ? 2 : 1;
			server->faults.Add(
				{.kind = one.fault, .path = step.path, .times = tries, .seconds = one.seconds});
			EXPECT_EQ(client.Run(step.send).failed, 1);
		}
		for (const Step& step : one.then) EXPECT_EQ(client.Run(step.send).done, 1);
		// Lets a delayed request arrive before the last refresh. Without the wait, a late draw
		// that was wrongly charged would go unnoticed. In the other cases this is zero.
		std::this_thread::sleep_for(std::chrono::duration<double>(one.seconds));
		// Fetches the state from the server, so the figures below are not just what the client
		// believes.
		EXPECT_EQ(client.Run(GameServer::RefreshPlayer).done, 1);
		EXPECT_EQ(User().diamonds, one.diamonds);
		EXPECT_EQ(User().box, one.box);
		EXPECT_EQ(GameServer::Player().profile->cards.Count(), one.cards);
		EXPECT_EQ(client.dialogs.news, one.news);
	}
}

// He has paid and never heard of it, asks in other company, and is refused because he had given that up.
TEST(Client, PaysAnEntryOnceWhateverIsRefusedMeanwhile) {
	TestServer server;
	const TemporaryFolder data;
	TestClient client(data.path, server->Address());
	ASSERT_TRUE(client.Login());
	ChooseFirstFloor();
	PlayerState& player = GameServer::Player();
	const auto findHelpers = [&](Done done, Failed failed) {
		GameServer::GetFloorHelpers(player.floor->id, done, failed);
	};
	ASSERT_EQ(client.Run(findHelpers).done, 1);
	const int stamina = User().stamina;
	// Held apart from player.helpers, so that both stay at hand whatever later answers do to that
	// list.
	const RemotePlayerPtr helpers[] = {player.helpers.at(0), player.helpers.at(1)};
	const auto enter = [&](int helper, Fault fault) {
		player.SetSupport(helpers[helper]);
		fault.path = "floor/enter";
		server->faults.Add(fault);
		EXPECT_EQ(client.Run(GameServer::EnterFloor).failed, 1);
	};
	// This entry is carried out and paid for, but its answer is lost. The next one, with the other
	// helper, does not reach the server at all.
	enter(0, {.kind = Fault::Drop});
	enter(1, {.kind = Fault::Lose});
	// Even the refresh fails, so the client cannot learn from it which of the two entries counted.
	server->faults.Add({.kind = Fault::Drop, .path = "player/refresh", .times = 2});
	EXPECT_EQ(client.Run(GameServer::RefreshPlayer).failed, 1);
	// Still with the second helper. The first attempt is refused, and after that the same call
	// goes through; stamina has to be down by one entry, not by two.
	EXPECT_EQ(client.Run(GameServer::EnterFloor).code, ResultCode::Refused);
	EXPECT_EQ(client.Run(GameServer::EnterFloor).done, 1);
	EXPECT_EQ(User().stamina, stamina - player.FloorCost(*player.floor));
}

TEST(Client, SavesTeamsAndRefillsStamina) {
	TestServer server;
	TemporaryFolder data;
	TestClient client(data.path, server->Address());
	ASSERT_TRUE(client.Login());
	PlayerState& player = GameServer::Player();
	std::vector<int> decks = player.ActiveTeam().Uids();
	// Puts the last card of the team in front, and the first place is the leader's.
	std::ranges::reverse(decks);
	const int leader = decks.front();
	// Fills the list up with zeros to the 25 places handed to SaveTeams, so the reversed team is
	// followed by empty ones.
	decks.resize(25);
	const auto save = [&](Done done, Failed failed) { GameServer::SaveTeams(0, decks, done, failed); };
	EXPECT_EQ(client.Run(save).done, 1);
	EXPECT_EQ(player.ActiveTeam().Leader()->uid, leader);
	EXPECT_TRUE(player.ActiveTeam().Leader()->IsProfileCard());

	ChooseFirstFloor();
	EXPECT_EQ(client.Run(GameServer::EnterFloor).done, 1);
	// Makes sure that the entry took something, or the refill would have nothing to prove.
	EXPECT_FALSE(player.IsStaminaFull());
	EXPECT_EQ(client.Run(GameServer::RestoreStaminaWithDiamonds).done, 1);
	EXPECT_TRUE(player.IsStaminaFull());
	EXPECT_EQ(User().diamonds, 30 - player.prices.stamina);
}

TEST(Client, PlaysWithTheTeamThatAFloorLends) {
	TestServer server;
	server.settings.richCards = 30;
	// The setting is changed first and the server restarted with it, before the client logs in to
	// it.
	server.Restart();
	TemporaryFolder data;
	// Optional, so that the client can be destroyed and a second one built on the same folder
	// while the server runs on.
	std::optional<TestClient> client;
	client.emplace(data.path, server->Address());
	ASSERT_TRUE(client->Login());
	const int floor = GameServer::Catalogue().lentCards.begin()->second.floor;
	const std::vector<int> lent = master::LentTeam(GameServer::Catalogue().lentCards, floor);
	// Kept for the end: the lent team takes the place of his own during the battle, survives the
	// new start, and FloorFail has to bring this one back.
	const std::vector<int> own = GameServer::Player().ActiveTeam().Uids();
	GameServer::Player().SetFloor(floor);
	EXPECT_EQ(client->Run(GameServer::EnterFloor).failed, 1) << "with his own team";
	GameServer::SetTeamCardIds(lent);
	EXPECT_EQ(client->Run(GameServer::EnterFloor).done, 1);

	client.reset(); // killed in mid-battle
	client.emplace(data.path, server->Address());
	ASSERT_TRUE(client->Login());
	EXPECT_EQ(GameServer::Player().ActiveTeam().Uids(), lent);
	EXPECT_EQ(client->Run(GameServer::FloorFail).done, 1);
	EXPECT_EQ(GameServer::Player().ActiveTeam().Uids(), own);
}

TEST(Client, GoesOnWhenTheServerHasForgottenIt) {
	TestServer server;
	TemporaryFolder data;
	TestClient client(data.path, server->Address());
	ASSERT_TRUE(client.Login());
	const auto isKnown = [&] { return client.Run(GameServer::GetFriendRequests).done == 1; };
	// Swaps the client's session for one the server does not know, while the user id stays right.
	const auto forget = [] {
		ServerCall::Instance().SetLogin(std::to_string(GameServer::UserId()), "forgotten");
	};
	forget();
	EXPECT_EQ(client.Run(GameServer::GetFriendRequests).code, ResultCode::UnknownSession);
	// The first refusal is passed on to the caller, but it also makes the client log in again, so
	// the same request works after a while without the test doing anything for it.
	EXPECT_TRUE(client.Until(isKnown));
	forget();
	client.platform.lifecycle.willEnterForeground.Raise(); // looks before he asks for anything
	client.Run(GameServer::VerifyAccountQuiet);
	EXPECT_TRUE(client.Until(isKnown));
}

TEST(Client, KnowsTheNextTower) {
	TestServer server;
	TemporaryFolder data;
	TestClient client(data.path, server->Address());
	EXPECT_EQ(GameServer::FirstMissingKindSixId(), -1);
	ASSERT_TRUE(client.Login());
	auto& stages = GameServer::Catalogue().stages;
	// Leaves just the three stages below. Stage 3 is of another kind and must be skipped, so with
	// 5 cleared the answer is 7, and with both cleared, in whatever order, nothing is missing.
	stages.clear();
	for (const auto& [id, kind] : {std::pair(3, 1), {5, 6}, {7, 6}})
		stages[id] = std::make_shared<Stage>(Stage{{.id = id, .kind = kind}});
	GameServer::Player().clearedStages = {5};
	EXPECT_EQ(GameServer::FirstMissingKindSixId(), 7);
	GameServer::Player().clearedStages = {7, 5};
	EXPECT_EQ(GameServer::FirstMissingKindSixId(), GameServer::noKindSixMissing);
}

TEST(Client, HearsWhereATowersFloorGoesOn) {
	TestServer server;
	server.settings.richCards = 30;
	server.Restart();
	TemporaryFolder data;
	TestClient client(data.path, server->Address());
	ASSERT_TRUE(client.Login());
	// Floor 8 comes after floor 2, so its 0 also shows that the 10 stored on entering floor 2 is
	// overwritten.
	for (const auto& [floor, waves] : {std::pair(1, 0), std::pair(2, 10), std::pair(8, 0)}) {
		GameServer::Player().SetFloor(floor);
		ASSERT_EQ(client.Run(GameServer::EnterFloor).done, 1) << floor;
		EXPECT_EQ(KeyedStore::ReadInt(KeyedStore::wavesBefore), waves) << floor;
	}
}

TEST(Client, MakesFriendsAndSharesGifts) {
	TestServer server;
	TemporaryFolder data;
	TestClient client(data.path, server->Address());
	ASSERT_TRUE(client.Login());
	const PlayerState& player = GameServer::Player();
	// A second player who talks to the server directly, without the client's global state, which
	// has room for one player.
	RawClient ben(server->Address(), "ben");
	const int uid = ben.Login().user->uid;
	// Exactly one match, so a friend listed twice fails as well.
	const auto knows = [&](const std::vector<RemotePlayerPtr>& players) {
		return std::ranges::count(players, uid, [](const auto& one) { return one->userId; }) == 1;
	};
	const auto about = [&](auto request) {
		return client.Run([=](auto done, auto failed) { request(uid, done, failed); }).done;
	};

	ben.Ask(request::FriendAdd{{GameServer::UserId()}});
	EXPECT_EQ(client.Run(GameServer::GetFriendRequests).done, 1);
	EXPECT_TRUE(knows(player.friendRequests));
	// The client moves the player from one list to the other by itself; the lists are checked
	// before GetFriends brings the server's own.
	EXPECT_EQ(about(GameServer::AcceptFriendRequest), 1);
	EXPECT_FALSE(knows(player.friendRequests));
	EXPECT_TRUE(knows(player.friends)) << "before the server tells the list";
	EXPECT_FALSE(player.friends.back()->IsStranger());
	EXPECT_EQ(client.Run([](auto done, auto failed) { GameServer::GetFriends(done, failed); }).done, 1);
	EXPECT_TRUE(knows(player.friends));
	EXPECT_EQ(about(GameServer::SearchUser), 1);

	EXPECT_EQ(about(GameServer::SendStamina), 1);
	ben.Ask(request::SocialSend{{GameServer::UserId()}});
	std::vector<std::string> gifts;
	client.Run([&](auto done, auto failed) {
		GameServer::GetInboxList(
			[&, done](const GameJSON::LinesData& inbox) {
				// The eleventh field of a line is what ClaimStamina takes. at() throws if a line
				// is shorter.
				for (const std::string& line : inbox.lines) gifts.push_back(Split(line, '|').at(10));
				done();
			},
			failed);
	});
	ASSERT_FALSE(gifts.empty());
	const int stamina = User().stamina;
	const auto claim = [&](auto done, auto failed) { GameServer::ClaimStamina(gifts, done, failed); };
	EXPECT_EQ(client.Run(claim).done, 1);
	// Each gift is worth 5, so two of them raise stamina by 10.
	EXPECT_EQ(User().stamina, stamina + 5 * static_cast<int>(gifts.size()));

	EXPECT_EQ(about(GameServer::RemoveFriend), 1);
	EXPECT_FALSE(knows(player.friends));
	EXPECT_EQ(about(GameServer::SendStamina), 0) << "only friends get gifts";
}

// Plays the steps before path, but not path itself, with a restart after each as in QuietEvening.
// For "floor/clear" these are login/new, floor/helpers and floor/enter. False means that a step
// failed or that no step has this path.
static bool PlayUntil(TestClient& client, TestServer& server, std::string_view path) {
	for (const Step& step : evening) {
		if (step.path == path) return true;
		if (client.Run(step.send).done != 1) return false;
		server.Restart();
	}
	return false;
}

// The path must be that of a step in evening, letter for letter, since the result of the search is
// used unchecked.
static const Step& StepOf(std::string_view path) { return *std::ranges::find(evening, path, &Step::path); }

enum class Settings { Kept, Damaged };

static void Kill(std::optional<TestClient>& client, TemporaryFolder& data, const std::string& server,
	Settings settings = Settings::Kept) {
	const TemporaryFolder left;
	// Copied while the client still stands. Its destructor may write more than a killed process
	// could, so the folder is then emptied and put back to this copy.
	CopyKilled(data.path, left.path);
	client.reset();
	std::filesystem::remove_all(data.path);
	std::filesystem::copy(left.path, data.path, std::filesystem::copy_options::recursive);
	if (settings == Settings::Damaged) WriteFile(data.path / "preferences.json", AsBytes("{"));
	client.emplace(data.path, server);
	// Before any login, so that the new client knows of an open battle or clear from its own
	// files, even with the preferences damaged.
	GameServer::ReplayCachedAnswers();
}

TEST(KilledGame, SendsAClearedFloorAgainAndIsPaidOnce) {
	const auto& expected = QuietEvening();
	// The place of the step in the vector, which is also its place in expected.
	const std::size_t clear = &StepOf("floor/clear") - evening.data();
	enum Moment { Unsent, Unanswered, Applied };
	for (const Moment moment : {Unsent, Unanswered, Applied}) {
		SCOPED_TRACE(moment);
		TestServer server;
		TemporaryFolder data;
		std::optional<TestClient> client;
		client.emplace(data.path, server->Address());
		ASSERT_TRUE(client->Login() && PlayUntil(*client, server, "floor/clear"));

		// Called without client.Run, so nobody waits for an answer and the game dies with the
		// clear noted but not acknowledged.
		if (moment == Unsent) evening[clear].send({}, {});
		// The server carries out the clear, but none of the answers arrives. This moment also
		// loses the preferences, so the pending clear has to be found without them.
		if (moment == Unanswered)
			server->faults.Add({.kind = Fault::Drop, .path = "floor/clear", .times = 9});
		if (moment != Unsent) client->Run(evening[clear].send);
		server->faults.Clear();
		Kill(client, data, server->Address(), moment == Unanswered ? Settings::Damaged : Settings::Kept);

		ASSERT_TRUE(client->Login());
		EXPECT_EQ(GameServer::ClearPending(), moment != Applied);
		// Has to succeed also when nothing is pending, as after Applied.
		EXPECT_EQ(client->Run(GameServer::ResumeClear).done, 1);
		EXPECT_FALSE(GameServer::ClearPending());
		EXPECT_EQ(Belongings(), expected[clear]);
		EXPECT_EQ(GameServer::Catalogue().floors.size(), 2u) << "the next floor is open";
	}
}

TEST(KilledGame, GoesOnWithItsBattle) {
	TestServer server;
	TemporaryFolder data;
	std::optional<TestClient> client;
	client.emplace(data.path, server->Address());
	ASSERT_TRUE(client->Login() && PlayUntil(*client, server, "floor/clear"));
	PlayerState& before = GameServer::Player();
	before.SetWaveIndex(1);
	before.KeepBattleRecord("a snapshot");
	before.StoreRoute({.cells = {{1, 2, 3}, {4, 5, 6}}, .tags = {"bridge", "gate"}});
	// Copied out, because Kill replaces the client and the player that before refers to.
	const std::string token = before.runToken;
	const std::size_t waves = before.waves.size();
	const int helper = before.support->userId;
	Kill(client, data, server->Address(), Settings::Damaged);

	ASSERT_TRUE(client->Login());
	EXPECT_TRUE(GameServer::BattlePending());
	const PlayerState& player = GameServer::Player();
	EXPECT_EQ(player.runToken, token);
	EXPECT_EQ(player.waveIndex, 1);
	EXPECT_EQ(player.waves.size(), waves);
	EXPECT_EQ(player.battleRecord, "a snapshot");
	EXPECT_EQ(player.KeptRoute().cells.at(1).y, 5);
	EXPECT_EQ(player.KeptRoute().tags, (std::vector<std::string>{"bridge", "gate"}));
	ASSERT_TRUE(player.floor && player.support);
	EXPECT_EQ(player.support->userId, helper);
	// The step at index 3 is floor/clear: the run that was picked up can still be won.
	EXPECT_EQ(client->Run(evening[3].send).done, 1);

	GameServer::SetBattlePending(true);
	// The end of the battle has to be noted even while the feature is switched off. The constant
	// is global, so it is switched on again at once.
	GameConstants::modeFeatureEnabled = false;
	GameServer::SetBattlePending(false);
	GameConstants::modeFeatureEnabled = true;
	EXPECT_FALSE(GameServer::BattlePending()) << "it ended while none was resumed";
}

// Enters and clears the first floor over and over; notes the token of each run before the clear is sent.
[[noreturn]] static void PlayForEver(
	const std::filesystem::path& data, const std::string& server, const std::filesystem::path& notes) {
	TestClient client(data, server);
	// _exit leaves the forked process at once, without running destructors or exit handlers that
	// belong to the parent.
	if (!client.Login()) _exit(1);
	std::ofstream won(notes, std::ios::app);
	while (true) {
		ChooseFirstFloor();
		if (client.Run(GameServer::EnterFloor).done == 0) _exit(1);
		// endl flushes, so the token is in the file before the clear is sent. A buffered line
		// would be lost with the process, and a paid run would be missing from the notes.
		won << GameServer::Player().runToken << std::endl;
		client.Run(StepOf("floor/clear").send);
	}
}

// A set, so a token noted twice counts once. A file that does not exist yet gives an empty set.
static std::set<std::string> ReadNotes(const std::filesystem::path& notes) {
	std::ifstream file(notes);
	return {std::istream_iterator<std::string>(file), {}};
}

TEST(KilledGame, IsPaidOnceForEveryFloorWhateverTheMoment) {
	const TemporaryFolder data, players;
	LocalServer server(players.path, SERVER_PROGRAM);
	const std::string address = server.Address(); // only one process can read it
	const auto notes = players.path / "won";
	std::set<std::string> runs;
	for (int moment = 0; moment < 10; ++moment) {
		// No TestClient exists in the parent at this point, as the one below ends with each round,
		// so the child starts without a copy of one.
		const pid_t game = fork();
		if (game == 0) PlayForEver(data.path, address, notes);
		// Waits for a token beyond those already known, or for the child to end by itself. In the
		// second case it is reaped here, status below stays 0 and the assertion fails.
		while (ReadNotes(notes).size() <= runs.size() && waitpid(game, nullptr, WNOHANG) == 0)
			std::this_thread::yield();
		// Moves the kill from 0 to 6300 microseconds after the note, to hit the clear before,
		// during and after its way to the server.
		std::this_thread::sleep_for(std::chrono::microseconds(700 * moment));
		kill(game, SIGKILL);
		int status = 0;
		waitpid(game, &status, 0);
		ASSERT_TRUE(WIFSIGNALED(status)) << "it ended by itself";

		TestClient client(data.path, address);
		GameServer::ReplayCachedAnswers();
		ASSERT_TRUE(client.Login());
		runs = ReadNotes(notes);
		if (GameServer::BattlePending()) {
			// The kill may have come after entering and before the note, so the token is added. If
			// it was noted, the set does not grow. The run is then cleared, so every token in runs
			// stands for a won floor.
			runs.insert(GameServer::Player().runToken);
			EXPECT_EQ(client.Run(StepOf("floor/clear").send).done, 1);
		}
		EXPECT_EQ(client.Run(GameServer::ResumeClear).done, 1);
		constexpr int expOfFloor = 30;
		// With 7 runs this is 210. A clear lost would leave 30 less, one paid twice 30 more.
		EXPECT_EQ(User().exp, expOfFloor * static_cast<int>(runs.size())) << moment;
		// Written anew from the set, so that it holds the added token too. The next round waits
		// for more tokens than runs has, and the two must start out equal.
		std::ofstream all(notes);
		for (const std::string& run : runs) all << run << std::endl;
	}
}
