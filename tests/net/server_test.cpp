/*
 * Tests the game server from outside, through signed requests of a RawClient over HTTP. Most tests
 * run a TestServer inside the test with a clock that they set by hand; a few start the real
 * program through LocalServer in order to kill it. A typical path is login, FloorEnter, which
 * gives a label and waves, and then FloorClear with that label. The nonce given as second argument
 * to Ask makes a request repeatable, which is how the tests prove that nothing is paid or taken
 * twice.
 */
#include "server/local/local_server.h"
#include "tests/net/test_server.h"

#include <csignal>
#include <fstream>
#include <gmock/gmock.h>
#include <httplib.h>
#include <set>
#include <sys/resource.h>
#include <thread>

using namespace GameJSON;
using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

static std::vector<CardRecord> Cards(const std::optional<std::vector<std::string>>& lines) {
	std::vector<CardRecord> cards;
	// A missing list counts as an empty one. An unreadable line fails the test but still leaves a
	// record, so the size keeps matching the number of lines.
	for (const std::string& line : lines.value_or(std::vector<std::string>()))
		EXPECT_TRUE(ReadLine(line, cards.emplace_back()));
	return cards;
}

static int CodeOf(const RawClient::Reply& reply) {
	// -99 stands for an answer without JSON or without a code; no test expects it as a code.
	return JsonInteger(ParseJson(reply.text).value_or(Json()), "code", -99);
}

// Enters and clears a floor with the first team.
static FloorClear Play(RawClient& client, const NewLogin& login, int floor, int waves = 99) {
	request::FloorEnter enter;
	enter.floor = floor;
	enter.cards = login.teams->decks[0];
	const FloorEnter entered = client.Ask(enter);
	EXPECT_EQ(entered.code, 1) << client.last.text;
	if (!entered.data) return {};
	request::FloorClear clear;
	clear.floor = floor;
	// The default of 99 is cut down to the waves that there are and so means a victory; a smaller
	// number reports a battle that ended early.
	clear.index = std::min<int>(waves, entered.data->waves.size());
	// The label ties the result to this entry; the server refuses a label that it doesn't know.
	clear.label = entered.data->label;
	return client.Ask(clear);
}

TEST(Server, GivesANewPlayerATeamAndAFloor) {
	TestServer server;
	RawClient client(server->Address(), "ann");
	const NewLogin login = client.Login();

	ASSERT_EQ(login.code, 1) << client.last.text;
	ASSERT_TRUE(login.user && login.teams && login.data && login.data->world);
	// Uid 1 is what an account without a player gets, so real players start at 2.
	EXPECT_GE(login.user->uid, 2);
	EXPECT_EQ(login.user->stamina, 51);
	EXPECT_EQ(login.user->diamonds, 30);
	EXPECT_THAT(Cards(login.cards), SizeIs(5));
	EXPECT_THAT(login.teams->decks, ElementsAre(SizeIs(5), SizeIs(5), SizeIs(5), SizeIs(5), SizeIs(5)));
	EXPECT_THAT(login.data->world->stages, ElementsAre("11|1|0"));
	EXPECT_THAT(login.data->world->floors, SizeIs(1));
	EXPECT_FALSE(login.data->tables.monsters->empty());

	// The same name and secret from another client lead to the same player; a wrong secret is
	// refused with 7.
	RawClient again(server->Address(), "ann");
	EXPECT_EQ(again.Login().user->uid, login.user->uid);
	again.Login("guess");
	EXPECT_EQ(again.Ask(request::VerifyAccount{{"Guest", "ann", "guess"}}).code, 7);
}

TEST(Server, RefusesWhatIsForgedOrBroken) {
	TestServer server;
	RawClient client(server->Address(), "ann");
	client.Login();
	const Params good = client.Signed("floor/helpers", {{"floor", "101"}});
	EXPECT_EQ(CodeOf(client.Send("floor/helpers", good)), 1);

	Params changed = good;
	// Changed after signing, so the signature no longer fits and the answer is 3, just as without
	// any signature.
	changed[0].second = "102";
	EXPECT_EQ(CodeOf(client.Send("floor/helpers", changed)), 3);
	EXPECT_EQ(CodeOf(client.Send("floor/helpers", {{"floor", "101"}})), 3);

	EXPECT_EQ(client.Ask(request::FloorEnter()).code, 18) << "no such floor";
	EXPECT_EQ(client.Ask(request::CardMerge()).code, 5) << "nothing to merge";
	EXPECT_EQ(CodeOf(client.Send("misc/Anything", client.Signed("misc/Anything", {}))), 1);

	// A valid signature with a wrong token gives 4. After the server's key has changed, the same
	// client gets 3: the signature is checked before the token.
	client.token = "0123";
	EXPECT_EQ(client.Ask(request::FriendList()).code, 4);
	server.settings.key = "of its own";
	server.Restart();
	EXPECT_EQ(client.Ask(request::FriendList()).code, 3);
}

