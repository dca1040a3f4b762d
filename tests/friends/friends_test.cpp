/*
 * Tests friends, gifts, rewards and rankings at three levels. Raw requests check the server's
 * rules, often by moving its clock; walks through the running screens touch buttons by their
 * labels and wait for what the server's answer changes; and tests of the managers check what they
 * keep between logins and restarts. Many of the tests change the server's stored player behind the
 * game's back, so the game learns of it only from a later answer. Faults set on the server stand
 * for refused, lost and slow answers.
 */
#include "game/bridge/report_poster.h"
#include "game/core/common.h"
#include "game/core/event_hub.h"
#include "game/core/game_text.h"
#include "game/core/local_settings.h"
#include "game/core/notification_manager.h"
#include "game/core/prefs_store.h"
#include "game/core/server_clock.h"
#include "game/friends/friend_flow.h"
#include "game/friends/friend_news.h"
#include "game/friends/inbox_manager.h"
#include "game/friends/local_data_store.h"
#include "game/friends/player_search_screen.h"
#include "game/friends/rank_swap_view.h"
#include "game/friends/ranking_screen.h"
#include "game/friends/timed_event_manager.h"
#include "game/net/account.h"
#include "game/net/friends.h"
#include "game/net/game_server.h"
#include "game/ui/dialogs/notice_window.h"
#include "game/ui/effects/pop_effect.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/ui_camera.h"
#include "server/world.h"
#include "tests/net/test_client.h"
#include "tests/road/screen_walk.h"
#include "tests/road/tour.h"

#include <gmock/gmock.h>

using testing::HasSubstr, testing::Not;

namespace {

// Two neighbours whom the server plays, by number. Times are in seconds.
constexpr int marlow = 900001, linnet = 900009, hour = 3600, day = 24 * hour;

const GameJSON::UserRecord& Me() { return GameServer::Player().profile->user; }

// Exactly once: a friend who is listed twice is a failure too.
bool Knows(const std::vector<GameJSON::FriendRecord>& players, int uid) {
	return std::ranges::count(players, uid, &GameJSON::FriendRecord::uid) == 1;
}

// What the server knows of its only player.
void ChangePlayer(TestServer& server, const std::function<void(Json&)>& change) {
	// Reads the whole state, changes it and writes it back. The running game isn't told, so a test
	// either has it ask again or changes its copy too.
	Json state = server.ReadPlayer();
	change(state);
	server.WritePlayer(state);
}

} // namespace

// The server

TEST(Neighbours, AnswerReturnGiftsAndMoveOn) {
	TestServer server;
	RawClient ann(server->Address(), "ann");
	ann.Login();
	// The false leaves the friends unseen, so a test can look without changing what it looks at.
	// The list without it, below, marks them as seen.
	const auto friends = [&] { return ann.Ask(request::FriendList{false}); };
	EXPECT_EQ(ann.Ask(request::FriendAdd{{linnet}}).code, 1);
	EXPECT_FALSE(Knows(friends().data->players, linnet)) << "it takes a moment";
	// A neighbour answers after a while, and the server's clock stands still unless a test moves
	// it.
	server.clock.now += 60;
	EXPECT_TRUE(Knows(friends().data->players, linnet));
	EXPECT_EQ(friends().user->unreadFriends, 1);
	const auto list = ann.Ask(request::FriendList{});
	EXPECT_EQ(list.user->unreadFriends, 0) << "seen";
	EXPECT_EQ(list.data->players.front().uid, linnet);
	EXPECT_TRUE(list.data->players.front().isNew);
	// The list before this one has shown him, so he is new only once.
	EXPECT_FALSE(friends().data->players.front().isNew);
	const auto theirs = ann.Ask(request::FriendsOf{{linnet}}).data->players;
	EXPECT_TRUE(Knows(theirs, std::stoi(ann.uid)));
	EXPECT_GT(theirs.size(), 3u);

	// Once a day, also without a new login.
	const auto inbox = [&] { return *ann.Ask(request::SocialInbox()).data; };
	const std::size_t before = inbox().lines.size();
	const int toSend = inbox().c;
	EXPECT_EQ(ann.Ask(request::SocialSend{{linnet}}).code, 1);
	server.clock.now += 2 * hour;
	EXPECT_TRUE(friends().user->news2);
	// Kept in a variable because reading the inbox marks its lines as seen: a second reading finds
	// nothing new.
	const auto news = inbox();
	EXPECT_GT(news.lines.size(), before);
	EXPECT_EQ(news.a, int(news.lines.size() - before)) << "not yet seen";
	EXPECT_EQ(news.c, toSend - 1);
	EXPECT_EQ(inbox().a, 0);
	EXPECT_FALSE(friends().user->news2);
	// The same friend on the same day is refused. The clock goes on by a day next, and he may have
	// another.
	EXPECT_EQ(ann.Ask(request::SocialSend{{linnet}}).code, 7);
	server.clock.now += day;
	EXPECT_EQ(ann.Ask(request::SocialSend{{linnet}}).code, 1);

	const auto score = [&] {
		const auto ranking = ann.Ask(request::SocialRanking());
		for (const std::string& line : ranking.data->lines) {
			// Lines that can't be read are passed over. If the neighbour isn't listed at all, the
			// score is 0.
			KZRankingRecord record;
			if (ReadLine(line, record) && record.userId == linnet) return record.score;
		}
		return 0;
	};
	const int then = score();
	// Neighbours play on with the clock, without a request from anyone.
	server.clock.now += 20 * day;
	EXPECT_GT(score(), then);

	// What a clock that is ahead has begun is over once it is right again.
	server.clock.now += day;
	ann.Ask(request::FriendRemove{{linnet}});
	EXPECT_EQ(ann.Ask(request::FriendAdd{{linnet}}).code, 1);
	// The request now lies a day in the future. It counts as answered, or the player would have to
	// wait until the clock caught up with it.
	server.clock.now -= day;
	EXPECT_TRUE(Knows(friends().data->players, linnet));
	// The same goes for the gift: its day hasn't come yet, so it doesn't bar one today.
	EXPECT_EQ(ann.Ask(request::SocialSend{{linnet}}).code, 1);
	server.clock.now += day;
	EXPECT_EQ(ann.Ask(request::SocialSend{{linnet}}).code, 1) << "this day is new, too";
}

