/*
 * Tests the news, the help pages, gift codes, the calendar and reminders from both ends. The first
 * tests put requests to a running server through RawClient, set its clock by hand and compare the
 * answers. The News tests play the whole game by touch against such a server, and the last ones
 * look at the ticker's feeds and at the reading of web addresses. Server and game share one
 * process, and with it the time zone and singletons such as NotificationManager, so what one test
 * changes there can reach the next. Within a test the order matters: steps build on the clock, on
 * news.json and on what the player has already seen.
 */
#include "game/bridge/device_games.h"
#include "game/bridge/page_view_tracker.h"
#include "game/bridge/web_page.h"
#include "game/core/common.h"
#include "game/core/game_constants.h"
#include "game/core/game_text.h"
#include "game/core/notification_manager.h"
#include "game/net/account.h"
#include "game/net/game_server.h"
#include "game/net/progress_counters.h"
#include "game/news/achievement_news.h"
#include "game/news/code_entry_screen.h"
#include "game/news/help_screens.h"
#include "game/news/paged_text_screen.h"
#include "game/news/ticker_panel.h"
#include "game/road/area_carousel_screen.h"
#include "game/road/area_map_screen.h"
#include "game/ui/dialogs/dialog_builder.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/widgets/popup_toast.h"
#include "platform/files.h"
#include "tests/road/tour.h"

#include <gmock/gmock.h>

using testing::HasSubstr;
using testing::Not;

namespace {

constexpr int hour = 3600, day = 24 * hour;
// Midnight UTC, 15971 * 86400 = 1,379,894,400 seconds, which still fits an int. Day 0 was a
// Thursday and 15971 leaves 4 when divided by 7, hence Monday; the date is 23 September.
constexpr int monday = 15971 * day; // in 2013

// The running game's own copy of the user, not the server's. It goes through the profile, so there
// must have been a login first.
const GameJSON::UserRecord& Me() { return GameServer::Player().profile->user; }

// No answer at all and any status but 200 both come back as an empty string, so a check for ""
// can't tell them apart.
std::string Fetch(TestServer& server, const std::string& path) {
	const auto answer = httplib::Client(server->Address()).Get(path);
	return answer && answer->status == 200 ? answer->body : "";
}

// The zone belongs to the whole process, so this moves the server and the game together. tzset()
// makes the C library take up the new TZ at once.
void MoveTo(const char* zone) {
	setenv("TZ", zone, 1);
	tzset();
}

} // namespace

// The server