// They drip: a character now and then, so that none of them is ever silent.
TEST(Server, SlowCallersHoldUpNobody) {
	TestServer server;
	// Without a restart the running server would keep the patience it was started with.
	server.settings.patience = 0.5;
	server.Restart();
	sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(server->Port())};
	address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
	std::vector<int> slow;
	for (int i = 0; i < 200; ++i) {
		slow.push_back(socket(AF_INET, SOCK_STREAM, 0));
		ASSERT_EQ(connect(slow.back(), reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
	}
	std::atomic<bool> isOver = false;
	std::thread dripping([&] {
		for (const char* next = "GET /game/config/entry HTTP/1.1\r\nHost: of many, many guests"; !isOver;
			 ++next) {
			// One character for each connection every tenth of a second. MSG_NOSIGNAL matters
			// because the server may have hung up already, and SIGPIPE would end the whole test.
			for (const int socket : slow) send(socket, *next ? next : "x", 1, MSG_NOSIGNAL);
			// Undoes the coming ++next, so that the pointer stays on the terminating zero and "x"
			// is sent from then on.
			if (!*next) --next;
			std::this_thread::sleep_for(std::chrono::milliseconds(100));
		}
	});
	const auto start = std::chrono::steady_clock::now();
	RawClient client(server->Address(), "ann");
	EXPECT_EQ(client.Login().code, 1);
	EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(6));
	// The thread uses the sockets until it has ended, so they are closed only after the join.
	isOver = true;
	dripping.join();
	for (const int socket : slow) close(socket);
}

TEST(Server, TakesOnlyBodiesWhoseSizeIsKnown) {
	TestServer server;
	httplib::Client http(server->Address());
	const std::string large(4 << 20, 'x');
	const auto inPieces = [&](std::size_t offset, httplib::DataSink& sink) {
		// The offset tells how much was sent: the first call writes all 4 MiB, the next one ends
		// the body. Sent this way, the request has no length in its header.
		offset < large.size() ? void(sink.write(large.data(), large.size())) : sink.done();
		return true;
	};
	const auto post = [&](const httplib::Headers& headers, const std::string& body) {
		const auto result = http.Post("/game/config/entry", headers, body, "text/plain");
		// No answer at all counts as 0, so a cut connection is as good a refusal as an error
		// status.
		return result ? result->status : 0;
	};
	EXPECT_EQ(post({}, "x"), 200);
	EXPECT_NE(post({}, large), 200);
	// Here the length is that of the packed body and says nothing about the size after unpacking.
	EXPECT_NE(post({{"Content-Encoding", "gzip"}}, "x"), 200);
	const auto result = http.Post("/game/config/entry", inPieces, "text/plain");
	EXPECT_TRUE(!result || result->status != 200);
}

TEST(Server, KeepsItsPortToItself) {
	TestServer server;
	const FakePlatform files;
	Server::Settings other = server.settings;
	// A data folder of its own, so that the port is the only thing the two servers can quarrel
	// about.
	other.data = files.folders.documents;
	EXPECT_THROW(Server(other, server.clock), std::runtime_error);
}

TEST(Server, PaysAClearedFloorOnce) {
	TestServer server;
	RawClient client(server->Address(), "ann");
	const NewLogin login = client.Login();
	request::FloorEnter enter;
	enter.floor = 101;
	enter.cards = login.teams->decks[0];
	const FloorEnter entered = client.Ask(enter);
	ASSERT_TRUE(entered.data) << client.last.text;
	EXPECT_EQ(entered.user->stamina, 48);

	request::FloorClear clear;
	clear.floor = 101;
	clear.index = static_cast<int>(entered.data->waves.size());
	clear.label = entered.data->label;
	// The nonce is named so that exactly this request can be repeated below.
	const FloorClear first = client.Ask(clear, "nonce");
	const std::string text = client.last.text;
	ASSERT_EQ(first.code, 1) << text;
	EXPECT_EQ(first.user->coins, login.user->coins + first.data->result.firstGain);
	EXPECT_GT(first.data->result.firstGain, 0);
	EXPECT_EQ(first.user->exp, 30);
	EXPECT_EQ(first.user->level, 3);
	EXPECT_EQ(first.user->stamina, first.user->staminaMax) << "a new level fills it";
	EXPECT_THAT(first.data->world->floors, SizeIs(2));

	server.clock.now += 1800;
	const FloorClear again = client.Ask(clear, "nonce");
	ASSERT_TRUE(again.data);
	EXPECT_EQ(ToJson(*again.data), ToJson(*first.data)) << "the same request, the same answer";
	EXPECT_EQ(again.time, first.time + 1800) << "but for the clock";
	// More than a day later the stored answer is dropped, though the server still knows that this
	// nonce was used.
	server.clock.now += 25 * 3600;
	client.Ask(request::PlayerRefresh()); // old answers go with the next request
	const FloorClear late = client.Ask(clear, "nonce");
	EXPECT_EQ(late.code, 7) << "long after, only that it was done is known";
	EXPECT_EQ(late.user->coins, first.user->coins) << "a refusal tells the player's state";
	server.Restart();
	// The old nonce got a 7; a new one for the same label gets the old result again. Neither pays
	// a second time, as the coins show.
	const FloorClear later = client.Ask(clear, "another");
	EXPECT_EQ(later.user->coins, first.user->coins) << "sent again after a restart, as a new request";
	EXPECT_EQ(later.data->result.firstGain, first.data->result.firstGain);

	clear.label = "r-unknown";
	EXPECT_EQ(client.Ask(clear).code, 7);
}

TEST(Server, SendsHelpersOfThePlayersOwnStrength) {
	TestServer server;
	RawClient client(server->Address(), "ann");
	client.Login();
	constexpr int asked = 60, farAhead = 10;
	int veterans = 0;
	for (int i = 0; i < asked; ++i) {
		// The hour lets other helpers come up; within the same moment the choice has to stay the
		// same.
		server.clock.now += 3600;
		const auto helpers = client.Ask(request::FloorHelpers{101}).data->helpers;
		ASSERT_GE(helpers.size(), 2u) << "a friend and a stranger at least";
		const auto again = client.Ask(request::FloorHelpers{101}).data->helpers;
		EXPECT_TRUE(std::ranges::equal(helpers, again, {}, &FriendRecord::uid, &FriendRecord::uid))
			<< "who asks again finds somebody better";
		for (const FriendRecord& helper : helpers) {
			// Kind 2 and a level of 10 or more have to go together, in both directions. Fewer than
			// twelve such helpers may come up in sixty rounds.
			EXPECT_EQ(helper.level >= farAhead, helper.kind == 2) << helper.name;
			veterans += helper.kind == 2;
		}
	}
	EXPECT_GT(veterans, 0);
	EXPECT_LT(veterans, asked / 5) << "they are rare";
}