TEST(Rewards, AreGivenOnce) {
	TestServer server;
	// Which event runs follows from the clock, so the day is fixed here.
	server.clock.now = 15972 * day + 17 * hour; // the event gives a card
	RawClient ann(server->Address(), "ann");
	const auto login = ann.Login();
	ASSERT_TRUE(login.data->event);
	const GameJSON::TimedEvent event = *login.data->event;
	EXPECT_TRUE(login.user->news1);
	// Read before the box is filled, as the loop below needs the number of the first reward.
	const auto rewards = ann.Ask(request::RewardList()).data->rewards;
	ASSERT_FALSE(rewards.empty());
	ChangePlayer(
		server, [](Json& player) { player["box"] = player["cards"].size(); }); // a full box takes one more

	for (const int id : {rewards[0].id, event.id}) {
		EXPECT_EQ(ann.Ask(request::RewardClaim{id, {}}).code, 1) << id;
		// The second claim has a code of its own, so a client can tell "already had" from a
		// failure.
		EXPECT_EQ(ann.Ask(request::RewardClaim{id, {}}).code, 12) << id << " again";
	}
	const auto next = ann.Ask(request::NewLogin());
	// The event that was claimed isn't offered again: the next login brings one that begins only
	// after it has ended, and that can't be claimed yet.
	EXPECT_GT(next.data->event->start, event.end) << "the next one";
	EXPECT_EQ(ann.Ask(request::RewardClaim{next.data->event->id, {}}).code, 12) << "too early";
}

TEST(Rewards, BringDiamondsForPlacesThatNobodyCanUse) {
	TestServer server;
	server.clock.now = 15974 * day + hour; // the event gives places in the box
	RawClient ann(server->Address(), "ann");
	// Changes the box and logs in anew, as the answer to a login says what the event gives. The
	// first login makes sure that there is a player to change.
	const auto eventWith = [&](int box) {
		ann.Login();
		ChangePlayer(server, [box](Json& player) { player["box"] = box; });
		return *ann.Ask(request::NewLogin()).data->event;
	};
	// Five places below the largest box the event can still give places. At the largest it gives
	// diamonds for the same moment.
	EXPECT_EQ(eventWith(master::largestCardBox - 5).kind, GameJSON::Rewards::BoxPlaces);
	const GameJSON::TimedEvent event = eventWith(master::largestCardBox);
	EXPECT_EQ(event.kind, GameJSON::Rewards::Diamonds);
	const int before = ann.Ask(request::NewLogin()).user->diamonds;
	const auto claimed = ann.Ask(request::RewardClaim{event.id, {}});
	EXPECT_EQ(claimed.user->diamonds, before + event.param);
	// The box stays at its limit, so the diamonds came instead of the places and not on top of
	// them.
	EXPECT_EQ(claimed.user->box, master::largestCardBox);
}

TEST(Ranking, KnowsWhereAPlayerStandsAmongAll) {
	TestServer server;
	RawClient ann(server->Address(), "ann");
	ann.Login();
	// Fetched before another player joins, so both of his effects can be measured against it.
	const auto alone = *ann.Ask(request::Ranking()).data;
	EXPECT_EQ(alone.place, alone.players) << "who has cleared nothing comes last";
	EXPECT_THAT(alone.entries, testing::SizeIs(21)) << "the best and she herself";
	const GameWorld world(server.settings.world);
	for (const KZRankingRecord& one : ReadRanking(alone.entries)) {
		// Whether a floor belongs to a normal stage of a numbered area, up to the one the record
		// has reached. Areas count in hundreds: stage 7 of area 3 is 307.
		const auto lies = [&](const auto& floor) {
			const master::Stage& stage = world.stages.at(floor.second.stage);
			return stage.kind == int(master::StageKind::Normal) && stage.area > 0 &&
				   stage.area * 100 + stage.order <= one.order;
		};
		// Nobody's score may be higher than the number of floors up to his stage.
		EXPECT_LE(one.score, std::ranges::count_if(world.floors, lies))
			<< one.name << " at " << one.stageName;
	}

	// Players who begin after the restart own 60 cards. Ann keeps what she has, so Ben comes in
	// ahead of her.
	server.settings.richCards = 60;
	server.Restart();
	RawClient ben(server->Address(), "ben");
	ben.Login();
	const auto best = *ben.Ask(request::Ranking()).data;
	EXPECT_EQ(best.players, alone.players + 1);
	EXPECT_LT(best.place, alone.place);
	// One more player ahead of her moves her down by exactly one.
	EXPECT_EQ(ann.Ask(request::Ranking()).data->place, alone.place + 1);
}

// The screens, by touch

using FriendRequests = ScreenWalk;

