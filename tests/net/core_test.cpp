/*
 * Checks the parts the network code rests on: texts, events, settings, kept values, managers,
 * timers, notifications and parsing. Tests built on Core get fresh services and a platform whose
 * time moves when the test calls Advance or sets the clock, so waiting costs no real time.
 * KeptAnswers instead starts several clients in turn on one folder. Watchdog keeps its state
 * beyond a single test, so what is changed there has to be put back.
 */
#include "game/core/common.h"
#include "game/core/delay_timer.h"
#include "game/core/game_constants.h"
#include "game/core/game_text.h"
#include "game/core/notification_manager.h"
#include "game/core/value_parse.h"
#include "game/net/account.h"
#include "game/net/ask.h"
#include "game/net/progress_step.h"
#include "platform/text.h"
#include "tests/net/services.h"

#include <fmt/format.h>
#include <gmock/gmock.h>

using testing::HasSubstr;

class Core : public Services {};

TEST_F(Core, TextsAreFoundFilledAndNeverMissing) {
	// A line is a key, a tab and the text; a backslash with n becomes a line break. A key with an
	// empty text is treated like a missing one and gives the key itself.
	TextTable::Load(
		"# comment\nhello\tHello {name},\\n{name}!\nempty\t\nunit_day\t{count} day\nunit_day_many\t{count} "
		"days\nunit_minute\t{count} minute\nunit_minute_many\t{count} minutes\n"
		"unit_hour\t{count} hour\nunit_hour_many\t{count} hours\n");
	EXPECT_EQ(GameText::Format("hello", {{"name", "Ann"}}), "Hello Ann,\nAnn!");
	EXPECT_EQ(GameText::Get("empty"), "empty");
	EXPECT_EQ(GameText::Get("nowhere"), "nowhere");
	EXPECT_THAT(Watchdog::GetLog(true), HasSubstr("nowhere"));
	// Only the largest unit is told, rounded down: 90000 seconds are a day and an hour. The sign
	// does not matter, and a count of 0 takes the singular form.
	EXPECT_EQ(GameText::FormatTimeDistance(0, 90000), "1 day");
	EXPECT_EQ(GameText::FormatTimeDistance(-3 * 86400, 0), "3 days");
	EXPECT_EQ(GameText::FormatTimeDistance(30, 0), "0 minute");

	// Day 15975 since 1970 is a Friday, here at 20:00. To the start of day 15978 it is 2 days and
	// 4 hours, which is rounded up to 3 days, while exactly 7 days stay 7.
	constexpr int day = 86400, friday = 15975 * day + 20 * 3600;
	services.clock.Set(friday);
	EXPECT_EQ(GameText::FormatTimeUntil(15978 * day), "3 days");
	EXPECT_EQ(GameText::FormatTimeUntil(15978 * day - 1), "3 days") << "its end";
	EXPECT_EQ(GameText::FormatTimeUntil(friday + 7 * day), "7 days");
	EXPECT_EQ(GameText::FormatTimeUntil(friday + 60), "1 minute");

	// One minute before midnight, so counting by calendar days instead of by time left would show
	// at once.
	constexpr int hour = 3600, late = 15975 * day + 24 * hour - 60;
	services.clock.Set(late);
	struct {
		int left;
		const char *until, *wait;
	} constexpr times[]{{61, "1 minute", "2 minutes"}, {2 * hour - 300, "115 minutes", "115 minutes"},
		{2 * hour - 1, "119 minutes", "2 hours"}, {4 * hour + 1, "4 hours", "5 hours"},
		{day - 60, "23 hours", "1 day"}, {day + 60, "2 days", "2 days"}};
	// Below a day, until rounds down and wait rounds up: 61 seconds are 1 minute or 2. Minutes are
	// used up to two hours, so 7199 seconds are 119 minutes, but as a wait they round to 120 and
	// become 2 hours. Above a day both round up.
	for (const auto& [left, until, wait] : times) {
		EXPECT_EQ(GameText::FormatTimeUntil(late + left), until) << left;
		EXPECT_EQ(GameText::FormatWaitUntil(late + left), wait) << left;
	}

	services.clock.Set(15976 * day + 2 * hour);
	services.clock.zone = -8; // it is still Friday there
	EXPECT_EQ(GameText::FormatTimeUntil(15978 * day + 8 * hour), "3 days");
}