TEST(NewsDesk, TellsWhatTheOwnerWritesWhileItRuns) {
	TestServer server;
	server.clock.now = monday + 9 * hour;
	RawClient ann(server->Address(), "ann"), rowan(server->Address(), "rowan");
	const auto login = ann.Login();
	// Ann logged in before this and rowan does so after the restart. That order makes her the
	// newcomer and him the one to whom the market is open. The restart keeps folder, port and
	// clock, so her account and address stay good.
	server.settings.richCards = 60;
	server.Restart();
	const std::string hers = "?player=" + ann.uid;
	const std::string his = "?player=" + std::to_string(rowan.Login().user->uid);
	// The address says who is reading. Ann's number, no number at all and one that isn't written
	// as a plain number must all be answered as for a newcomer.
	for (const char* page : {"/news/1", "/news/line"}) {
		EXPECT_THAT(Fetch(server, page + his), HasSubstr("Sprite Market"));
		for (const std::string& newcomer : {hers, std::string(), std::string("?player=1e9")})
			EXPECT_THAT(Fetch(server, page + newcomer), Not(HasSubstr("Market"))) << "it is closed for her";
	}
	server.clock.now += 2 * day;
	EXPECT_THAT(Fetch(server, "/news/1" + his), HasSubstr("Bakers"));

	EXPECT_GT(login.data->news.unread, 0);
	EXPECT_TRUE(login.user->newsMenu);
	EXPECT_GT(login.data->news.events, 0);
	// The report takes effect at once: the answer to it already carries newsMenu as false.
	const request::SyncValues seen{{"seen news 0 events"}};
	EXPECT_FALSE(ann.Ask(seen).user->newsMenu);
	EXPECT_FALSE(rowan.Ask(seen).user->newsMenu);
	server.clock.now += 2 * day;
	EXPECT_EQ(rowan.Ask(request::NewLogin()).data->news.unread, 1)
		<< "the newest page has made room for another";
	// Back to Wednesday, 9:00. The seconds expected of the notices below are counted from there.
	server.clock.now -= 2 * day;
	EXPECT_EQ(ann.Ask(request::NewLogin()).data->news.events, 0);

	const auto file = server.settings.data / "news.json";
	// The server keeps running while its file is replaced, and the next request has to show the
	// new text. The file is uneven on purpose: a 7 stands where a page should be, and "Calm." ran
	// out in 2001. The line leaves out what is over, while the count of unread pages takes in the
	// 7 as well.
	WriteFile(file, AsBytes(std::string_view(R"({"pages": [{"title": "Harbour closed", "text": "Storm."}, 7],
		"line": [{"text": "Storm!"}, {"text": "Calm.", "until": "2001-01-01 00:00"}],
		"urgent": [{"title": "Flood", "text": "Get out.", "days": [5, 6]},
			{"title": "Storm", "text": "Stay in.", "until": "2013-09-26 12:00"}]})")));
	EXPECT_EQ(Fetch(server, "/news/1"), "Harbour closed\nStorm.");
	EXPECT_EQ(Fetch(server, "/news/line"), "Storm!\n");
	EXPECT_EQ(ann.Ask(request::NewLogin()).data->news.unread, 2) << "also the one without words";
	// On Wednesday at 9:00 the storm still holds, until Thursday noon. The flood is for days 5 and
	// 6, so it begins on Friday at 0:00, 2 * 24 - 9 = 39 hours later. With -1 nothing more is to
	// come.
	const struct {
		const char* text;
		int next; // seconds until there is more to be told
	} notices[] = {{"Stay in.", 2 * day - 9 * hour}, {"", 2 * day - 9 * hour}, {"Get out.", -1}, {"", -1}};
	// Each notice is asked for twice: the first answer has the text, the second is empty because
	// she has been told. The empty one also ends the round and moves the clock on, from Wednesday
	// to Friday and then to Sunday, when neither notice applies.
	for (const auto& [text, next] : notices) {
		ann.Ask(request::Login()); // as at midnight: what she was told isn't news again
		const auto answer = ann.Ask(request::EmergencyNotice());
		EXPECT_EQ(answer.data->notice.value_or(GameJSON::Notice()).text, text);
		EXPECT_EQ(answer.user->gateSeconds, next) << text;
		if (!*text) server.clock.now += 2 * day;
	}
	EXPECT_EQ(ann.Ask(request::NewLogin()).user->gateSeconds, -1) << "both are over";

	WriteFile(file, AsBytes(std::string_view("{ oops")));
	EXPECT_EQ(Fetch(server, "/news/1"), "Harbour closed\nStorm.") << "what can't be read changes nothing";
	EXPECT_EQ(Fetch(server, "/news/99"), "");
	EXPECT_EQ(Fetch(server, "/help/secrets"), "");
	for (const char* page : {"help", "questions", "buying", "privacy", "rules"})
		EXPECT_THAT(Fetch(server, std::string("/help/") + page), HasSubstr("<p>")) << page;
}

// The limit itself is still let in: with oldest_game at 1.3 a game that calls itself 1.2 gets
// ClientOld, and 1.3 gets 1, the code for success. The file is there before the first login.
TEST(OldGames, AreLedToTheNewOne) {
	TestServer server;
	WriteFile(server.settings.data / "news.json", AsBytes(std::string_view(R"({"oldest_game": 1.3})")));
	RawClient ann(server->Address(), "ann");
	ann.Login();
	request::NewLogin login;
	for (const auto& [version, code] : {std::pair("1.2", int(ResultCode::ClientOld)), {"1.3", 1}}) {
		login.text2 = version;
		EXPECT_EQ(ann.Ask(login).code, code) << version;
	}
}

// A code is spent for each player by himself: Ann's second try is Gone, while Ben's first still
// succeeds.
TEST(GiftCodes, OpenOnceForEachPlayer) {
	TestServer server;
	RawClient ann(server->Address(), "ann"), ben(server->Address(), "ben");
	ann.Login();
	ben.Login();
	const auto redeem = [](RawClient& player, const char* code) {
		return player.Ask(request::SubmitCode{{code}}).code;
	};
	const std::string line = "/news/line?player=" + ann.uid;
	EXPECT_THAT(Fetch(server, line), HasSubstr("LANTERN"));
	// Counted after the logins, so that presents which came with them don't hide the one from the
	// code.
	const std::size_t before = ann.Ask(request::RewardList()).data->rewards.size();
	// Case, hyphens and spaces around the code don't count: this is LANTERN. By the same rule "-"
	// below comes down to nothing and is refused, as is a code that lacks its last letter.
	EXPECT_EQ(redeem(ann, " lan-tern "), 1);
	EXPECT_THAT(Fetch(server, line), Not(HasSubstr("LANTERN"))) << "she has had it";
	EXPECT_EQ(ann.Ask(request::RewardList()).data->rewards.size(), before + 1);
	EXPECT_EQ(redeem(ann, "LANTERN"), ResultCode::Gone);
	EXPECT_EQ(redeem(ben, "LANTERN"), 1);
	for (const char* wrong : {"", "-", "LANTER", "' OR 1=1 --"})
		EXPECT_EQ(redeem(ann, wrong), ResultCode::Refused);
}

// The calendar goes by days since the week began, not by the number of visits. Coming on Monday
// and Wednesday gives days 1 and 3, and day 2 stays without its present.
TEST(Calendar, BringsAPresentADayAndBeginsAnewAfterAWeek) {
	TestServer server;
	server.clock.now = monday + 9 * hour;
	RawClient ann(server->Address(), "ann");
	const auto first = ann.Login().data->calendar;
	ASSERT_TRUE(first);
	EXPECT_EQ(first->days.size(), 7u);
	EXPECT_FALSE(ann.Ask(request::NewLogin()).data->calendar) << "once a day";
	server.clock.now += 2 * day;
	const auto third = ann.Ask(request::NewLogin()).data->calendar;
	ASSERT_TRUE(third);
	EXPECT_EQ(third->today, 3);
	EXPECT_TRUE(third->days[0].received);
	EXPECT_FALSE(third->days[1].received) << "missed";
	EXPECT_TRUE(third->days[2].received);
	// 2 + 5 = 7 days after the first login, so a new week begins: today is 1 again and the marks
	// of the old week are gone.
	server.clock.now += 5 * day;
	const auto next = ann.Ask(request::NewLogin()).data->calendar;
	ASSERT_TRUE(next);
	EXPECT_EQ(next->today, 1);
	EXPECT_FALSE(next->days[2].received);

	server.clock.now += day; // at midnight she plays, and takes it at once
	// Asking for the rewards already brings the new day's present, without a login. It is taken to
	// be the last in the list, so claiming back() leaves the login after it nothing to show.
	const auto waiting = ann.Ask(request::RewardList()).data->rewards;
	ann.Ask(request::RewardClaim{waiting.back().id});
	EXPECT_FALSE(ann.Ask(request::NewLogin()).data->calendar) << "nothing waits";
}

// For tests that change the time zone. The server is made before a test moves, so it has to go by
// the zone of the moment and not by the one it started in.
class Days : public testing::Test {
protected:
	// Runs also when an ASSERT has ended the test early, so the tests after it find UTC again.
	~Days() override { MoveTo("UTC"); }
	static constexpr const char* california = "America/Los_Angeles";
	// Midnight UTC, which is still Saturday afternoon in California.
	static constexpr int sunday = 20891 * day; // 14 March 2027, when summer time begins there
	TestServer server;
};

TEST_F(Days, BeginWhereTheServerRuns) {
	MoveTo(california);
	RawClient ann(server->Address(), "ann");
	// 23:30 UTC on Friday is 15:30 in California. 25 hours later it is 0:30 UTC on Sunday but
	// 16:30 on Saturday there. Counted in UTC this would be the third day; where the server runs
	// it is the second.
	server.clock.now = sunday - 2 * day + 23.5 * hour; // Friday afternoon
	EXPECT_EQ(ann.Login().data->calendar->today, 1);
	server.clock.now += 25 * hour;
	const auto login = ann.Ask(request::NewLogin());
	EXPECT_EQ(login.data->calendar->today, 2);
	const auto lords = ReadTable<master::EventZone>(*login.data->eventZones).at(4);
	// The zone is open from Saturday 0:00 to the last second of Sunday, local time. Saturday
	// begins at 8:00 UTC, but as summer time starts on Sunday, Monday begins at 7:00 UTC. The
	// weekend is therefore 47 hours long, and adding 48 to its start would be wrong.
	EXPECT_EQ(lords.start, sunday - day + 8 * hour);
	EXPECT_EQ(lords.end, sunday + day + 7 * hour - 1);
}

TEST_F(Days, BringOnePresentEachToWhoeverMoves) {
	RawClient ann(server->Address(), "ann");
	// Sets the clock to a time, not on by a span, logs in and counts the daily presents still
	// waiting. None is claimed, so the number only grows when a day brings a new one.
	const auto presentsAt = [&](double time) {
		server.clock.now = time;
		ann.Login();
		const auto rewards = ann.Ask(request::RewardList()).data->rewards;
		return std::ranges::count(rewards, "reward_for_day", &GameJSON::RewardRecord::text);
	};
	EXPECT_EQ(presentsAt(monday + 23 * hour), 1);
	EXPECT_EQ(presentsAt(monday + 25 * hour), 2);
	// California is 7 hours behind UTC in September. Hour 26 is Monday 19:00 there, after
	// Tuesday's present was already given in UTC. Hour 40 is Tuesday 9:00 and must not bring it
	// twice; hour 64 is Wednesday 9:00 and brings the third.
	MoveTo(california);
	EXPECT_EQ(presentsAt(monday + 26 * hour), 2) << "still Monday";
	EXPECT_EQ(presentsAt(monday + 40 * hour), 2) << "he has had Tuesday's";
	EXPECT_EQ(presentsAt(monday + 64 * hour), 3);
}

// Their screens, by touch

class News : public Tour {
protected:
	News() : Tour("news") {}
	void SetUp() override {
		// Has to lie there before the game starts: it makes this look like a game that was
		// updated, so that the greetings include what is new.
		WriteFile(data.path / "documents/whats_new.txt", AsBytes("1\n0\nan older game\n"));
		StartServer(monday + 9 * hour);
		// Called before each dialog on the way to the map is answered. It gathers their texts in
		// greetings, which the first test reads, and is taken away once the map is reached.
		player->beforeAnswer = [this] {
			greetings += player->Dialog();
			player->Run(1);
			if (player->Screen() != ScreenId::AreaMap) Shoot(fmt::format("login_{}", ++told));
		};
		ASSERT_TRUE(player->Plays([&] { return player->Screen() == ScreenId::AreaMap; })) << player->Dialog();
		player->beforeAnswer = {};
		// No test opens somebody's browser, or a page on somebody's display.
		player->engine.platform.web = nullptr;
		// With no engine for web pages the game shows the address in a dialog instead, and the
		// help test looks for this one there.
		GameConstants::Apply({{"c60", "nobody-opens-this://help"}});
	}
	// Hides the one of Tour: it checks the text and then also touches an answer, so the dialog is
	// gone when it returns.
	void IsTold(std::string_view text, const char* answer = "OK") {
		Tour::IsTold(text);
		Touch(answer);
	}
	// The cast isn't checked. Call it only when the screen on top is known to be a T, and don't
	// use the reference after that screen has closed.
	template <class T> T& Screen() { return static_cast<T&>(*ScreenManager::CurrentScreen()); }

	std::string greetings;
};
// Every News test runs twice, as New with 0 and as Rich with 60. Only the second may go to the
// market, and tests ask GetParam() where that makes a difference.
INSTANTIATE_TEST_SUITE_P(
	Player, News, testing::Values(0, 60), [](const auto& info) { return info.param ? "Rich" : "New"; });

TEST_P(News, GreetThePlayerAndWaitBehindTheGear) {
	const auto tellsOfMarket = [](const std::string& text) {
		return text.find("Sprite Market") != std::string::npos;
	};
	const bool mayGoThere = GetParam() > 0;
	EXPECT_EQ(tellsOfMarket(greetings), mayGoThere) << greetings;
	EXPECT_THAT(greetings, HasSubstr("Seven days of rewards"));
	EXPECT_THAT(greetings, HasSubstr("New in this game"));
	ASSERT_TRUE(
		player->Until([] { return Ticker::Instance().panel && Ticker::Instance().panel->IsShown(); }));
	player->Run(7);
	EXPECT_EQ(tellsOfMarket(Ticker::Instance().panel->Text()), mayGoThere);
	Shoot("map");

	// The messenger has a letter only when there is something to tell.
	GameJSON::UserRecord& user = GameServer::Player().profile->user;
	// The loop writes into the live profile, so the record is kept here and put back before
	// newsMenu is read again.
	const GameJSON::UserRecord before = user;
	AnimatedBadge& messenger = *Screen<AreaMapScreen>().messenger;
	for (const bool hasNews : {false, true}) {
		user.news1 = user.news3 = false;
		user.news2 = hasNews;
		messenger.ShowAtRandomPlace();
		EXPECT_EQ(messenger.companion->IsEnabled(), hasNews);
		EXPECT_EQ(messenger.mark->IsActive(), hasNews);
		EXPECT_TRUE(messenger.Object().IsActive());
	}
	// With no place left to stand the messenger is hidden altogether, not just without its letter.
	messenger.places.clear();
	messenger.ShowAtRandomPlace();
	EXPECT_FALSE(messenger.Object().IsActive());
	user = before;

	EXPECT_TRUE(Me().newsMenu);
	Leads("menu 6", ScreenId::OthersMenu);
	Leads("News", ScreenId::News);
	auto& news = Screen<PagedTextScreen>();
	const char* newest = mayGoThere ? "sprites" : "LANTERN";
	ASSERT_TRUE(player->Until([&] { return news.Text().find(newest) != std::string::npos; })) << news.Text();
	// Showing the newest page makes one page read, so the count of unread ones is one less than
	// all. The menu's mark stays until the last page has been seen as well.
	EXPECT_EQ(SyncValueManager::Instance().First(), news.PageCount() - 1) << "one is read";
	EXPECT_TRUE(Me().newsMenu);
	Shoot("page");
	while (news.CurrentPage() < news.PageCount()) Touch("Older");
	ASSERT_TRUE(player->Until([&] { return news.Text().find("reward") != std::string::npos; }))
		<< news.Text();
	ASSERT_TRUE(player->Until([] { return !Me().newsMenu; })) << "seen";
	Touch("Newer");
	EXPECT_EQ(news.CurrentPage(), news.PageCount() - 1);
	Back(ScreenId::OthersMenu);

	// The server's owner writes while somebody plays.
	WriteFile(server.settings.data / "news.json", AsBytes(std::string_view(R"({"pages": [
		{"title": "Harbour closed", "text": "Storm."}, {"title": "Harbour open", "text": "Calm."}]})")));
	// The owner's new pages reach the game with the answer to an ordinary request, here the one
	// for the rewards. No new login is needed.
	Leads("menu 5", ScreenId::OtherMenu);
	Leads("Rewards", ScreenId::Rewards);
	EXPECT_TRUE(Me().newsMenu);
	EXPECT_EQ(SyncValueManager::Instance().First(), 1);
	Leads("menu 6", ScreenId::OthersMenu);

	// The server goes before he has read it.
	server.Stop();
	Leads("News", ScreenId::News);
	auto& lost = Screen<PagedTextScreen>();
	ASSERT_TRUE(player->Until([&] { return lost.Text().find("Touch here") != std::string::npos; }))
		<< lost.Text();
	// A page that never arrived must not count as read. Once the server is back on its old port,
	// touching the text asks again on the same screen.
	EXPECT_EQ(SyncValueManager::Instance().First(), 1);
	Shoot("lost");
	server.Restart();
	Touch("again");
	ASSERT_TRUE(player->Until([&] { return lost.Text().find("Storm") != std::string::npos; })) << lost.Text();
	EXPECT_EQ(lost.PageCount(), 2);
	ASSERT_TRUE(player->Until([] { return !Me().newsMenu; })) << "seen";
	Leads("menu 1", ScreenId::AreaMap);
}

TEST_P(News, ComeBeforeHisNextMainScreenWhenTheyAreUrgent) {
	Leads("menu 5", ScreenId::OtherMenu);
	WriteFile(server.settings.data / "news.json",
		AsBytes(std::string_view(R"({"urgent": [{"title": "Storm", "text": "Come home!"}]})")));
	// The answer for the rewards closes the gate. The notice then comes between him and the next
	// main screen, so this way back is a bare touch followed by IsTold, where the second one can
	// use Leads.
	Leads("Rewards", ScreenId::Rewards);
	ASSERT_TRUE(player->Until([] { return !GameServer::IsGateOpen(); })) << "he asks for it";
	Touch("menu 1");
	IsTold("Come home!");
	ASSERT_TRUE(player->Reaches(ScreenId::AreaMap));
	Leads("menu 5", ScreenId::OtherMenu);
	Leads("Rewards", ScreenId::Rewards);
	player->Run(2);
	Leads("menu 1", ScreenId::AreaMap); // he has read it
	// Shows that the inner callback ran at all; without it the check in there could be skipped
	// unnoticed. The callbacks hold it by reference, so the test waits here for them.
	bool hasAnswered = false;
	GameServer::NewLogin(
		[&] {
			GameServer::GetEmergencyNotice(
				[&](const auto& notice) {
					EXPECT_FALSE(notice) << "also before this login";
					hasAnswered = true;
				},
				{});
		},
		{});
	EXPECT_TRUE(player->Until([&] { return hasAnswered; }));
}

TEST_P(News, ShowTheCalendarToWhoeverPlaysPastMidnight) {
	// A whole week, so the calendar starts anew. It shows up on the way to the map though the
	// player has never logged in again.
	server.clock.now += 7 * day;
	Leads("menu 5", ScreenId::OtherMenu);
	Leads("Rewards", ScreenId::Rewards);
	Touch("menu 1");
	IsTold("Seven days of rewards");
}

TEST_P(News, TakeCodes) {
	Leads("menu 6", ScreenId::OthersMenu);
	Leads("Codes", ScreenId::GiftCodes);
	// Empties the field first, since typing adds to what is there. The short run lets the game
	// take in the keys before the code is sent.
	const auto enter = [&](const char* code, bool byKey = false) {
		Screen<CodeEntryScreen>().field->SetText("");
		player->engine.input.Type(code); // also where no cursor waits
		player->Run(0.2f);
		byKey ? player->engine.input.Press(Input::Key::Enter) : Touch("Redeem");
	};
	enter("  ");
	IsTold("No code yet");
	enter("NOTHING");
	IsTold("\"NOTHING\" is not a code");
	// The delay keeps the first request under way while the second tap lands. If both were sent,
	// the second would find the code used.
	server->faults.Add({.kind = Fault::Delay, .path = "code", .seconds = 0.2});
	enter("lan-tern");
	player->Tap("Redeem"); // a quick finger
	IsTold("1,000 coins", "Close");
	enter("LANTERN", true); // where he was
	IsTold("Used already");
	Touch("Where from?");
	IsTold("Look for them in the news");
	// A try that found no server must not spend the code: the same one works after the restart.
	server.Stop();
	enter("READTOTHEEND");
	IsTold("did not answer", "Back");
	server.Restart();
	enter("READTOTHEEND");
	IsTold("2 diamonds", "To my rewards");
	ASSERT_TRUE(player->Reaches(ScreenId::Rewards)) << player->Screen();
	Shoot("rewards");
	Leads("menu 1", ScreenId::AreaMap);
}

TEST_P(News, ComeWithHelpAndGuide) {
	Leads("menu 6", ScreenId::OthersMenu);
	Leads("Help", ScreenId::Help);
	for (const char* page : {"Questions and answers", "Buying diamonds", "Fair play", "Privacy"}) {
		Touch(page);
		IsTold("nobody-opens-this://help/");
	}
	Leads("First help", ScreenId::HelpPage);
	Touch("More on the web");
	IsTold("nobody-opens-this://help/help");
	Touch("Ask the server");
	// The number in the server's words has to agree with the monsters in the game's own profile.
	IsTold(fmt::format("{} monsters", GameServer::Player().profile->cards.Count()));
	server->faults.Add({.kind = Fault::Code, .path = "notice/server", .code = ResultCode::Refused});
	Touch("Ask the server");
	IsTold("nothing to say");
	player->Press({320, 600});
	// Ten steps of 40, from 600 down to 240, with a little time after each, so that it reads as a
	// finger drawing the text up and not as a jump.
	for (float y = 600; y > 200; y -= 40) {
		player->Drag({320, y});
		player->Run(0.03f);
	}
	player->Release({320, 200});
	Shoot("scrolled");
	Back(ScreenId::Help);
	Back(ScreenId::OthersMenu);

	Leads("Guide", ScreenId::Guide);
	const struct {
		const char *category, *topic;
	} ways[] = {{"In a battle", "Elements"}, {"Your monsters", "The team"},
		{"The world and its people", "The map"}, {"Lessons", "Bursting gems"}};
	for (const auto& [category, topic] : ways) {
		Leads(category, ScreenId::GuideTopics);
		Leads(topic, ScreenId::GuideTopic);
		Back(ScreenId::GuideTopics);
		Back(ScreenId::Guide);
	}
	Back(ScreenId::OthersMenu);
	Leads("About", ScreenId::About);
	Touch("This game");
	IsTold("Thank you for playing!");
	Touch("The server");
	IsTold("your own machine");
	Leads("menu 1", ScreenId::AreaMap);
}

TEST_P(News, OpenTheFair) {
	// A newcomer stays on the map even after the second touch. For the others the first touch
	// chooses the area and the second enters it.
	if (GetParam() == 0) { // not yet
		Touch("area 7");
		Shoot("closed");
		Touch("area 7");
		EXPECT_EQ(player->Screen(), ScreenId::AreaMap);
		return;
	}
	Touch("area 8");
	Shoot("chosen");
	Leads("area 8", ScreenId::AreaCarousel);
	IsTold("The fair changes");
	IsTold("They come back");
	Shoot("fair");
	// The half hour shows that the offset isn't cut to whole hours. UTC comes last, so the process
	// is left in it.
	for (const auto& [place, zone] : {std::pair("Asia/Kolkata", "(UTC+5:30)"), {"UTC", "(UTC+0)"}}) {
		MoveTo(place);
		Touch("What is on?");
		IsTold(zone); // its days are the server's
	}
	auto& fair = Screen<AreaCarouselScreen>();
	EXPECT_EQ(fair.Index(), 0);
	// A wipe of 300 in ten steps, then a second for the carousel to settle. To the left is
	// forward: -300 takes the index from 0 to 1.
	const auto wipe = [&](float way) {
		player->Press({320, 400});
		for (int i = 1; i <= 10; ++i) {
			player->Drag({320 + way * float(i) / 10, 400});
			player->Run(0.03f);
		}
		player->Release({320 + way, 400});
		player->Run(1);
	};
	wipe(-300);
	EXPECT_EQ(fair.Index(), 1);
	wipe(-300);
	EXPECT_EQ(fair.Index(), 2);
	Shoot("wiped");
	player->Tap(Vec2(320, 400));
	IsTold("Opens in");
	// Changes only the game's own catalogue. The same closed place then gives another reason: not
	// the time, but that he hasn't come far enough.
	for (const auto& [id, zone] : GameServer::Catalogue().eventZones)
		if (!zone->IsRunning()) zone->openStages.clear(); // as for a newcomer
	player->Tap(Vec2(320, 400));
	IsTold("have come further");
	wipe(300);
	wipe(300);
	EXPECT_EQ(fair.Index(), 0);
	player->Tap(Vec2(320, 400));
	ASSERT_TRUE(player->Reaches(ScreenId::FloorSelect)) << player->Screen() << player->Dialog();
	player->Run(1);
	while (!player->Dialog().empty()) { // tips for newcomers
		player->Tap("OK");
		player->Run(1);
	}
	Shoot("stall");
	Back(ScreenId::AreaCarousel);
	Back(ScreenId::AreaMap);
	EXPECT_EQ(SyncValueManager::Instance().Second(), 0) << "seen";
}

TEST_P(News, TellAchievementsAndReminders) {
	DeviceGames& games = DeviceGames::Instance();
	const int me = GameServer::UserId();
	// 21 combos earn every step up to the one for 20, so 18 to 21 are there and 22 is not. The
	// lower 7 afterwards leaves the best score at 21.
	ProgressCounters::Set(ProgressCounters::Combo, 21);
	for (int i = 0; i < 4; ++i) EXPECT_TRUE(games.HasAchievement(me, 18 + i)) << i;
	EXPECT_FALSE(games.HasAchievement(me, 22));
	ProgressCounters::Set(ProgressCounters::Combo, 7);
	EXPECT_EQ(games.BestScore(me, ProgressCounters::ComboBoard), 21);
	ProgressCounters::Set(ProgressCounters::TowerWaves, 51);
	EXPECT_EQ(games.BestScore(me, ProgressCounters::TowerBoard), 0);
	EXPECT_EQ(AchievementNews::NameOf(21), "20 or more combos in one move");
	EXPECT_EQ(AchievementNews::NameOf(37), GameText::Get("area_name_1") + " cleared");
	EXPECT_TRUE(player->Until([] { return !HeaderBanner::IsFree(); }));
	player->Run(1);
	Shoot("achievement");

	std::vector<std::string> shown;
	NotificationManager& notifications = NotificationManager::Instance();
	notifications.show = [&](const std::string& text) { shown.push_back(text); };
	EXPECT_EQ(notifications.Scheduled().empty(), GetParam() == 0)
		<< "what the server announced to those who may go there";
	notifications.Clear();
	const int now = Common::GetServerUnixTime();
	// One is due, one lies ahead, and one ended a second ago. All three stay listed until the game
	// runs on; then "soon" is shown, "over" goes without a word and "later" remains.
	notifications.Add("soon", now - 1, NotificationKind::Server);
	notifications.Add("later", now + 10 * hour, NotificationKind::Server);
	notifications.Add("over", now - 9, NotificationKind::Server, now - 1);
	notifications.Reschedule();
	EXPECT_EQ(notifications.Scheduled().size(), 3u);
	EXPECT_TRUE(player->Until([&] { return !shown.empty(); }));
	EXPECT_THAT(shown, testing::ElementsAre("soon"));
	EXPECT_EQ(notifications.Scheduled().size(), 1u);
	// The manager outlives this test, and the function holds the local list by reference.
	notifications.show = {};
}

// The line over the map

TEST(TickerFeed, ShowsEachNoticeInItsTime) {
	TestServer server;
	TemporaryFolder data;
	Somebody player(data.path, server->Address());
	const int now = Common::GetServerUnixTime();
	// Each entry has a text, a start and an end. The one without a text is dropped at once, while
	// "over" goes only when a message is asked for.
	TickerFeed feed(
		{{"over", 0, now - 9}, {"now", now - 9, now + 99}, {"later", now + 99, now + 200}, {"", 0, now + 9}});
	EXPECT_EQ(feed.Messages().size(), 3u) << "nothing to say";
	EXPECT_EQ(feed.CurrentMessage(), nullptr);
	EXPECT_EQ(feed.Messages().size(), 2u) << "what is over goes, what comes stays";
	ASSERT_TRUE(feed.NextValid());
	EXPECT_EQ(feed.NextValid()->name, "now");
	EXPECT_TRUE(feed.IsOpen());
	feed.InsertMessage({"refused", 0, now + 9}, 1);
	EXPECT_EQ(feed.Messages().size(), 2u);

	// One round only: it stands on "a", the next is "b", and the step after that passes the end
	// and uses up the single repeat.
	TickerFeed once({{"a", 0, now + 9}, {"b", 0, now + 9}}, false, 1);
	EXPECT_EQ(once.NextMessage()->name, "b");
	once.NextMessage();
	EXPECT_EQ(once.Repeats(), 0);
	EXPECT_EQ(once.NextValid(), nullptr);

	// Successes: the newest first, each a few times.
	Ticker& ticker = Ticker::Instance();
	EXPECT_EQ(ticker.successes.NextValid(), nullptr);
	for (const char* what : {"first", "second"}) ticker.TellSuccess(what);
	std::string line;
	// Ends by itself, as each success is told a limited number of times. "third" is added just
	// once, while the line is exactly "second ", and so goes ahead of the older two.
	while (const SyncEntry* message = ticker.successes.NextValid()) {
		line += message->name + ' ';
		if (line == "second ") ticker.TellSuccess("third");
	}
	EXPECT_EQ(line, "second third second first third ") << "the newest comes next";
	ticker.TellSuccess("fourth");
	// Successes belong to the login: with another user "fourth" is gone and only "his" is left.
	ServerCall::Instance().SetLogin("77", "");
	ticker.TellSuccess("his");
	EXPECT_EQ(ticker.successes.Messages().size(), 1u) << "another player has his own";

	TickerFeed last({{"over", 0, now - 9}});
	EXPECT_EQ(last.CurrentMessage(), nullptr);
	EXPECT_EQ(last.NextMessage(), nullptr);
	EXPECT_FALSE(last.IsOpen());
}

// The way out

TEST(WebPage, HandsOverWhatItsAddressSays) {
	// Only the path decides whether the page is done, so /game/result inside a query doesn't
	// count. A result is there only for a value that can be read: LAN%20TERN is decoded, while a=b
	// ends the page without one.
	const struct {
		const char* url;
		bool isDone;
		std::optional<std::string> result;
	} cases[] = {{"http://a.b/game/result?value=LAN%20TERN&x=1", true, "LAN TERN"},
		{"http://a.b/game/result?value=a=b", true, {}}, {"http://a.b/game/result", true, {}},
		{"http://a.b/game/cancel", true, {}}, {"http://a.b/help?u=/game/result", false, {}},
		{"http://a.b", false, {}}, {"nonsense", false, {}}};
	for (const auto& [url, isDone, result] : cases) {
		const WebPage::Outcome outcome = WebPage::Read(url);
		EXPECT_EQ(outcome.isDone, isDone) << url;
		EXPECT_EQ(outcome.result, result) << url;
	}
	EXPECT_EQ(PageViewTracker::DomainHash(""), 0u);
	EXPECT_EQ(PageViewTracker::DomainHash("a"), 1589345u);
}