class Friends : public Tour {
protected:
	Friends() : Tour("friends") {}
	void SetUp() override {
		// The same moment as in the test of rewards above, so the map offers the event that gives
		// a card.
		StartServer(15972 * day + 17 * hour); // the map has a card to give
		ASSERT_TRUE(player->Plays([&] { return player->Screen() == ScreenId::AreaMap; })) << player->Dialog();
	}
	// A monster is shown as a drawn one, everything else in a light that a touch puts out.
	void TakesTheReward() {
		// The show needs time to begin: only after it does the screen tell which kind of reward
		// came.
		player->Run(2);
		if (player->Screen() != ScreenId::DrawMachine) {
			// Somewhere in the free part of the screen, to put the light out.
			player->Tap(Vec2(320, 700));
			return Back(ScreenId::OtherMenu);
		}
		ASSERT_TRUE(player->Reaches(ScreenId::DrawMachine));
		player->Run(1);
		player->Back(); // to the end of the show
		Leads("menu 5", ScreenId::OtherMenu);
	}
	// The server's word for how much strength he has left.
	void SetStamina(int stamina) {
		ChangePlayer(server, [&](Json& player) {
			// Set together with its time, so that nothing is added for time gone by and the game
			// reads the number as written.
			player["stamina"] = stamina;
			player["stamina_time"] = int(server.clock.now);
		});
	}
};
// Runs each test for a new player and for one with 60 cards, so the steps must suit both. Where
// they differ, the tests ask for the parameter or for what is there.
INSTANTIATE_TEST_SUITE_P(
	Player, Friends, testing::Values(0, 60), [](const auto& info) { return info.param ? "Rich" : "New"; });

TEST_P(Friends, AreVisitedByTouch) {
	Leads("menu 5", ScreenId::OtherMenu);

	// Rewards: one is fetched.
	Leads("Rewards", ScreenId::Rewards);
	// Counted beforehand, as the touch alone proves nothing: the list gets shorter when the answer
	// has come.
	const std::size_t rewards = GameServer::Player().rewards.size();
	ASSERT_GT(rewards, 0u);
	EXPECT_TRUE(Me().news1) << "they are still there";
	Touch("Take");
	ASSERT_TRUE(player->Until([&] { return GameServer::Player().rewards.size() < rewards; }));
	Shoot("reward");
	TakesTheReward();

	// The others all at once: one message tells of them.
	if (rewards > 1) {
		Leads("Rewards", ScreenId::Rewards);
		Touch("Take all");
		// The box may be full, and then rewards that need room stay behind. The wait is therefore
		// over when nothing but those is left, which is also true of an empty list.
		const auto needsRoom = [](const GameJSON::RewardRecord& reward) {
			return reward.kind != GameJSON::Rewards::FriendPoints && reward.kind != GameJSON::Rewards::Coins;
		};
		ASSERT_TRUE(
			player->Until([&] { return std::ranges::all_of(GameServer::Player().rewards, needsRoom); }));
		Shoot("rewards");
		TakesTheReward();
	}
	// The sign for waiting rewards must go out when the last is taken, and stay on while some are
	// left.
	EXPECT_EQ(Me().news1, !GameServer::Player().rewards.empty());

	// Ranking: a gift for the first friend, in another order.
	Leads("Ranking", ScreenId::Ranking);
	// How many gifts he may still send today. The checks below count down from it.
	const int cheers = RankingManager::Instance().cheerCount;
	Touch("Gift");
	IsTold("5 stamina?");
	// Ticked before sending. The second gift therefore goes out with the touch itself.
	Touch("Don't ask again");
	Touch("Send");
	ASSERT_TRUE(player->Until([&] { return RankingManager::Instance().cheerCount == cheers - 1; }));
	Shoot("sent");
	Touch("Gift");
	ASSERT_TRUE(player->Until([&] { return RankingManager::Instance().cheerCount == cheers - 2; }))
		<< "without a question";
	Touch("By progress");
	Touch("By level");
	Shoot("by_level");
	Touch("By level");
	Touch("All players");
	// His place among all players comes from a request of its own, so the label is waited for.
	const auto tellsThePlace = [] {
		const auto labels = ScreenManager::CurrentScreen()->Object().GetInTree<TextLabel>();
		return std::ranges::any_of(
			labels, [](const TextLabel* label) { return label->Text().starts_with("Place "); });
	};
	EXPECT_TRUE(player->Until(tellsThePlace));
	Shoot("all_players");
	Back(ScreenId::OtherMenu);

	// Inbox: his friends have sent some back.
	server.clock.now += 3 * hour;
	Leads("Inbox", ScreenId::Inbox);
	const auto received = [] {
		return std::ranges::count(InboxManager::Instance().records, true, &KZInboxRecord::isReceived);
	};
	Touch("Take");
	// A gift isn't wasted: with full stamina it is declined, and it stays in the inbox.
	IsTold("stamina is full");
	Touch("OK");
	Back(ScreenId::OtherMenu);
	// Set on the server while the inbox is closed, so that opening it again brings the new number.
	SetStamina(3);
	Leads("Inbox", ScreenId::Inbox);
	// Holds for one request: the first Take is refused and the same touch works the second time.
	server->faults.Add({.kind = Fault::Code, .path = "social/claim", .code = ResultCode::Refused});
	Touch("Take");
	IsTold("could not be handed out");
	Touch("OK");
	Touch("Take");
	// The 3 he had and 5 from one gift, so the refused attempt brought nothing.
	ASSERT_TRUE(player->Until([&] { return Me().stamina == 8; })) << Me().stamina;
	Touch("Take all");
	ASSERT_TRUE(player->Until([&] { return Me().stamina >= 13; }));
	EXPECT_GE(received(), 2);
	Shoot("taken");
	// The climb is by progress, so the screen must open in that order.
	LocalSettings::Instance().rankingKind = RankingScreen::Progress;
	// When he last looked, all were ahead of him.
	std::string ahead = fmt::format(";{};", GameServer::UserId());
	for (const KZRankingRecord& record : RankingManager::Instance().SortedRecords()) {
		if (!record.IsSelf()) ahead += fmt::format("{};", record.userId);
	}
	PrefsStore::SetString("ranking_ahead", ahead);
	Leads("Send some", ScreenId::Ranking);
	const auto swaps = [] {
		return ScreenManager::CurrentScreen()->Object().GetInTree<RankSwapView>().size();
	};
	// The rich player has got past somebody, the new one hasn't.
	EXPECT_EQ(swaps(), GetParam() ? 1u : 0u) << "a new player is still behind them";
	Shoot("overtaken");
	player->Run(3);
	// The show ends by itself.
	EXPECT_EQ(swaps(), 0u);
	Back(ScreenId::Inbox);
	// Both managers show the gifts left to send, and must agree.
	EXPECT_EQ(InboxManager::Instance().cheerCount, cheers - 2);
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
	// The list is shown again only after the server has agreed, so reaching it is the sign to look
	// at the friends.
	ASSERT_TRUE(player->Until([&] { return player->Reaches(ScreenId::FriendList); }));
	EXPECT_EQ(std::ranges::count(GameServer::Player().friends, marlow, &RemotePlayerRecord::userId), 0);

	// He is found and asked again, and says yes.
	Leads("Find a friend", ScreenId::PlayerSearch);
	// Makes 900008 and takes the 8 away. The keyboard then adds "x1", of which only the digit
	// counts, and that gives 900001, Marlow's number.
	for (const char* digit : {"9", "0", "0", "0", "0", "8", "Delete"}) Touch(digit);
	player->engine.input.Type("x1");
	Shoot("typed");
	Touch("Search");
	IsTold("Not your friend yet");
	int asked = 0;
	// Held in a variable for as long as the answer may take: the handler goes with its connection.
	const Connection heard = EventHub::friendAsked.Connect([&](int user) { asked = user; });
	Touch("Add friend");
	ASSERT_TRUE(player->Until([&] { return asked == marlow; })) << player->Dialog();
	Shoot("asked");
	Back(ScreenId::FriendList);
	Back(ScreenId::FriendMenu);
	server.clock.now += 60;
	Leads("Friend requests", ScreenId::FriendRequests);
	// The screen of requests doesn't mark the new friend as seen; only the list of friends does,
	// further below.
	EXPECT_EQ(Me().unreadFriends, 1);
	Back(ScreenId::FriendMenu);
	const auto isThere = [](const TextLabel* label) { return label->Text() == "Marlow"; };
	EXPECT_TRUE(player->Until([&] {
		return std::ranges::any_of(ScreenManager::CurrentScreen()->Object().GetInTree<TextLabel>(), isThere);
	})) << "he stands among those who fight at his side";
	Leads("Friend requests", ScreenId::FriendRequests);
	Shoot("news");
	Touch("Answer all at once");
	Shoot("answer_all");
	Touch("Accept all");
	Touch("Yes");
	ASSERT_TRUE(player->Reaches(ScreenId::FriendMenu)) << player->Screen() << player->Dialog();
	EXPECT_TRUE(GameServer::Player().friendRequests.empty());
	Touch("Friend requests");
	// Without requests the touch gives a message and no empty screen, so he stays in the menu.
	IsTold("Nobody is waiting");
	Touch("OK");
	ASSERT_TRUE(player->Reaches(ScreenId::FriendMenu));
	Leads("My friends", ScreenId::FriendList);
	EXPECT_EQ(Me().unreadFriends, 0);
	Leads("menu 1", ScreenId::AreaMap);
}