// Whoever never heard that he had entered may change his mind before he asks again.
TEST(Server, ChargesOneEntryHoweverOftenItIsAskedFor) {
	TestServer server;
	RawClient client(server->Address(), "ann");
	const NewLogin login = client.Login();
	// Clearing these three opens floor 104, and the stamina is then filled up so that the prices
	// can be compared.
	for (const int floor : {101, 102, 103}) Play(client, login, floor);
	const int stamina = client.Ask(request::StaminaRestore()).user->stamina;
	const int helper = client.Ask(request::FloorHelpers{103}).data->helpers.front().uid;
	const auto enter = [&](std::string entry, int floor, int helper = 0) {
		return client.Ask(request::FloorEnter{
			.floor = floor, .cards = login.teams->decks[0], .helper = helper, .entry = std::move(entry)});
	};
	// The same entry name three times: each replaces the one before and gives its stamina back.
	// The player has paid 3, then 4, then 3 in all, not 10.
	const FloorEnter first = enter("a", 103), dearer = enter("a", 104), last = enter("a", 103, helper);
	EXPECT_EQ(first.user->stamina, stamina - 3);
	EXPECT_EQ(dearer.user->stamina, stamina - 4);
	EXPECT_EQ(last.user->stamina, stamina - 3);
	EXPECT_EQ(last.data->label, first.data->label);

	const request::FloorClear clear{
		.floor = 103, .index = int(last.data->waves.size()), .label = last.data->label};
	// The helper came only with the last of the three, so the run has to follow the latest entry.
	EXPECT_EQ(client.Ask(clear).data->result.secondGain, 50) << "a friend came along in the end";
	EXPECT_EQ(enter("a", 103).code, ResultCode::Gone) << "it came late: that battle is over";
	EXPECT_EQ(enter("b", 103).code, 1);
}

// What is special ends while he plays: he still pays what he saw.
TEST(Server, ChargesWhatItShowsOnSpecialDaysAndGivesEveryReward) {
	TestServer server; // on a Tuesday
	// Written after the server was started, and there is no restart: the news is read while it
	// runs. Day 2 is this Tuesday and 3 the Wednesday after it.
	WriteFile(server.settings.data / "news.json", AsBytes(R"({
		"specials": [{"half_stamina": true, "days": [2, 2]}, {"merging": 1, "days": [3, 3]},
			{"stages": [11], "coins": 50, "days": [2, 2]},
			{"draw_price": 2, "days": [2, 2]}, {"draw_price": 1, "draw_element": 3, "days": [2, 2]}],
		"codes": [
			{"code": "draw", "present": {"kind": 6, "amount": 1}},
			{"code": "places", "present": {"kind": 13, "amount": 5}},
			{"code": "friends", "present": {"kind": 14, "amount": 2}},
			{"code": "boost", "present": {"kind": 105, "amount": 1}}]})"));
	RawClient client(server->Address(), "ann");
	const NewLogin login = client.Login();
	const UserRecord before = *login.user;
	EXPECT_TRUE(before.halfStamina.value() && login.data->stamina->flag);
	const auto draw = [&](std::optional<std::string> element) {
		return client.Ask(request::LuckyDraw{.kind = "paid", .extra = std::move(element)});
	};
	EXPECT_EQ(before.stageBonus.PercentFor(11, int(server.clock.now)), 50);
	EXPECT_EQ(before.stageBonus.PercentFor(12, int(server.clock.now)), 0);
	EXPECT_EQ(draw({}).user->diamonds, before.diamonds - 2);
	const auto leaf = draw("3");
	// 2 for the ordinary draw and 1 for that of element 3 make 3 in all. A draw of element 4 isn't
	// on offer and is Gone.
	EXPECT_EQ(leaf.user->diamonds, before.diamonds - 3);
	EXPECT_EQ(GameWorld(server.settings.world).monsters.at(leaf.data->cards.front().monster).element, 3);
	EXPECT_EQ(draw("4").code, ResultCode::Gone);
	server.clock.now += 24 * 3600;
	const auto enter = [&] {
		return *client.Ask(request::FloorEnter{.floor = 101, .cards = login.teams->decks[0]}).user;
	};
	const UserRecord entered = enter();
	// Half of 3, rounded up. The day is over, but the player was last shown the halved price; this
	// answer shows him the new state, and so the next entry costs 3.
	EXPECT_EQ(entered.stamina, before.stamina - 2);
	EXPECT_FALSE(entered.halfStamina.value());
	EXPECT_EQ(entered.boost, 1);
	EXPECT_EQ(enter().stamina, entered.stamina - 3);

	constexpr int day = 24 * 3600;
	// A minute before the end of the day, so that the three hours added below lead into the next
	// one and past Wednesday's specials.
	server.clock.now = (int(server.clock.now) / day + 1) * day - 60; // late in the evening
	for (const char* code : {"draw", "places", "friends", "boost"})
		EXPECT_EQ(client.Ask(request::SubmitCode{{code}}).code, 1) << code;
	const auto list = client.Ask(request::RewardList());
	// A code only puts its present among the rewards; claiming it has the effect.
	for (const RewardRecord& reward : list.data->rewards)
		EXPECT_EQ(client.Ask(request::RewardClaim{reward.id}).code, 1) << reward.kind;
	server.clock.now += 3 * 3600;
	const auto after = client.Ask(request::PlayerRefresh());
	// Five at the start, two paid draws and one from the code.
	EXPECT_THAT(Cards(after.cards), SizeIs(8));
	EXPECT_EQ(after.user->box, before.box + 5);
	EXPECT_EQ(after.user->friendLimit, before.friendLimit + 2);
	EXPECT_EQ(after.user->boost, 2) << "he has some hours of it";
}