TEST(Events, ReachWhoeverJoinsMeanwhile) {
	Event<int> event;
	std::string heard;
	Connection late;
	const auto first = event.Connect([&](int times) {
		heard += "first ";
		// Raises the event from within its own handler. The inner round adds the late listener and
		// reaches it after second; then the outer round goes on with second and reaches it too.
		// The comparison with heard keeps it from joining twice.
		if (times > 0) event.Raise(times - 1);
		if (times == 0 && heard == "first first ") late = event.Connect([&](int) { heard += "late "; });
	});
	const auto second = event.Connect([&](int) { heard += "second "; });
	event.Raise(1);
	EXPECT_EQ(heard, "first first second late second late ");
}

TEST_F(Core, SettingsKeepWithinBoundsAndSurviveAWipe) {
	LocalSettings& settings = services.settings;
	EXPECT_FLOAT_EQ(settings.musicVolume, 0.8f);
	EXPECT_TRUE(settings.IsFirstRun());
	int changes = 0;
	const Connection counting = settings.settingsChanged.Connect([&] { ++changes; });
	settings.musicVolume = 1.7f;
	settings.notifications = false;
	settings.loginSecret = "hidden";
	settings.cardSort = 3;
	settings.dataVersion = 3;
	EXPECT_FLOAT_EQ(settings.musicVolume, 1);
	// Five settings were written, but just two of the writes raise the event.
	EXPECT_EQ(changes, 2);

	// The preferences lie beside the documents folder, not in it, so they outlast the wipe below.
	// The login secret must not be found in them.
	const auto everyone = ReadTextFile(platform.folders.documents.parent_path() / "preferences.json");
	EXPECT_THAT(everyone.value_or(""), testing::Not(HasSubstr("hidden")));

	int resets = 0;
	const Connection starting = GameServer::AllDataReset().Connect([&] { ++resets; });
	WriteFile(platform.folders.documents / "bundles" / "picture", {});
	KeyedStore::Put(KeyedStore::token, "x");
	// Puts the token on disk, so that the reset has a real file to remove besides the picture.
	KeyedStore::Flush(KeyedStore::Group::Game);
	GameServer::ResetAllData();
	EXPECT_EQ(resets, 1);
	EXPECT_FLOAT_EQ(settings.musicVolume, 1);
	EXPECT_FALSE(settings.notifications);
	EXPECT_EQ(settings.dataVersion, 3) << "or the next start would drop all once more";
	// Back to its default, unlike the volume, the notifications and the data version, which
	// survive.
	EXPECT_EQ(settings.cardSort, 1);
	EXPECT_EQ(settings.loginSecret.Get(), "");
	EXPECT_TRUE(std::filesystem::is_empty(platform.folders.documents));
}

TEST_F(Core, KeptAnswersBelongToOneLogin) {
	const auto choose = [&](const char* type, const char* account) {
		services.settings.loginType = type;
		services.settings.loginAccount = account;
	};
	choose("ZQ", "ann");
	KeyedStore::Put(KeyedStore::clear, "won");
	// Changes the type and then the account, each alone. Either is enough to hide the value, and
	// what is put under the other login must not overwrite ann's.
	for (const auto& [type, account] : {std::pair("Pixtal", "ann"), {"ZQ", "bob"}}) {
		choose(type, account);
		EXPECT_EQ(KeyedStore::Read(KeyedStore::clear), std::nullopt) << type << " " << account;
		KeyedStore::Put(KeyedStore::clear, "another's");
	}
	choose("ZQ", "ann");
	EXPECT_EQ(KeyedStore::Read(KeyedStore::clear), "won") << "nobody else touches it";
}