TEST_P(Friends, GiveAnswersPresentsAndNumbers) {
	// The present on the map is a monster, shown as a drawn one.
	const int cards = GameServer::Player().profile->cards.Count();
	Shoot("map");
	Leads("event", ScreenId::DrawMachine);
	// Claimed from the map itself, the card is already in his box when the show begins.
	EXPECT_EQ(GameServer::Player().profile->cards.Count(), cards + 1);
	TakesTheReward();
	Leads("menu 1", ScreenId::AreaMap);
	// With the present taken, the time to the next one has to be known, which comes with a later
	// answer.
	EXPECT_TRUE(player->Until([] { return TimedEventManager::Instance().SecondsToStart() > 0; }))
		<< "the next one is announced";
	int answers = 0;
	const auto count = [&] { ++answers; };
	// Logs in once more while playing. The reminder of the event must be replaced by this and not
	// added a second time, which the count of 1 checks.
	GameServer::Login(count, {}, true); // as at midnight
	ASSERT_TRUE(player->Until([&] { return answers == 1; }));
	EXPECT_EQ(std::ranges::count(NotificationManager::Instance().Scheduled(), GameText::Get("event_waits"),
				  &NotificationRecord::text),
		1);
	// Often enough to outlast the attempts that the game makes by itself.
	server->faults.Add({.kind = Fault::Drop, .path = "social/inbox", .times = 9});
	const Connection failed = EventHub::inboxFailed.Connect(count);
	// With the sign already on, the menu wouldn't ask the server at all, and nothing could fail.
	GameServer::Player().profile->user.news2 = false; // else there is no need to count them
	Leads("menu 5", ScreenId::OtherMenu);
	EXPECT_TRUE(player->Until([&] { return answers == 2; }));
	// The menu asked on its own account, so a failure is reported to the game but not to him.
	EXPECT_EQ(player->Dialog(), "") << "he hasn't asked for his gifts";
	// Faults that are left over would hit the inbox requests of later steps.
	server->faults.Clear();

	// One is accepted; the next, if there is one, declined.
	Leads("Friends", ScreenId::FriendMenu);
	Leads("Friend requests", ScreenId::FriendRequests);
	// A reference to the living list: its size changes with each answer. Whether this is the last
	// request is therefore noted before the touch.
	const auto& requests = GameServer::Player().friendRequests;
	const int friends = GameServer::Player().profile->friendCount;
	const bool isLast = requests.size() == 1;
	Touch("row/person");
	IsTold("asks to be your friend");
	Touch("Accept");
	// After the last request there is nothing to show, so the way leads to the menu.
	ASSERT_TRUE(player->Reaches(isLast ? ScreenId::FriendMenu : ScreenId::FriendRequests));
	EXPECT_EQ(GameServer::Player().profile->friendCount, friends + 1);
	Shoot("accepted");
	if (!isLast) {
		const std::size_t left = requests.size();
		Touch("row/person");
		Touch("Decline");
		Touch("Yes");
		ASSERT_TRUE(player->Until([&] { return requests.size() == left - 1; }));
		ASSERT_TRUE(player->Reaches(ScreenId::FriendRequests));
		Back(ScreenId::FriendMenu);
	}

	Leads("Find a friend", ScreenId::PlayerSearch);
	Touch("Share my number");
	Touch("ZQ");
	// Read straight after the touch, with no wait for a server: whether the messenger is there is
	// known on the device.
	EXPECT_THAT(player->Dialog(), HasSubstr("not installed here")) << "at once";
	Touch("OK");
	Back(ScreenId::FriendMenu);
	Back(ScreenId::OtherMenu);

	Leads("Account", ScreenId::LoginChoice);
	Leads("menu 1", ScreenId::AreaMap);
}