TEST(Server, PaysOnlyFinishedWavesAndOpensTheWorldStepByStep) {
	TestServer server;
	RawClient client(server->Address(), "ann");
	const NewLogin login = client.Login();

	const FloorClear lost = Play(client, login, 101, 1);
	// One wave of two brings half of the 30 that a whole victory brings.
	EXPECT_EQ(lost.data->result.exp, 15);
	EXPECT_THAT(lost.data->world->floors, SizeIs(1));
	EXPECT_EQ(Play(client, login, 101, 0).data->result.firstGain, 0);

	request::FloorEnter closed;
	closed.floor = 102;
	closed.cards = login.teams->decks[0];
	EXPECT_EQ(client.Ask(closed).code, 18);

	Play(client, login, 101);
	Play(client, login, 102);
	// Claimed beforehand, so that a reward waiting after the next floor can only be that of the
	// stage.
	const auto waiting = client.Ask(request::RewardList());
	for (const RewardRecord& reward : waiting.data->rewards) client.Ask(request::RewardClaim{reward.id});
	const FloorClear last = Play(client, login, 103);
	EXPECT_TRUE(last.data->result.notice) << "a stage was cleared";
	EXPECT_TRUE(last.user->news1) << "its reward waits";
	EXPECT_EQ(last.user->diamonds, login.user->diamonds + last.data->result.noticeValue);
	EXPECT_THAT(last.data->world->stages, ElementsAre("11|2|1", "12|1|0"));
	EXPECT_FALSE(Play(client, login, 103).data->result.notice) << "only the first time";
	constexpr int lastOfArea = 114;
	for (int floor = 104; floor <= lastOfArea; ++floor) {
		server.clock.now += 3600; // for the stamina
		const FloorClear cleared = Play(client, login, floor);
		const GameJSON::FloorResult& result = cleared.data->result;
		EXPECT_EQ(result.offer, floor == lastOfArea) << "draws are offered at great moments";
		std::set<int> shown(result.offers.begin(), result.offers.end());
		shown.insert(result.offer1);
		// One more than the list holds: the offers all differ, and offer1 isn't among them.
		EXPECT_EQ(shown.size(), result.offers.size() + 1);
	}
}

TEST(Server, KeepsTheRulesOfEntering) {
	TestServer server;
	RawClient client(server->Address(), "ann");
	const NewLogin login = client.Login();
	const std::vector<int> team = login.teams->decks[0];
	const std::vector<std::vector<int>> badTeams{
		{}, {0, team[1]}, {team[0], team[0]}, {team[0], 999}, {-1, team[0]}};
	for (const auto& cards : badTeams) {
		request::FloorEnter enter;
		enter.floor = 101;
		enter.cards = cards;
		EXPECT_EQ(client.Ask(enter).code, 19) << JoinNumbers(cards);
	}

	request::FloorEnter enter;
	enter.floor = 101;
	enter.cards = team;
	// The clock stands still, so no stamina grows back while this counts: 51 / 3 = 17, and the
	// next one is refused with 20.
	int entered = 0;
	while (client.Ask(enter).code == 1) ++entered;
	EXPECT_EQ(entered, 17) << "51 stamina, 3 each";
	EXPECT_EQ(client.Ask(enter).code, 20);

	// Just enough for one more entry at 3 stamina.
	server.clock.now += 3 * Player::secondsPerStamina;
	EXPECT_EQ(client.Ask(enter).code, 1);
	const auto restored = client.Ask(request::StaminaRestore());
	EXPECT_EQ(restored.data->stamina, 51);
	EXPECT_EQ(restored.data->diamonds, 29);
	EXPECT_EQ(client.Ask(request::StaminaRestore()).code, 5) << "full: nothing to pay for";

	const std::string label = client.Ask(enter).data->label;
	// A retry costs a diamond, as the refill did: 30, 29, 28. Once the battle is given up, its
	// label can't be retried.
	EXPECT_EQ(client.Ask(request::FloorRetry{"", label}).user->diamonds, 28);
	EXPECT_EQ(client.Ask(request::FloorFail{"", label}).code, 1);
	EXPECT_EQ(client.Ask(request::FloorRetry{"", label}).code, 12);
}

TEST(Server, KnowsWhomALoserHasMet) {
	TestServer server;
	RawClient client(server->Address(), "ann");
	const NewLogin login = client.Login();
	for (const int floor : {101, 102}) Play(client, login, floor);
	request::FloorEnter enter;
	enter.floor = 103;
	enter.cards = login.teams->decks[0];
	for (const int wave : {1, 2}) {
		const FloorEnter entered = client.Ask(enter);
		const int boss = entered.data->waves[1].units[0].monster;
		const auto lost = client.Ask(request::FloorFail{.label = entered.data->label, .index = wave});
		// The boss stands in the second wave. Who loses in wave 1 hasn't seen it and the count is
		// 0; in wave 2 it is 1.
		EXPECT_EQ(std::ranges::count(lost.user->monstersSeen, boss), wave - 1);
	}
}

