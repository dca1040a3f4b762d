#include "game/friends/inbox_manager.h"
#include "game/friends/local_data_store.h"
#include "game/friends/player_search_screen.h"
#include "game/friends/ranking_manager.h"
#include "game/net/game_server.h"
#include "game/ui/framework/screen_manager.h"
#include "platform/database.h"
#include "tests/net/test_server.h"
#include "tests/road/somebody.h"
#include "tests/temporary_folder.h"

#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {

constexpr int marlow = 900001, linnet = 900009, hour = 3600, day = 24 * hour;

const GameJSON::UserRecord& Me() { return GameServer::Player().profile->user; }

bool Knows(const std::vector<GameJSON::FriendRecord>& players, int uid) {
	return std::ranges::count(players, uid, &GameJSON::FriendRecord::uid) == 1;
}

} // namespace

// The server

TEST(Neighbours, AnswerReturnGiftsAndMoveOn) {
	TestServer server;
	RawClient ann(server->Address(), "ann");
	ann.Login();
	const auto friends = [&] { return ann.Ask(request::FriendList{false}); };
	EXPECT_EQ(ann.Ask(request::FriendAdd{{linnet}}).code, 1);
	EXPECT_FALSE(Knows(friends().data->players, linnet)) << "it takes a moment";
	server.clock.now += 60;
	EXPECT_TRUE(Knows(friends().data->players, linnet));
	EXPECT_EQ(friends().user->unreadFriends, 1);
	EXPECT_EQ(ann.Ask(request::FriendList{}).user->unreadFriends, 0) << "seen";
	const auto theirs = ann.Ask(request::FriendsOf{{linnet}}).data->players;
	EXPECT_TRUE(Knows(theirs, std::stoi(ann.uid)));
	EXPECT_GT(theirs.size(), 3u);

	// Once a day, also without a new login.
	const auto gifts = [&] { return ann.Ask(request::SocialInbox()).data->lines.size(); };
	const std::size_t before = gifts();
	EXPECT_EQ(ann.Ask(request::SocialSend{{linnet}}).code, 1);
	server.clock.now += 2 * hour;
	EXPECT_TRUE(friends().user->news2);
	EXPECT_GT(gifts(), before);
	EXPECT_FALSE(friends().user->news2);
	EXPECT_EQ(ann.Ask(request::SocialSend{{linnet}}).code, 7);
	server.clock.now += day;
	EXPECT_EQ(ann.Ask(request::SocialSend{{linnet}}).code, 1);

	const auto score = [&] {
		const auto ranking = ann.Ask(request::SocialRanking());
		for (const std::string& line : ranking.data->lines) {
			KZRankingRecord record;
			if (ReadLine(line, record) && record.userId == linnet) return record.score;
		}
		return 0;
	};
	const int then = score();
	server.clock.now += 20 * day;
	EXPECT_GT(score(), then);
}

TEST(Rewards, AreGivenOnce) {
	TestServer server;
	server.clock.now = 15972 * day + 9 * hour; // an event runs
	RawClient ann(server->Address(), "ann");
	const auto login = ann.Login();
	ASSERT_TRUE(login.data->event);
	const GameJSON::TimedEvent event = *login.data->event;
	EXPECT_TRUE(login.user->news1);
	const auto rewards = ann.Ask(request::RewardList()).data->rewards;
	ASSERT_FALSE(rewards.empty());

	for (const int id : {rewards[0].id, event.id}) {
		EXPECT_EQ(ann.Ask(request::RewardClaim{id, {}}).code, 1) << id;
		EXPECT_EQ(ann.Ask(request::RewardClaim{id, {}}).code, 12) << id << " again";
	}
	const auto next = ann.Ask(request::NewLogin());
	EXPECT_GT(next.data->event->start, event.end) << "the next one";
	EXPECT_EQ(ann.Ask(request::RewardClaim{next.data->event->id, {}}).code, 12) << "too early";
}

// The screens, by touch