TEST_P(Friends, TellWhatWentWrongAndLetHimGoOn) {
	Leads("menu 5", ScreenId::OtherMenu);
	// A gift that is refused is not counted, a reward whose answer is lost comes once.
	Leads("Ranking", ScreenId::Ranking);
	server->faults.Add({.kind = Fault::Code, .path = "social/send", .code = ResultCode::Refused});
	Touch("Gift");
	Touch("Send");
	IsTold("has had a gift today");
	// A brace would mean that the place for the name in the text was left unfilled.
	EXPECT_THAT(player->Dialog(), Not(HasSubstr("{"))) << "it names him";
	Touch("OK");
	// Still the full number for a day, as the refused gift wasn't taken off.
	EXPECT_EQ(RankingManager::Instance().cheerCount, 5);
	Back(ScreenId::OtherMenu);
	Leads("Rewards", ScreenId::Rewards);
	const std::size_t rewards = GameServer::Player().rewards.size();
	// The answer to the claim is lost. The second attempt has to end with one reward fewer,
	// whether or not the first had reached the server.
	server->faults.Add({.kind = Fault::Drop, .path = "reward/claim"});
	Touch("Take");
	IsTold("did not answer");
	Touch("Try again");
	ASSERT_TRUE(player->Until([&] { return GameServer::Player().rewards.size() == rewards - 1; }));
	TakesTheReward();
	Leads("Rewards", ScreenId::Rewards);
	// The list is fetched anew here, so the server and the game agree that just one is gone.
	EXPECT_EQ(GameServer::Player().rewards.size(), rewards - 1);
	Back(ScreenId::OtherMenu);
}

TEST_P(Friends, ReadNoticesFromOutside) {
	std::string pressed;
	const auto tell = [&] {
		NoticeWindow::Show(
			{"News", "The messenger has something to say.", "Fine", [&] { pressed += "new "; }});
		player->Run(0.5f);
	};
	// Still open when the next notice comes. Its text of what was pressed must not appear later,
	// neither by touch nor by the back key.
	NoticeWindow::Show({"Old", "Nobody reads this.", "", [&] { pressed += "old "; }});
	tell();
	Shoot("notice");
	Touch("Fine");
	tell();
	// Counts as the notice's button, and goes no further: the map below would otherwise ask
	// whether to leave.
	player->Back();
	EXPECT_EQ(pressed, "new new ") << "back answers what lies on top";
	EXPECT_EQ(player->Dialog(), "") << "the map doesn't ask whether to leave";
	player->Run(0.5f);
	EXPECT_FALSE(NoticeWindow::Current());
	Leads("menu 5", ScreenId::OtherMenu);
}

// He is told what came, and what is gone doesn't stay in his list.
TEST_F(FriendRequests, LeaveOnlyRewardsThatAreStillHis) {
	using GameJSON::RewardRecord;
	Open(data.path);
	const int end = int(server.clock.now) + day;
	// Replaces the rewards on the server only. The game goes on with the list it has, which is how
	// the two come to differ below.
	const auto leave = [&](const std::vector<RewardRecord>& rewards) {
		ChangePlayer(server, [&](Json& player) { player["rewards"] = ToJson(rewards); });
	};
	// The amount is a hundred times the number, so a text with "400 coins" tells that it was the
	// fourth.
	const auto coins = [end](int id) {
		return RewardRecord{id, GameJSON::Rewards::Coins, 100 * id, "reward_for_day", end};
	};
	// Joins the titles and messages of all effects on show, as more than one may be there at a
	// time.
	const auto celebrated = [] {
		std::string text;
		for (const PopEffect* effect : UiCamera::RootTransform()->GetInTree<PopEffect>())
			text += effect->titleLabel->Text() + effect->messageLabel->Text();
		return text;
	};
	const auto left = [] { return GameServer::Player().rewards.size(); };
	// The touch goes wrong, he gives up with Back, and only then must the game find out what
	// became of his reward and tell him.
	const auto loseAnswer = [&](const char* button, const char* news) {
		Press({button});
		EXPECT_TRUE(Reads("did not answer")) << player->Dialog();
		Press({"Back"});
		EXPECT_TRUE(Reads(news)) << player->Dialog();
	};
	leave({coins(1), coins(2), coins(3), coins(4), coins(5)});
	Press({"menu 5", "Rewards"});
	Reach(ScreenId::Rewards);

	server->faults.Add({.path = "reward/claim"});
	// The claim had worked although the answer was lost. Of five rewards four are left, and he
	// hears that he has the first.
	loseAnswer("Take", "Your reward is yours");
	Press({"OK"});
	Reach(ScreenId::Rewards);
	EXPECT_EQ(left(), 4);

	// The game still shows 2 to 5, so Take asks for the second, which is gone. That one leaves his
	// list, and 3 to 5 remain.
	leave({coins(3), coins(4), coins(5)}); // he took one elsewhere
	Press({"Take"});
	ASSERT_TRUE(player->Until([&] { return left() == 3; }));
	EXPECT_THAT(celebrated(), HasSubstr("Already gone"));
	player->Back();
	player->Run(1);

	leave({coins(4), coins(5)});
	// Put there so that the check below can see it dropped once the reward is his.
	GameServer::Player().calendar.emplace();
	// The game shows 3 to 5, the server has 4 and 5. The first two claims are slow and the third
	// loses its answer: 4 has brought its coins by then, and 5 has to be found out.
	server->faults.Add({.kind = Fault::Delay, .path = "reward/claim", .times = 2});
	server->faults.Add({.path = "reward/claim"});
	loseAnswer("Take all", "Your reward is yours");
	EXPECT_THAT(celebrated(), HasSubstr("400 coins")) << "what came before";
	EXPECT_EQ(left(), 0);
	EXPECT_FALSE(GameServer::Player().calendar) << "which says that the day's reward waits";
	Press({"OK"});
}