TEST(Server, LetsNobodyOntoALockedFloor) {
	TestServer server;
	const auto world = server.settings.data / "world";
	// A copy, since the world in the settings is the one that other tests read too. It takes
	// effect with the restart.
	std::filesystem::copy(server.settings.world, world);
	std::ofstream(world / "floors.txt") << "101|11|1|3|0|1|0|0|0|-|0|0|0|0|0|floor_name_101|102\n"
										<< "102|11|2|3|0|0|0|0|0|-|0|0|0|0|0|floor_name_102|0\n";
	server.settings.world = world;
	server.Restart();
	RawClient client(server->Address(), "ann");
	const NewLogin login = client.Login();
	EXPECT_EQ(client.Ask(request::FloorEnter{.floor = 101, .cards = login.teams->decks[0]}).code, 18);
}

TEST(Server, MergesEvolvesAndSellsAtTheShownPrices) {
	TestServer server;
	RawClient client(server->Address(), "ann");
	NewLogin login = client.Login();
	const GameWorld& world = server->game.world;
	const int base = login.teams->decks[0][0];
	const auto find = [](const std::vector<CardRecord>& cards, int uid) {
		return *std::ranges::find(cards, uid, &CardRecord::uid);
	};
	EXPECT_EQ(client.Ask(request::CardSell{"", {login.teams->decks[0][1]}}).code, 7) << "it is in a team";

	request::LuckyDraw draw;
	draw.many = true;
	draw.count = 5;
	const LuckyDraw drawn = client.Ask(draw);
	ASSERT_THAT(drawn.data->cards, SizeIs(5)) << client.last.text;
	EXPECT_EQ(drawn.user->friendPoints, 0);
	// The first draw of five used up all friend points.
	EXPECT_EQ(client.Ask(draw).code, 7);

	const CardRecord before = find(Cards(login.cards), base), material = drawn.data->cards[0];
	const master::Monster& target = world.monsters.at(before.monster);
	const master::Monster& eaten = world.monsters.at(material.monster);
	const CardMerge merged = client.Ask(request::CardMerge{"", base, {material.uid}});
	ASSERT_EQ(merged.code, 1) << client.last.text;
	// The experience of a card at level 1 times the bonus for this target, cut down to a whole
	// number as the server does it.
	EXPECT_EQ(merged.data->gain, static_cast<int>(eaten.mergeExp.At(1) * eaten.MergeBonus(target)));
	// The price depends on the level before the merge, so it is taken from the card read earlier.
	EXPECT_EQ(merged.user->coins, login.user->coins - before.level * 100);
	const CardRecord after = find(Cards(merged.cards), base);
	EXPECT_EQ(after.exp, before.exp + merged.data->gain);
	EXPECT_EQ(after.level, target.LevelForExp(after.exp));
	EXPECT_EQ(client.Ask(request::CardMerge{"", base, {material.uid}}).code, 12) << "it is gone";
	EXPECT_EQ(client.Ask(request::CardMerge{"", base, {base}}).code, 5);

	const CardRecord sold = drawn.data->cards[1];
	const auto sale = client.Ask(request::CardSell{"", {sold.uid}});
	EXPECT_EQ(sale.user->coins, merged.user->coins + world.monsters.at(sold.monster).salePrice.At(1));

	EXPECT_EQ(client.Ask(request::CardEvolve{"", base, {drawn.data->cards[2].uid}}).code, 7)
		<< "wrong materials";
	// Five drawn cards, less the one merged and the one sold, leave three. The refused evolution
	// must not have taken its material.
	EXPECT_THAT(Cards(client.Ask(request::PlayerRefresh()).cards), SizeIs(5 + 3))
		<< "a refusal takes nothing";
}

TEST(Server, EvolvesWithTheRightMaterials) {
	TestServer server;
	// A first floor that leaves what the first monster needs.
	const auto world = server.settings.data / "world";
	std::filesystem::copy(server.settings.world, world);
	// Each of the two waves drops card 56 for certain, so one victory gives both materials without
	// any luck.
	std::ofstream(world / "waves.txt") << "101: 16 level 1 card 56 100%, 16 level 1 card 56 100%\n";
	server.settings.world = world;
	server.Restart();

	RawClient client(server->Address(), "ann");
	const NewLogin login = client.Login();
	const int base = login.teams->decks[0][0];
	const master::Monster& monster = server->game.world.monsters.at(1);
	FloorClear cleared = Play(client, login, 101);
	ASSERT_THAT(cleared.data->drops, SizeIs(2));
	EXPECT_THAT(cleared.data->newCards, IsEmpty()) << "drops show themselves";
	while (cleared.user->coins < monster.EvolvePrice()) cleared = Play(client, login, 101);
	std::vector<int> materials;
	// Only those of the last victory; cards from earlier rounds stay in the box.
	for (const DropRecord& drop : cleared.data->drops) materials.push_back(drop.card->uid);

	const CardEvolve evolved = client.Ask(request::CardEvolve{"", base, materials});
	ASSERT_EQ(evolved.code, 1) << client.last.text;
	EXPECT_EQ(evolved.data->evolved.card.monster, monster.evolvesInto);
	EXPECT_EQ(evolved.user->coins, cleared.user->coins - monster.EvolvePrice());
	// The two materials are gone, while the evolved monster takes the place of the base and isn't
	// an additional card.
	EXPECT_EQ(evolved.cards->size(), cleared.cards->size() - 2);
}