struct TestManager : Manager<TestManager> {
	static inline int alive = 0;
	// Counts the instances alive, so a reset that builds the new manager before destroying the old
	// one fails here.
	TestManager() { EXPECT_EQ(++alive, 1) << "the old one still stood"; }
	~TestManager() override { --alive; }
	int ticks = 0;
	bool NeedsTick() const override { return true; }
	void Tick(float) override { ++ticks; }
	void Save() override { PrefsStore::SetInt("saves", PrefsStore::GetInt("saves", 0) + 1); }
};

TEST_F(Core, ManagersTickSaveAndStartAnew) {
	TestManager* const first = &TestManager::Instance();
	EXPECT_EQ(first, &TestManager::Instance());
	platform.Advance(1);
	EXPECT_NEAR(first->ticks, 35, 1);
	services.managers.SaveAll();
	// Set after SaveAll and not saved, so the reset has to fall back to the 1 that Save wrote. The
	// pointer first is no longer valid after ResetAll, which is why Instance is asked again.
	PrefsStore::SetInt("saves", 9);
	services.managers.ResetAll();
	EXPECT_EQ(TestManager::Instance().ticks, 0);
	EXPECT_EQ(PrefsStore::GetInt("saves", 0), 1) << "what was not saved is gone";
}

TEST_F(Core, DelayTimersTellHowTheyEnded) {
	std::string told;
	DelayTimer timer(platform.loop);
	timer.SetDuration(2);
	timer.SetCallback([&](bool fired) { told += fired ? '+' : '-'; });
	timer.keep = true;
	timer.Start();
	platform.Advance(1.5);
	// Starting again sets the time back and reports nothing. After 3 seconds in all, just 1.5
	// count, and the next second passes the 2 that were set.
	timer.Start(); // anew
	platform.Advance(1.5);
	EXPECT_EQ(told, "");
	platform.Advance(1);
	EXPECT_EQ(told, "+");
	// With a duration of 0 the timer fires within Start, without any time passing. keep has let
	// the callback outlive the first firing; once it is off, the first Cancel reports and the
	// second has nothing left to call.
	timer.SetDuration(0);
	timer.Start();
	timer.keep = false;
	timer.Cancel();
	timer.Cancel();
	EXPECT_EQ(told, "++-");
}