// A monster comes into a full box, but not into one that holds too many.
TEST_F(FriendRequests, BringAMonsterAsSoonAsTheBoxHoldsNoMoreThanItMay) {
	Open(data.path);
	const int end = int(server.clock.now) + day, count = GameServer::Player().profile->cards.Count();
	// Changes the server's box and the game's own limit alike, or the game would go by the old
	// number until its next login.
	const auto enlarge = [&](int places) {
		ChangePlayer(server, [&](Json& player) { player["box"] = places; });
		GameServer::Player().profile->cards.limit = places;
	};
	ChangePlayer(server, [&](Json& player) {
		player["rewards"] = ToJson(
			std::vector<GameJSON::RewardRecord>{{1, GameJSON::Rewards::OneCard, 4, "reward_for_day", end}});
	});
	// One place fewer than cards, so the box holds too many, not just as many as it may.
	enlarge(count - 1);
	Press({"menu 5", "Rewards"});
	Reach(ScreenId::Rewards);
	// First he comes back with the box as small as before and finds the rewards again. The second
	// time the box is exactly full, and going back takes the card without another touch.
	for (const int places : {count - 1, count}) {
		Press({"Take"});
		// Both rounds name the smaller box, as it is enlarged only after this.
		EXPECT_TRUE(Reads(fmt::format("room for {}.", count - 1))) << player->Dialog();
		Press({"Yes"});
		Reach(ScreenId::CardBoxFull);
		enlarge(places);
		player->Back();
		if (places < count) Reach(ScreenId::Rewards);
	}
	EXPECT_TRUE(player->Reaches(ScreenId::DrawMachine)) << player->Dialog();
	// One card more than there are places: the reward may go over the limit by one.
	EXPECT_EQ(GameServer::Player().profile->cards.Count(), count + 1);
}

// One after the other, as soon as he can read them.
TEST_F(FriendRequests, AreToldOnceTheHeaderIsBack) {
	Open(data.path);
	player->Run(5);
	// The whole text has to match and the label has to be visible, as labels may exist in the tree
	// while they are hidden.
	const auto isTold = [](std::string_view text) {
		const auto labels = UiCamera::RootTransform()->GetInTree<TextLabel>();
		return std::ranges::any_of(labels, [&](const TextLabel* label) {
			return label->Text() == text && label->Object().IsActiveInTree();
		});
	};
	const auto reads = [&](std::string_view text) { return player->Until([&] { return isTold(text); }); };
	// A wait with a fixed length, because for something that shouldn't happen there is no event to
	// wait for.
	const auto staysUntold = [&](std::string_view text) {
		player->Run(1.2f);
		return !isTold(text);
	};
	const auto user = []() -> GameJSON::UserRecord& { return GameServer::Player().profile->user; };
	// What he already knows of when the test begins. News are told for numbers above it.
	const int known = user().unreadFriends;
	UiCamera::CloseBoth();
	player->Run(1);
	user().unreadFriends = known + 1;
	++user().unreadRequests;
	// Raised by hand after the numbers are changed here, in place of a server's answer.
	GameServer::RefreshNotice().Raise();
	EXPECT_TRUE(staysUntold(GameText::Get("news_friend")));
	UiCamera::OpenBoth();
	EXPECT_TRUE(reads(GameText::Get("news_friend")));
	// Hidden in the middle of the telling: the news is cut off and told again from the start once
	// the header is back.
	UiCamera::CloseBoth();
	EXPECT_TRUE(staysUntold(GameText::Get("news_friend"))) << "a show goes on there";
	UiCamera::OpenBoth();
	EXPECT_TRUE(reads(GameText::Get("news_friend")));
	player->Run(3);
	// The second news waited for the first to end.
	EXPECT_TRUE(reads("Somebody would like to be your friend."));
	player->Run(3);
	// A login with the same number of friends. Told once, it isn't told again.
	EventHub::loggedIn.Raise();
	EXPECT_TRUE(staysUntold(GameText::Get("news_friend"))) << "he knows";
	user().unreadFriends = known + 2; // whatever the server has answered meanwhile
	EventHub::loggedIn.Raise();
	EXPECT_TRUE(reads(GameText::Get("news_friend")));
}