TEST(Server, LetsPlayersBecomeFriends) {
	TestServer server;
	RawClient ann(server->Address(), "ann"), ben(server->Address(), "ben");
	const int annUid = ann.Login().user->uid, benUid = ben.Login().user->uid;

	EXPECT_EQ(ann.Ask(request::FriendSearch{{benUid}}).data->player->uid, benUid);
	EXPECT_EQ(ann.Ask(request::FriendSearch{{77}}).code, 7);
	EXPECT_EQ(ann.Ask(request::FriendAdd{{annUid}}).code, 7);
	EXPECT_EQ(ann.Ask(request::FriendAdd{{benUid}}).code, 1);

	const auto asking = ben.Ask(request::FriendRequests()).data->players;
	EXPECT_TRUE(std::ranges::count(asking, annUid, &FriendRecord::uid));
	EXPECT_EQ(ben.Ask(request::FriendAccept{{annUid}}).code, 1);
	const auto friends = ann.Ask(request::FriendList()).data->players;
	EXPECT_TRUE(std::ranges::count(friends, benUid, &FriendRecord::uid));

	const CardRecord find = std::ranges::find(friends, benUid, &FriendRecord::uid)->leader;
	// The uid is his but the kind isn't, so the two are checked together.
	EXPECT_EQ(ben.Ask(request::SendCardMessage{find.uid, find.monster + 1}).code, 7) << "not his";
	EXPECT_EQ(ben.Ask(request::SendCardMessage{find.uid, find.monster}).code, 1);
	const auto told = ann.Ask(request::FriendList()).data->players;
	// The server sends the key of a name, not the name itself.
	EXPECT_EQ(std::ranges::find(told, benUid, &FriendRecord::uid)->text,
		"monster_name_" + std::to_string(find.monster));

	EXPECT_THAT(ann.Ask(request::SocialSend{{benUid}}).data->ids, ElementsAre(std::to_string(benUid)));
	EXPECT_EQ(ann.Ask(request::SocialSend{{benUid}}).code, 7) << "once a day";
	const auto inbox = ben.Ask(request::SocialInbox());
	ASSERT_FALSE(inbox.data->lines.empty());
	const std::vector<std::string> fields = [&] {
		std::vector<std::string> parts;
		std::stringstream line(inbox.data->lines.back());
		for (std::string part; std::getline(line, part, '|');) parts.push_back(part);
		return parts;
	}();
	ASSERT_THAT(fields, SizeIs(14));
	// Field 10 is the id by which the gift is claimed, and the answer names what was really
	// claimed.
	const auto claimed = ben.Ask(request::SocialClaim{fields[10]});
	EXPECT_THAT(claimed.data->ids, ElementsAre(fields[10]));
	// 5 above the full 51: a gift isn't cut off at the maximum.
	EXPECT_EQ(claimed.user->stamina, 56);
	// A second claim succeeds but lists no id, so the ids and not the code tell what was given.
	EXPECT_THAT(ben.Ask(request::SocialClaim{fields[10]}).data->ids, IsEmpty());

	// The player himself stands in the ranking beside his friends.
	EXPECT_THAT(ann.Ask(request::SocialRanking()).data->lines, SizeIs(friends.size() + 1));
	ann.Ask(request::FriendRemove{{benUid}});
	EXPECT_FALSE(
		std::ranges::count(ben.Ask(request::FriendList()).data->players, annUid, &FriendRecord::uid));
}

TEST(Server, CreatesThePlayerOfANewAccountOnce) {
	TestServer server(true);
	RawClient client(server->Address(), "ann");
	const NewLogin nobody = client.Login();
	EXPECT_EQ(nobody.user->uid, 1);
	EXPECT_EQ(nobody.data->loginValue, 1);

	request::SubmitAccountKind create{"", 2};
	// Lines sent to the client are split at '|', so a name must not contain one.
	for (const char* bad : {"", "a|b", "Ann <3", "a\nb"}) {
		create.name = bad;
		EXPECT_EQ(client.Ask(create).code, 7) << bad;
	}
	create.name = "Ann";
	const Verify created = client.Ask(create, "first");
	ASSERT_TRUE(created.data) << client.last.text;
	// "first" repeats the request and "second" is a new one; neither may create another player.
	for (const char* again : {"first", "second"}) // the answer was lost
		EXPECT_EQ(client.Ask(create, again).data->uid, created.data->uid);
	// As long as he hasn't logged in with the new player, name and kind can still be changed.
	// After the login the same request is refused.
	EXPECT_EQ(client.Ask(request::SubmitAccountKind{"Anna", 3}).data->uid, created.data->uid);
	const NewLogin login = client.Login();
	EXPECT_EQ(std::to_string(login.user->uid), created.data->uid);
	EXPECT_EQ(login.user->name, "Anna") << "his last word counts";
	EXPECT_EQ(Cards(login.cards)[0].monster, 7);
	EXPECT_EQ(client.Ask(create).code, 7) << "he has a player, and knows it";
}