class Friends : public testing::TestWithParam<int> { // cards; 0: a new player
protected:
	void SetUp() override {
		server.settings.richCards = GetParam();
		server.Restart();
		player.emplace(data.path, server->Address(), Display::Offscreen);
		ASSERT_TRUE(player->Plays([&] { return player->Screen() == ScreenId::AreaMap; })) << player->Dialog();
	}
	void Touch(std::string_view what) {
		player->Until([&] {
			const bool isAsking = player->engine.platform.http.IsBusy();
			return !isAsking && player->Dialog().find("One moment") == std::string::npos;
		});
		player->Run(0.6f);
		EXPECT_TRUE(player->Tap(what)) << what << " on " << player->Screen() << player->Dialog();
		player->Run(0.4f);
	}
	void Leads(std::string_view what, int screen) {
		Touch(what);
		ASSERT_TRUE(player->Reaches(screen)) << what << " leads to " << player->Screen() << player->Dialog();
		Shoot(std::to_string(screen));
	}
	void Back(int screen) {
		player->Run(0.6f);
		player->Back();
		ASSERT_TRUE(player->Reaches(screen)) << player->Screen() << player->Dialog();
	}
	void IsTold(std::string_view text) {
		ASSERT_TRUE(player->Until([&] { return player->Dialog().find(text) != std::string::npos; }))
			<< text << " is not in " << player->Dialog();
		player->Run(0.4f);
		Shoot(fmt::format("told_{}", ++told));
	}
	void Shoot(const std::string& name) {
		player->Run(1);
		player->Shoot(fmt::format("friends_{}_{}", GetParam() ? "rich" : "new", name));
	}
	// The server's word for how much strength he has left.
	void SetStamina(int stamina) {
		Database players(server.settings.data / "players.db", "");
		Json state = *ParseJson(players.Run("SELECT state FROM players").value->at(0).Text(0));
		state["stamina"] = stamina;
		state["stamina_time"] = int(server.clock.now);
		players.Run("UPDATE players SET state = ?", {state.dump()});
	}

	TestServer server;
	TemporaryFolder data;
	std::optional<Somebody> player;
	int told = 0;
};
INSTANTIATE_TEST_SUITE_P(Player, Friends, testing::Values(0, 60),
	[](const auto& info) { return info.param ? "Rich" : "New"; });

TEST_P(Friends, AreVisitedByTouch) {
	Leads("menu 5", ScreenId::OtherMenu);

	// Rewards: one is fetched.
	Leads("Rewards", ScreenId::Rewards);
	const std::size_t rewards = GameServer::Player().rewards.size();
	ASSERT_GT(rewards, 0u);
	EXPECT_FALSE(Me().news1) << "seen";
	Touch("Take");
	ASSERT_TRUE(player->Until([&] { return GameServer::Player().rewards.size() < rewards; }));
	Shoot("reward");
	player->Tap(Vec2(320, 700)); // thanks
	Back(ScreenId::OtherMenu);

	// Ranking: a gift for the first friend, in another order.
	Leads("Ranking", ScreenId::Ranking);
	const int cheers = RankingManager::Instance().cheerCount;
	Touch("Gift");
	IsTold("5 stamina?");
	Touch("Don't ask again");
	Touch("Send");
	ASSERT_TRUE(player->Until([&] { return RankingManager::Instance().cheerCount == cheers - 1; }));
	Shoot("sent");
	Touch("Gift");
	ASSERT_TRUE(player->Until([&] { return RankingManager::Instance().cheerCount == cheers - 2; }))
		<< "without a question";
	Touch(fmt::format("By progress  ·  {} gifts left today", cheers - 2));
	Touch("By level");
	Shoot("by_level");
	Back(ScreenId::OtherMenu);

	// Inbox: his friends have sent some back.
	server.clock.now += 3 * hour;
	Leads("Inbox", ScreenId::Inbox);
	const auto received = [] {
		return std::ranges::count(InboxManager::Instance().records, true, &KZInboxRecord::isReceived);
	};
	Touch("Take");
	IsTold("stamina is full");
	Touch("OK");
	Back(ScreenId::OtherMenu);
	SetStamina(3);
	Leads("Inbox", ScreenId::Inbox);
	Touch("Take");
	ASSERT_TRUE(player->Until([&] { return Me().stamina == 8; })) << Me().stamina;
	Touch("Take all");
	ASSERT_TRUE(player->Until([&] { return Me().stamina >= 13; }));
	EXPECT_GE(received(), 2);
	Shoot("taken");
	Leads("Send some", ScreenId::Ranking);
	Back(ScreenId::OtherMenu);

	// Friends.
	Leads("Friends", ScreenId::FriendMenu);
	Leads("My friends", ScreenId::FriendList);
	Touch("Tansy");
	Shoot("friend");
	Leads("Their friends", ScreenId::FriendsOf);
	Back(ScreenId::FriendList);
	Touch("Marlow");
	Touch("End the friendship");
	Touch("Yes");
	ASSERT_TRUE(player->Until([&] { return player->Reaches(ScreenId::FriendList); }));
	EXPECT_EQ(std::ranges::count(GameServer::Player().friends, marlow, &RemotePlayerRecord::userId), 0);

	// He is found and asked again, and says yes.
	Leads("Find a friend", ScreenId::PlayerSearch);
	for (const char* digit : {"9", "0", "0", "0", "0", "8", "Delete"}) Touch(digit);
	player->engine.input.Type("x1");
	Shoot("typed");
	Touch("Search");
	IsTold("Found!");
	Touch("Send request");
	IsTold("Marlow has been asked");
	Touch("OK");
	Back(ScreenId::FriendMenu);
	server.clock.now += 60;
	Leads("Friend requests", ScreenId::FriendRequests);
	EXPECT_EQ(Me().unreadFriends, 1);
	Shoot("news");
	Touch("Answer all at once");
	Shoot("answer_all");
	Touch("Accept all");
	Touch("Yes");
	ASSERT_TRUE(player->Reaches(ScreenId::FriendMenu)) << player->Screen() << player->Dialog();
	EXPECT_TRUE(GameServer::Player().friendRequests.empty());
	Touch("Friend requests");
	IsTold("Nobody is waiting");
	Touch("OK");
	ASSERT_TRUE(player->Reaches(ScreenId::FriendMenu));
	Leads("My friends", ScreenId::FriendList);
	EXPECT_EQ(Me().unreadFriends, 0);
	Leads("menu 1", ScreenId::AreaMap);
}