// One who has come since the ranking was read isn't in it.
TEST_F(FriendRequests, LeadToOneGiftADay) {
	Open(data.path);
	Press({"menu 5", "Ranking"});
	Reach(ScreenId::Ranking);
	// Sent after the ranking was read, so the new friend has no line in it that could remember his
	// gift.
	GameServer::SendFriendRequest(linnet, {}, {});
	Settle();
	server.clock.now += 60; // he says yes
	// Asks before it sends, so the first call needs the touch on Send as well.
	const auto send = [] { FriendFlow::SendGift(linnet, "Linnet", {}); };
	send();
	Press({"Send"});
	Settle();
	// The second call ends in the message straight away, with no question first.
	send();
	EXPECT_TRUE(Reads("Already sent")) << player->Dialog();
}

// Whatever is asked for while the server refuses, is gone or slow.
TEST_F(FriendRequests, LetHimGoOnWhereHeWas) {
	constexpr const char *noList = "nothing to show", *noAnswer = "may have been taken back";
	// The touches that lead to a place, those that ask for something there, the request this
	// sends, and words from the message when the server refuses. An empty way means that the menu
	// itself is the place.
	const struct {
		Buttons way, request;
		const char *path, *refusal;
	} cases[] = {
		{{}, {"Rewards"}, "reward/list", noList},
		{{}, {"Inbox"}, "social/inbox", noList},
		{{}, {"Ranking"}, "social/ranking", noList},
		{{"Friends"}, {"My friends"}, "friend/list", noList},
		{{"Friends"}, {"Friend requests"}, "friend/requests", noList},
		{{"Friends", "Friend requests"}, {"row/person", "Accept"}, "friend/accept", noAnswer},
		{{"Friends", "Find a friend", "7"}, {"Search"}, "friend/search", "No player has the number 7"},
		{{"Friends", "My friends"}, {"Tansy", "Their friends"}, "friend/of", noList},
		{{"Friends", "My friends"}, {"Tansy", "End the friendship", "Yes"}, "friend/remove",
			"could not be ended"},
	};
	for (const int cards : {0, 60}) {
		// A new folder in each round, so the second player doesn't find the first one's data.
		const TemporaryFolder device;
		server.settings.richCards = cards;
		server.Restart();
		Open(device.path);
		for (const auto& [way, request, path, refusal] : cases) {
			Press({"menu 5"});
			Reach(ScreenId::OtherMenu);
			Press(way);
			Settle();
			Insists(request, path, refusal);
			Settle();
			// Some requests end on a new screen and some with a message, which would cover the
			// menu in the next round.
			if (!player->Dialog().empty()) Press({"OK"});
		}
		Press({"menu 4", "Daily reward"});
		Reach(ScreenId::PresentChoice);
		Insists({"Friend points", "Yes"}, "misc/SendOption", "did not hear your wish");
		Reach(ScreenId::Presents);
		// Ends the game before the folder goes, which happens as the round closes, since the game
		// still writes into it.
		player.reset();
	}
}

// What the managers keep

TEST(FriendManagers, KeepTheRankingAndKnowFaces) {
	// A lone dash comes back with a space before it, so it isn't taken for something else in a
	// line.
	EXPECT_EQ(ReadRanking({ToLine(KZRankingRecord{.name = "-"})}).at(0).name, " -") << "his name is a name";
	TestServer server;
	server.clock.now = 15973 * day - 600; // shortly before midnight
	TemporaryFolder data;
	{
		// In a block of its own: this game has to end before another is opened on the same folder
		// below.
		TestClient client(data.path, server->Address());
		ASSERT_TRUE(client.Login());
		auto& ranking = RankingManager::Instance();
		EXPECT_EQ(client.Run([&](auto done, auto failed) { ranking.Refresh(done, failed); }).done, 1);
		EXPECT_TRUE(ranking.IsFresh());
		// Moves only the game's clock past midnight and then back. The server stays on the old
		// day.
		ServerClock::Instance().Set(15973 * day);
		EXPECT_FALSE(ranking.IsFresh()) << "a new day brings new gifts";
		ServerClock::Instance().Set(int(server.clock.now));
		EXPECT_EQ(ranking.SortedRecords().size(), 3u);
		// Counted from 0, so he is the last of three.
		EXPECT_EQ(ranking.IndexOfUser(GameServer::UserId()), 2) << "others have come further";

		// He overtakes them.
		EXPECT_FALSE(ranking.TakeClimb());
		GameJSON::LinesData lines{.a = ranking.cheerCount};
		for (KZRankingRecord record : ranking.SortedRecords()) {
			// One step beyond the leader, while the others keep their order. He should pass both
			// at once.
			if (record.IsSelf()) record.order = ranking.SortedRecords()[0].order + 1;
			lines.lines.push_back(ToLine(record));
		}
		const int first = ranking.SortedRecords()[0].userId;
		ranking.SetLines(lines);
		const auto climb = ranking.TakeClimb();
		ASSERT_TRUE(climb);
		// Ranks count from 1. Of the two he has passed, the one named is the former leader.
		EXPECT_EQ(std::pair(climb->oldRank, climb->newRank), std::pair(3, 1));
		EXPECT_EQ(climb->overtaken.userId, first);
		EXPECT_FALSE(ranking.TakeClimb()) << "told once";

		// Saved before the gift is sent, so that the check after Load can't rest on a later save.
		client.services->managers.SaveAll();
		const auto cheer = [&](auto done, auto failed) { ranking.Cheer(marlow, done, failed); };
		EXPECT_EQ(client.Run(cheer).done, 1);
		ranking.Load(); // as when the game begins anew
		EXPECT_FALSE(ranking.CanCheer(marlow));
		EXPECT_EQ(client.Run(cheer).code, ResultCode::Refused);
		// One of five is used. The refused second one leaves the number as it is.
		EXPECT_EQ(ranking.cheerCount, 4) << "what is refused isn't counted";
		client.services->managers.SaveAll();
	}
	TestClient client(data.path, server->Address());
	RankingManager::Instance().Load();
	// Another game on the same folder finds the ranking and the count without asking the server.
	EXPECT_EQ(RankingManager::Instance().SortedRecords().size(), 3u);
	EXPECT_EQ(RankingManager::Instance().cheerCount, 4);
	InboxManager& inbox = InboxManager::Instance();
	for (const auto& [account, count] : {std::pair("ann", 3u), {"ben", 0u}}) {
		GameServer::Reset();
		ASSERT_TRUE(client.Login(account));
		EXPECT_TRUE(inbox.records.empty());
		// Gives the first account something in its inbox, so that finding it empty for the second
		// one means something.
		inbox.SetLines({.lines = {ToLine(KZInboxRecord{.id = 1})}});
		EXPECT_FALSE(inbox.records.empty());
		// Both use the same device. Ann gets her three records back, and Ben finds none of hers.
		EXPECT_EQ(RankingManager::Instance().SortedRecords().size(), count) << account << " has his own";
	}

	client.services->settings.loginType = "ZQ";
	auto& faces = LocalDataStore::Instance();
	EXPECT_FALSE(faces.RegisterForLoginChannel(5, "")) << "no friend of the messenger";
	PictureRecord* record = faces.RegisterForLoginChannel(5, "open");
	// One record for a player: a second registration returns the first and doesn't make another. A
	// different player gets his own, even under the same name at the messenger, and both are found
	// by it.
	EXPECT_EQ(faces.RegisterForLoginChannel(5, "other"), record);
	EXPECT_NE(faces.RegisterForLoginChannel(6, "open"), record);
	EXPECT_EQ(faces.FindAllByOpenId("open").size(), 2u);
	// Only the last part of the path counts: the messenger and the player's number.
	EXPECT_EQ(faces.FindByFileName("/somewhere/ZQ5"), record);
	EXPECT_EQ(LocalDataStore::NameOf(5, "Ann"), "Ann");
	record->profileName = "Annie";
	// The name from the messenger wins over the one given, but only while he is logged in through
	// it. As a guest he sees the given name again.
	EXPECT_EQ(LocalDataStore::NameOf(5, "Ann"), "Annie");
	client.services->settings.loginType = "Guest";
	EXPECT_EQ(LocalDataStore::NameOf(5, "Ann"), "Ann");
}