// The last start was that of an older game, which bound what it kept to the account alone.
TEST(KeptAnswers, OutliveAnUpdateAndLostSettings) {
	const TemporaryFolder data;
	const auto file = [&](const char* name) { return data.path / "documents" / "store" / name; };
	// The older form: 16 hex digits made from the hashes of the value and the account, then the
	// value. The login type has no part in it.
	const auto entry = [](const char* value) {
		return fmt::format("{:016x}{}", Hash64(value) ^ Hash64("account ann"), value);
	};
	WriteFile(file("game.json"), AsBytes(WriteJson({{"token", entry("run 7")}, {"pending", entry("2")}})));
	WriteFile(data.path / "credentials.json", AsBytes(R"({"login_account": "ann"})"));
	// Cut off in the middle of a key, so the login type is lost while the account is still known
	// from the credentials.
	WriteFile(data.path / "preferences.json", AsBytes(R"({"data_version": 3, "login_ty)"));

	for (int start = 0; start < 2; ++start) {
		TestClient game(data.path, "");
		GameServer::ReplayCachedAnswers();
		if (start == 0) {
			EXPECT_EQ(GameServer::Player().runToken, "") << "nobody has logged in yet";
			game.services->settings.loginType = "ZQ";
			// With the type known, the old entries are accepted. The flush below writes them out,
			// and the second start must find them without any help.
			GameServer::ReplayCachedAnswers();
		}
		EXPECT_EQ(GameServer::Player().runToken, "run 7");
		EXPECT_EQ(KeyedStore::ReadInt(KeyedStore::pending), 2);
		KeyedStore::Flush(KeyedStore::Group::Game);
	}
	{
		TestClient game(data.path, "");
		game.services->settings.dataVersion = 2;
	}
	TestClient game(data.path, "");
	game.services->settings.loginType = "ZQ";
	EXPECT_EQ(KeyedStore::Read(KeyedStore::token), std::nullopt) << "older data can't be read";
}

TEST_F(Core, TellsOfEachFaultOnce) {
	std::vector<std::string> told;
	const Connection reports = GameServer::ReportHandler().Connect(
		[&](const std::string&, const std::string& text) { told.push_back(text); });
	for (int i = 0; i < 2; ++i) {
		// Thrown from within the loop, which has to survive it. The same text comes twice and is
		// reported once, with the value of the token masked.
		platform.loop.Post([] { throw std::runtime_error("at /x?token=abc"); });
		platform.Advance(1);
	}
	EXPECT_THAT(told, testing::ElementsAre(testing::EndsWith("at /x?token=*")));
}

TEST_F(Core, TextsAreInstalledWhenTheyAreNewer) {
	platform.folders.resources = platform.folders.documents / "game";
	// The first two lines are version and revision. The last line is not part of what gets
	// installed.
	WriteFile(platform.folders.resources / "texts/news.txt", AsBytes("2\n5\nhello\nmore"));
	const auto file = platform.folders.documents / "news.txt";
	struct Case {
		int version, revision;
		bool isNewer;
	};
	// The arguments describe what is installed already. With the same version, the revision in the
	// file must be higher; with another version the file is taken in any case, so 3 gives way to
	// 2.
	for (const auto& [version, revision, isNewer] :
		{Case{2, 5, false}, {2, 6, false}, {2, 4, true}, {1, 9, true}, {3, 5, true}}) {
		// Removed first, so that a file found afterwards can only come from this round.
		std::filesystem::remove(file);
		EXPECT_EQ(GameServer::InstallResourceText(file, version, revision), isNewer) << version << revision;
		EXPECT_EQ(ReadTextFile(file).value_or(""), isNewer ? "2\n5\nhello\n" : "");
	}
	EXPECT_FALSE(GameServer::InstallResourceText(platform.folders.documents / "other.txt", 0, 0));
}

TEST_F(Core, NotificationsLeaveTheNightAlone) {
	NotificationManager& manager = NotificationManager::Instance();
	std::tm day = Watchdog::FromUnixSeconds(static_cast<int>(platform.clock.now));
	day.tm_min = day.tm_sec = 0;
	// Of the four hours two are left, and the one at 7 comes second.
	for (const int hour : {0, 1, 6, 7}) {
		day.tm_hour = hour;
		manager.Add(std::to_string(hour), static_cast<int>(std::mktime(&day)), NotificationKind::Server);
	}
	manager.Reschedule();
	ASSERT_EQ(manager.Scheduled().size(), 2u);
	EXPECT_EQ(manager.Scheduled()[1].text, "7");
	day.tm_hour = 3;
	// The same text again replaces the earlier entry, and 3 o'clock is in the night, so one fewer
	// is left.
	manager.Add("7", static_cast<int>(std::mktime(&day)), NotificationKind::Server);
	manager.Reschedule();
	EXPECT_EQ(manager.Scheduled().size(), 1u) << "its time has changed";
	services.settings.notifications = false;
	// Switching the setting off takes effect without another Reschedule.
	EXPECT_TRUE(manager.Scheduled().empty());
}

TEST_F(Core, NoticesWaitOnlyOnceForTheirTime) {
	services.settings.tutorialStep = ProgressStep::finished;
	GameJSON::BaseJson answer{.user = GameJSON::UserRecord{.uid = 2, .loginValue = 2, .gateSeconds = 60}};
	GameServer::ApplyUserRecord(answer);
	// One second short of the 60 the answer asked for; the next step goes one past them.
	platform.Advance(59);
	EXPECT_FALSE(GameServer::IsGateOpen());
	platform.Advance(2);
	EXPECT_TRUE(GameServer::IsGateOpen());
	GameServer::ApplyUserRecord(answer);
	EXPECT_TRUE(GameServer::IsGateOpen()) << "an answer does not close it again";
	answer.user->gateSeconds = -1;
	GameServer::ApplyUserRecord(answer);
	EXPECT_FALSE(GameServer::IsGateOpen()) << "unless there is nothing to be told any more";
}

TEST_F(Core, ServerChangesTheConstants) {
	// Values that do not fit, such as a text for c39, and odd keys are passed over and do not stop
	// the others from being applied.
	GameConstants::Apply(
		{{"c15", 30}, {"c44", 2.5}, {"c51", "http://x"}, {"c999", 1}, {"c39", "text"}, {"d", 1}});
	EXPECT_EQ(GameConstants::RankingRefreshMinutes(), 30);
	EXPECT_FLOAT_EQ(GameConstants::SameAttributeBonus(), 2.5f);
	EXPECT_EQ(GameConstants::NewCardSeconds(), 1800);
	services.clock.Set(static_cast<int>(platform.clock.now) + 60);
	EXPECT_EQ(GameConstants::BuildVersionQuery(), "http://x/list?t=1380000060&v=1.3");
	EXPECT_FALSE(GameConstants::IsVersionAtLeastClient("1.2"));
	// A version that is no number counts as new enough, while 1.2 is below the client's 1.3.
	EXPECT_TRUE(GameConstants::IsVersionAtLeastClient("new"));
}

TEST(Watchdog, KeepsTheNewestLinesWithoutSecrets) {
	Watchdog::Clear();
	Watchdog::SetMaxEntries(2);
	for (const char* line : {"one", "two", "x?token=abc&b=1"}) Watchdog::Log(line);
	const std::string log = Watchdog::GetLog(true);
	EXPECT_THAT(
		log, testing::AllOf(HasSubstr("two"), HasSubstr("token=*&b=1"), testing::Not(HasSubstr("one"))));
	// The newest line comes first.
	EXPECT_LT(log.find("token"), log.find("two"));
	// The limit holds for the whole process, and later tests may need more than two lines of the
	// log.
	Watchdog::SetMaxEntries(2000);
}

TEST(Texts, AreParsedAndCleaned) {
	using namespace ValueParse;
	EXPECT_EQ(ParseInt(" +12 ", 5), 12);
	// The text must be a number as a whole and fit an int, or the fallback is returned.
	for (const char* bad : {"", "1x", "99999999999", "1.5"}) EXPECT_EQ(ParseInt(bad, 5), 5) << bad;
	EXPECT_TRUE(ParseBool("True"));
	EXPECT_TRUE(ParseBool("maybe", true));
	EXPECT_EQ(IntAt(Split("1|2", '|'), 2, 7), 7);

	// Letters and the euro sign stay; the private character, the emoji and the control character
	// go. Bytes that are not valid UTF-8 are dropped as well.
	EXPECT_EQ(TextFilter::RemoveFilteredChars("a\u00e4\ue001\u20ac\U0001F600\x01z"), "a\u00e4\u20acz");
	EXPECT_EQ(TextFilter::RemoveFilteredChars("\xff\xc3"), "");
	// These private characters are not reported here, although the removal above drops one of
	// their kind.
	EXPECT_FALSE(TextFilter::HasFilteredChar("\ue000 \ue05b"));

	EXPECT_EQ(Common::FormatNumber(-1234567), "-1,234,567");
	EXPECT_EQ(Common::FormatNumber(999), "999");
	// Each part becomes two hex digits, so 16 is 10, and the colour is made opaque with ff.
	EXPECT_EQ(Common::ColorText255("x", 255, 0, 16), "<color=#ff0010ff>x</color>");
	for (const auto& [address, good] :
		{std::pair("ann@mail.example", true), {"ann@mail", false}, {"a b@c.d", false}}) {
		EXPECT_EQ(Common::IsMailAddress(address), good) << address;
	}
}