TEST_P(Friends, TellWhatWentWrongAndLetHimGoOn) {
	Leads("menu 5", ScreenId::OtherMenu);
	const auto opensAgain = [&](const char* what) {
		for (int i = 0; i < 5 && player->Screen() != ScreenId::OtherMenu; ++i) {
			player->Back();
			player->Run(2);
		}
		ASSERT_TRUE(player->Reaches(ScreenId::OtherMenu)) << what;
	};
	const struct {
		const char* row;
		const char* path;
		int screen;
	} ways[] = {{"Rewards", "reward/list", ScreenId::Rewards}, {"Inbox", "social/inbox", ScreenId::Inbox},
		{"Ranking", "social/ranking", ScreenId::Ranking}};
	for (const auto& [row, path, screen] : ways) {
		server->faults.Add({.kind = Fault::Code, .path = path, .code = ResultCode::Refused});
		Touch(row);
		IsTold("try again");
		Touch("OK");
		opensAgain(row);

		server->faults.Add({.kind = Fault::Delay, .path = path, .times = 2, .seconds = 1.5});
		Touch(row);
		ASSERT_TRUE(player->Until([&] { return !player->Dialog().empty(); })) << row << " waits";
		ASSERT_TRUE(player->Plays([&, at = screen] { return player->Screen() == at; })) << row;
		server->faults.Clear();
		opensAgain(row);
	}

	server.Stop();
	for (const char* row : {"Rewards", "Inbox"}) {
		Touch(row);
		IsTold("did not answer");
		Touch("Back");
		opensAgain(row);
	}
	server.Restart();
	Leads("Friends", ScreenId::FriendMenu);
	Leads("Find a friend", ScreenId::PlayerSearch);
	Touch("7");
	Touch("Search");
	IsTold("No player has the number 7");
	Touch("OK");
	Leads("menu 1", ScreenId::AreaMap);
}

// What the managers keep

TEST(FriendNumbers, AreCleanedWhileTheyAreTyped) {
	for (const auto& [typed, clean] : std::initializer_list<std::pair<const char*, const char*>>{
			 {"12ab34", "1234"}, {"123456789012345", "123456789012"}, {"007", "7"}, {"x", ""}}) {
		EXPECT_EQ(PlayerSearchScreen::Clean(typed), clean);
	}
}