TEST(Server, GoesWrongWhenAsked) {
	TestServer server;
	RawClient client(server->Address(), "ann");
	client.Login();
	const int coins = client.Ask(request::PlayerRefresh()).user->coins;
	const int sold = client.Ask(request::LuckyDraw()).data->cards[0].uid;
	const request::CardSell sell{"", {sold}};
	const auto fail = [&](Fault::Kind kind, int code = 0) {
		server->faults.Add({kind, "card/sell", 1, 0.05, code});
		// The same nonce every time, so that the server can recognise a sale that it has already
		// carried out.
		client.Ask(sell, "sale");
		return client.last;
	};
	// This fault answers in place of the request, so the card must still be there for the attempts
	// that follow.
	EXPECT_EQ(CodeOf(fail(Fault::Code, 2)), 2);
	EXPECT_EQ(client.Ask(request::PlayerRefresh()).user->coins, coins) << "that one was not carried out";

	EXPECT_FALSE(fail(Fault::Drop).arrived);
	EXPECT_FALSE(fail(Fault::Half).arrived);
	EXPECT_EQ(fail(Fault::Status, 500).status, 500);
	EXPECT_EQ(CodeOf(fail(Fault::Delay)), 1);
	const int paid = client.Ask(sell, "sale").user->coins;
	EXPECT_GT(paid, coins);
	// Four faulty attempts and the last one make five; the coins have risen by a single sale.
	EXPECT_EQ(client.Ask(request::PlayerRefresh()).user->coins, paid) << "five times sent, once sold";
}

// The program itself, ended without warning between a request and the next.
TEST(Server, SurvivesBeingKilled) {
	const FakePlatform files;
	std::optional<LocalServer> server;
	const auto start = [&] {
		// Replaces the server that was killed with one on the same folder, so whatever it knows
		// has to come from the disk. The address is asked for again each time.
		server.emplace(files.folders.documents / "server", SERVER_PROGRAM);
		return server->Address();
	};

	RawClient client(start(), "ann");
	const NewLogin login = client.Login();
	ASSERT_TRUE(login.teams) << client.last.text;
	request::FloorEnter enter;
	enter.floor = 101;
	enter.cards = login.teams->decks[0];
	const FloorEnter entered = client.Ask(enter);
	// Killed between entering and clearing: the label and the token were given out by a process
	// that no longer exists.
	server->Kill();

	client.address = start();
	request::FloorClear clear;
	clear.floor = 101;
	clear.index = 2;
	clear.label = entered.data->label;
	const FloorClear cleared = client.Ask(clear, "once");
	EXPECT_EQ(cleared.code, 1) << "the session and the run are still known: " << client.last.text;
	server->Kill();

	std::filesystem::remove(files.folders.documents / "server/players.db");
	client.address = start();
	// The nonce is the same again, so equal coins mean that the payment was restored and not made
	// a second time.
	EXPECT_EQ(client.Ask(clear, "once").user->coins, cleared.user->coins) << "the copy goes on";
	server->Kill();

	// Now the write-ahead log goes and the database stays, the opposite of the case before.
	std::filesystem::remove(files.folders.documents / "server/players.db-wal");
	client.address = start();
	EXPECT_EQ(client.Ask(clear, "once").user->coins, cleared.user->coins);
}

// Nobody is told that something was done when it can't be written.
TEST(Server, TellsEverybodyWhenTheDiskIsFull) {
	TestServer server;
	std::vector<RawClient> clients;
	for (int i = 0; i < 8; ++i) clients.emplace_back(server->Address(), std::to_string(i)).Login();
	const auto draw = [&] {
		std::vector<int> codes(clients.size());
		std::vector<std::thread> threads;
		for (std::size_t i = 0; i < clients.size(); ++i)
			threads.emplace_back([&, i] { codes[i] = clients[i].Ask(request::LuckyDraw(), "draw").code; });
		for (std::thread& thread : threads) thread.join();
		return codes;
	};
	// Writing beyond the limit raises this signal, which would end the process. Ignored, it lets
	// the write fail with an error instead, as on a full disk.
	std::signal(SIGXFSZ, SIG_IGN);
	rlimit before;
	getrlimit(RLIMIT_FSIZE, &before);
	// Only the soft limit is lowered, as an ordinary process could not raise the hard one again.
	// It holds for the whole process, and so for the server that runs in it.
	const rlimit full{4096, before.rlim_max};
	setrlimit(RLIMIT_FSIZE, &full);
	const std::vector<int> refused = draw();
	// Put back before anything is checked, so that the test's own output can be written.
	setrlimit(RLIMIT_FSIZE, &before);
	EXPECT_THAT(refused, Each(ResultCode::ServerFailed));
	// The nonce is that of the refused draw: a failure must not be kept as its answer.
	EXPECT_THAT(draw(), Each(ResultCode::Success));
	server.Restart();
	for (RawClient& client : clients)
		EXPECT_THAT(Cards(client.Ask(request::PlayerRefresh()).cards), SizeIs(6)) << "one card more, once";
}