TEST(Inbox, TakesAsMuchAsThereIsRoomFor) {
	TestServer server;
	TemporaryFolder data;
	TestClient client(data.path, server->Address());
	ASSERT_TRUE(client.Login());
	auto& user = GameServer::Player().profile->user;
	// Set to now, so that no stamina is added for time gone by and there is room for exactly 5.
	user.staminaTime = Common::GetServerUnixTime();
	user.stamina = user.staminaMax - 5;
	InboxManager& inbox = InboxManager::Instance();
	// One second more than a day. The text below says 2 days, as a day that has begun counts in
	// full.
	const int then = Common::GetServerUnixTime() + day + 1;
	const auto line = [](int id, int end) { return fmt::format("7|Ann|1|1|0|0|0|3|{}||{}", end, id); };
	inbox.SetLines({.lines = {line(51, 5), line(52, then), line(53, then), line(54, then)}, .b = 9});
	// The first has run out, and after two more there is no room left for the last.
	EXPECT_THAT(inbox.ChooseAll(), testing::ElementsAre(52, 53)) << "one is too old, one too many";
	EXPECT_EQ(inbox.FindById(52)->TimeText(), "2 days left");
	EXPECT_EQ(inbox.FindById(51)->TimeText(), "Too late");
	inbox.unreadCount = 1;
	// No more than are still unread may be chosen, even when there is room for a second.
	EXPECT_THAT(inbox.ChooseAll(), testing::ElementsAre(52));
	inbox.Receive({52}, {});
	// Marked at once, before the server has answered. As the lines were made up here, its answer
	// then replaces them, and 52 is gone.
	EXPECT_TRUE(inbox.FindById(52)->isReceived);
	EXPECT_EQ(inbox.unreadCount, 0);
	EXPECT_TRUE(client.Until([&] { return !inbox.FindById(52); })) << "the server knows better";
	EXPECT_EQ(inbox.unreadCount, 10);
}

TEST(ReportPoster, TellsWhetherItArrived) {
	FakePlatform platform;
	platform.http.On("POST", "https://reports.test/a", {.body = "thanks"});
	ReportPoster poster(platform.http);
	std::vector<std::string> ends;
	const auto note = [&](bool arrived, const std::string& text) { ends.push_back(arrived ? text : "lost"); };
	poster.PostJson("https://reports.test/a", {{"name", "Zoë"}}, note);
	poster.PostJson("https://reports.test/b", {}, note);
	// Answers come from the loop and not from within PostJson, so it has to turn before anything
	// is noted.
	for (int i = 0; i < 5; ++i) platform.loop.Turn();
	// In no fixed order, as nothing promises which of the two ends first. Only the address set up
	// above answers; the other counts as lost.
	EXPECT_THAT(ends, testing::UnorderedElementsAre("thanks", "lost"));
	// The letter beyond ASCII is sent as it is and not as an escape.
	EXPECT_EQ(AsText(platform.http.requests[0].body), R"({"name":"Zoë"})");
}

TEST(FriendNumbers, AreCleanedWhileTheyAreTyped) {
	// Everything but digits goes, then zeros at the front, and at most twelve digits stay. Nothing
	// usable gives an empty text and not a zero.
	for (const auto& [typed, clean] : std::initializer_list<std::pair<const char*, const char*>>{
			 {"12ab34", "1234"}, {"123456789012345", "123456789012"}, {"007", "7"}, {"x", ""}}) {
		EXPECT_EQ(PlayerSearchScreen::Clean(typed), clean);
	}
}