TEST(Server, GivesOnceHoweverTheClockWavers) {
	constexpr int day = 24 * 3600, midnight = 16000 * day;
	TestServer server;
	RawClient client(server->Address(), "ann");
	// Sets the clock and returns how many rewards and how many inbox lines there are at that time.
	const auto at = [&](int time) {
		server.clock.now = time;
		return std::pair(client.Ask(request::RewardList()).data->rewards.size(),
			client.Ask(request::SocialInbox()).data->lines.size());
	};
	server.clock.now = midnight - 60;
	client.Login();
	const auto first = at(midnight - 60), next = at(midnight + 60);
	EXPECT_EQ(next.first, first.first + 1) << "a present for each day";
	// Going back and forth over midnight neither gives the day's present again nor takes it away.
	for (int i = 0; i < 3; ++i) {
		EXPECT_EQ(at(midnight - 60), next);
		EXPECT_EQ(at(midnight + 60), next);
	}
	const int month = midnight + 30 * day;
	EXPECT_EQ(at(month).first, 1u) << "all others are over by then";
	const auto back = at(midnight + 120);
	// The present of the later day is added to those that had seemed over, which count again now
	// that the clock is back.
	EXPECT_EQ(back.first, next.first + 1) << "nothing is lost";
	EXPECT_GE(back.second, next.second);
	EXPECT_EQ(at(month + 60).first, 1u) << "it has brought its present";
	EXPECT_EQ(at(midnight + day).first, back.first + 1);

	const auto fetch = [&](int time) {
		server.clock.now = time;
		const auto event = client.Ask(request::NewLogin()).data->event;
		// 0 means that the next event hasn't begun; otherwise it is the code of the claim.
		return event->start > time ? 0 : client.Ask(request::RewardClaim{event->id}).code;
	};
	EXPECT_EQ(fetch(midnight + 2 * day), 1);
	// Eight hours later there is another event to claim. With the clock back near midnight the
	// first one isn't offered again.
	EXPECT_EQ(fetch(midnight + 2 * day + 8 * 3600), 1);
	EXPECT_EQ(fetch(midnight + 2 * day + 60), 0) << "he has that one";
}

TEST(Server, KnowsAPlayerByAnAddressBoundBefore) {
	TestServer server(true);
	RawClient client(server->Address(), "ann"), elsewhere(server->Address(), "");
	client.Login();
	// Bound while the account has no player yet, so the address has to lead to the one that is
	// created afterwards.
	ASSERT_EQ(client.Ask(request::BindAccount{"", "ann@home", "secret"}).code, 1) << client.last.text;
	const Verify created = client.Ask(request::SubmitAccountKind{"Ann", 2});
	ASSERT_TRUE(created.data);
	const Verify found = elsewhere.Ask(request::VerifyAccount{{"Mail", "ann@home", "secret"}});
	ASSERT_TRUE(found.data) << elsewhere.last.text;
	EXPECT_EQ(found.data->uid, created.data->uid);
}

// Whoever made an account for a new player, and then keeps the one he has.
TEST(Server, BindsAnAddressThatNobodyPlayedWith) {
	TestServer server(true);
	RawClient client(server->Address(), "ann"), elsewhere(server->Address(), "");
	client.Login();
	const Verify created = client.Ask(request::SubmitAccountKind{"Ann", 2});
	// The client signs with what it holds, so it has to take over the new player's uid and token
	// before it can act for him.
	client.uid = created.data->uid;
	client.token = created.data->token;
	ASSERT_TRUE(elsewhere.Ask(request::RegisterAccount{{"Mail", "ann@home", "secret"}}).data);
	// The address is already registered, so only its own secret may join it to this player.
	EXPECT_NE(client.Ask(request::BindAccount{"", "ann@home", "guessed"}).code, 1);
	EXPECT_EQ(client.Ask(request::BindAccount{"", "ann@home", "secret"}).code, 1) << client.last.text;
	const Verify found = elsewhere.Ask(request::VerifyAccount{{"Mail", "ann@home", "secret"}});
	EXPECT_EQ(found.data->uid, created.data->uid);
}

// So that their names and pictures can be asked for there.
TEST(Server, TellsThePublishersNamesOfFriendsOnly) {
	TestServer server;
	std::map<std::string, RawClient> clients;
	for (const char* name : {"ann", "ben", "eve"}) {
		// A std::map doesn't move its elements, so the references taken below stay valid.
		RawClient& client = clients.emplace(name, RawClient(server->Address(), name)).first->second;
		const Verify verified = client.Ask(request::VerifyAccount{{"ZQ", name, "s"}});
		client.uid = verified.data->uid;
		client.token = verified.data->token;
	}
	RawClient &ann = clients.at("ann"), &ben = clients.at("ben"), &eve = clients.at("eve");
	const int benUid = std::stoi(ben.uid), annUid = std::stoi(ann.uid);
	ann.Ask(request::FriendAdd{{benUid}});
	ben.Ask(request::FriendAccept{{annUid}});
	const auto friends = ann.Ask(request::FriendList()).data->players;
	EXPECT_EQ(std::ranges::find(friends, benUid, &FriendRecord::uid)->openId, "ben");
	// She may find the player, but as a stranger she gets no openId.
	EXPECT_EQ(eve.Ask(request::FriendSearch{{benUid}}).data->player->openId, "");
}

TEST(Server, TakesLongForms) {
	TestServer server;
	RawClient client(server->Address(), "ann");
	client.Login();
	request::ClientError report;
	// In a form each '%' is written as three characters, so about 900,000 are sent.
	report.e1 = std::string(300'000, '%');
	EXPECT_EQ(client.Ask(report).code, 1) << client.last.text;
}

TEST(Server, IsStartedAgainAtTheSameAddress) {
	const FakePlatform files;
	const auto folder = files.folders.documents / "server";
	// A file where the folder should be: the start fails, which shows in an empty address and a
	// text in Trouble, not in an exception.
	WriteFile(folder, AsBytes("no folder"));
	LocalServer server(folder, SERVER_PROGRAM);
	EXPECT_EQ(server.Address(), "");
	EXPECT_NE(server.Trouble(), "");

	std::filesystem::remove(folder);
	// With the obstacle gone, KeepAlive starts the server that never ran. After the kill below it
	// has to come back at the old address, which clients still hold.
	server.KeepAlive();
	EXPECT_EQ(server.Trouble(), "");
	const std::string address = server.Address();
	server.Kill();
	server.KeepAlive();
	EXPECT_EQ(server.Address(), address);
	EXPECT_TRUE(RawClient(address, "ann").Login().user);
}
