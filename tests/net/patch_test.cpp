/*
 * Tests how the game fetches bundles from a patch server, stores them and gets over trouble on the
 * way. Patches runs a real TestServer and a client in a temporary folder, so a second client there
 * finds what the first one stored. PatchList puts prepared answers into a fake platform and moves
 * its clock by hand, which suits questions of timing and malformed lists. In both, PatchManager
 * asks for the list first and then for the bundles that it names.
 */
#include "game/core/game_constants.h"
#include "game/net/keyed_store.h"
#include "game/resources/downloads.h"
#include "tests/net/services.h"
#include "tests/net/test_server.h"

#include <gmock/gmock.h>

using testing::SizeIs;
using testing::UnorderedElementsAre;

using Status = PatchManager::Status;

// A game that fetches what a real server offers.
class Patches : public testing::Test {
protected:
	struct Game : TestClient {
		using TestClient::TestClient;
		BundleManager bundles{platform};
		// Built with a reference to bundles, so it has to be declared after it.
		PatchManager patches{platform, dialogs, bundles};

		Status Run() {
			bool done = false;
			patches.Start([&] { done = true; });
			EXPECT_TRUE(Until([&] { return done; })) << "a run always ends";
			return patches.CurrentStatus();
		}
		// A bundle that isn't there gives an empty text, which is how a test sees that nothing was
		// loaded.
		std::string Load(std::string_view name) {
			const auto content = bundles.LoadBundle(name);
			return content ? std::string(AsText(*content)) : "";
		}
	};

	void Offer(const std::string& file, std::string_view content) {
		WriteFile(server.settings.bundles / file, AsBytes(content));
		server.Restart();
	}

	TestServer server;
	TemporaryFolder data;
};

TEST_F(Patches, FetchesWhatIsNewAndNothingTwice) {
	Offer("monster_1.png", "an otter");
	Offer("bgm_2.ogg", "a tune");
	// Outlives both games: two keys from the first run and one from the second make the three
	// expected below.
	std::vector<std::string> arrived;
	{
		Game game(data.path, server->Address());
		const Connection progress = game.patches.progressChanged.Connect(
			[&](int, int total, const std::string& key) { arrived.push_back(key + std::to_string(total)); });
		EXPECT_EQ(game.Run(), Status::Completed);
		// The total is appended to the key, so the ending 2 says that two files were to come.
		EXPECT_THAT(
			arrived, UnorderedElementsAre(bundles::KeyOf("monster_1") + "2", bundles::KeyOf("bgm_2") + "2"));
		EXPECT_EQ(game.Load("monster_1"), "an otter");
	}

	// The name and so the key stay the same; only the content tells that it has to be fetched
	// again.
	Offer("bgm_2.ogg", "a better tune");
	Game again(data.path, server->Address()); // the game was started anew
	const Connection progress = again.patches.progressChanged.Connect(
		[&](int, int, const std::string& key) { arrived.push_back(key); });
	EXPECT_EQ(again.Run(), Status::Completed);
	EXPECT_THAT(arrived, SizeIs(3)) << "only the changed one";
	EXPECT_EQ(again.Load("bgm_2"), "a better tune");
	EXPECT_EQ(again.Load("monster_1"), "an otter");
	EXPECT_EQ(again.Load("monster_2"), "");
}

TEST_F(Patches, ComeBackAfterAWipe) {
	Offer("monster_1.png", "an otter");
	TestClient game(data.path, server->Address());
	Downloads downloads(game.platform, game.dialogs);
	const auto hasOtter = [&] { return downloads.bundles.LoadBundle("monster_1").has_value(); };
	const auto arrives = [&] { // asked for again and again, it is unpacked at once
		// The bundle may be there before the run is over, so it is looked for once more after the
		// end.
		return game.Until(hasOtter) && game.Until([&] { return !downloads.patches.IsRunning(); }) &&
			   hasOtter();
	};
	downloads.patches.Start({});
	ASSERT_TRUE(arrives());
	KeyedStore::Put(KeyedStore::token, "x");
	KeyedStore::Flush(KeyedStore::Group::Game);
	GameServer::ResetAllData();
	EXPECT_FALSE(hasOtter());
	// Nobody calls Start here: after the wipe, Downloads has to begin a new run by itself.
	EXPECT_TRUE(arrives());
}

TEST_F(Patches, TellsAWaitingPlayerHowFarItIs) {
	Offer("monster_1.png", "an otter");
	Offer("monster_2.png", "another");
	// The delay keeps the list back long enough for the waiting window to come up.
	server->faults.Add({.kind = Fault::Delay, .path = "patch/list", .seconds = 1.2});
	Game game(data.path, server->Address());
	EXPECT_EQ(game.Run(), Status::Completed);
	EXPECT_EQ(game.dialogs.progress, (std::vector<std::pair<std::int64_t, std::int64_t>>{{1, 2}, {2, 2}}));
	EXPECT_FALSE(game.dialogs.isWaiting);
}

TEST_F(Patches, GetsOverAServerInTrouble) {
	Offer("monster_1.png", std::string(5000, 'x'));
	const std::string archive = "patch/" + bundles::KeyOf("monster_1");
	// Taken from the back, so the delayed list comes first and the corrupt archive last. One and
	// two times four make nine troubles.
	std::vector<Fault> troubles{{.kind = Fault::Corrupt, .path = archive}}; // the last comes first
	for (const std::string& path : {archive, std::string("patch/list")})
		for (const auto kind : {Fault::Drop, Fault::Half, Fault::Status, Fault::Delay})
			troubles.push_back({.kind = kind, .path = path, .seconds = 1});
	const int count = static_cast<int>(troubles.size());

	Game game(data.path, server->Address());
	// Shorter than the one second of a delay fault, so that a delay counts as a failure too.
	game.patches.patience = 0.2;
	game.dialogs.retries = count;
	game.dialogs.beforeAnswer = [&] {
		server.Restart();
		if (troubles.empty()) return;
		server->faults.Add(troubles.back());
		troubles.pop_back();
	};
	// Sets up the first trouble before the run. Questions one to eight each bring the next, and
	// the ninth finds none left, so the attempt after it succeeds: nine questions for nine
	// troubles.
	game.dialogs.beforeAnswer();
	EXPECT_EQ(game.Run(), Status::Completed);
	EXPECT_EQ(game.dialogs.questions, count);
	EXPECT_THAT(game.Load("monster_1"), SizeIs(5000));
}

// The same by hand.
class PatchList : public Services {
protected:
	const std::string base = GameConstants::PatchBaseUrl();
	BundleManager bundles{platform};
	PatchManager patches{platform, dialogs, bundles};
};

TEST_F(PatchList, GivesUpWhenThePlayerDoes) {
	int ended = 0;
	const Fn next = [&] { ++ended; };
	patches.Start(next, PatchManager::Mode::Background);
	platform.Advance(2);
	EXPECT_EQ(dialogs.questions, 0) << "in the background nobody is asked";

	dialogs.retries = 1;
	// The second start joins the run that is going on. One retry means two questions, a yes and a
	// no, and then both callbacks are called: with the background run that makes three.
	patches.Start(next);
	patches.Start(next);
	platform.Advance(5);
	EXPECT_EQ(dialogs.questions, 2);

	dialogs.stayOpen = true;
	patches.Start(next);
	platform.Advance(5);
	EXPECT_EQ(ended, 3);
	// Dropping the question destroys its callbacks unanswered, which has to count as a no;
	// otherwise the run would never end.
	dialogs.openQuestion = {};
	platform.Advance(5);
	EXPECT_EQ(patches.CurrentStatus(), Status::Failed);
	EXPECT_EQ(ended, 4) << "the game goes on each time";
}

TEST_F(PatchList, LeavesAloneWhatWasMadeForAnOlderGame) {
	const auto offered = platform.folders.documents / "offered";
	WriteFile(offered / "monster_1.png", AsBytes("old"));
	// For 1.2 only the list is asked for, for 1.3 the bundle as well. The requests are cleared in
	// between, so each count stands for one version.
	for (const auto& [version, asked] : {std::pair("1.2\n", 1), {"1.3\n", 2}}) {
		WriteFile(offered / "version.txt", AsBytes(std::string_view(version)));
		platform.http.requests.clear();
		platform.http.On("GET", base + "/list", FakeAnswer{.body = WriteJson(PatchService(offered).List())});
		patches.Start({}, PatchManager::Mode::Background);
		platform.Advance(5);
		EXPECT_THAT(platform.http.requests, SizeIs(asked)) << version;
	}
}

TEST_F(PatchList, CannotReachOutsideItsFolder) {
	platform.http.On("GET", base + "/list",
		FakeAnswer{.body = R"({"files": [{"name": "../../evil", "hash": "0"}, {"name": "", "hash": "0"},
			{"name": "/etc/evil", "hash": "0"}, {"name": "a.b", "hash": "0"}]})"});
	patches.Start({});
	platform.Advance(5);
	// Names that are empty or hold slashes or dots are skipped, and skipping them doesn't make the
	// run fail.
	EXPECT_EQ(patches.CurrentStatus(), Status::Completed);
	EXPECT_THAT(platform.http.requests, SizeIs(1)) << "none of them was asked for";

	// An archive counts only for the bundle that it was fetched for.
	WriteFile(platform.folders.documents / "offered/other.png", AsBytes("content"));
	const PatchService service(platform.folders.documents / "offered");
	const auto archive = service.Archive(bundles::KeyOf("other"));
	EXPECT_TRUE(BundleManager::UnpackArchive(AsBytes(*archive), bundles::KeyOf("other")));
	EXPECT_FALSE(BundleManager::UnpackArchive(AsBytes(*archive), "wanted"));
	EXPECT_FALSE(BundleManager::UnpackArchive(AsBytes("no archive"), "wanted"));
}

TEST_F(PatchList, AsksForRoomBeforeItStarts) {
	// 100 MiB are too little and 200 MiB are enough. The check comes before the first request, so
	// the status is known without moving the clock.
	platform.device.usage.freeDisk = 100 << 20;
	patches.Start({});
	EXPECT_EQ(patches.CurrentStatus(), Status::Failed) << "nobody to tell";

	Fn again;
	const Connection low =
		patches.diskSpaceLow.Connect([&](int, int, Fn retry) { again = std::move(retry); });
	patches.Start({});
	// With a listener the run stays open until the retry that it was handed is called.
	EXPECT_EQ(patches.CurrentStatus(), Status::Requesting);
	platform.device.usage.freeDisk = 200 << 20;
	platform.http.On("GET", base + "/list", FakeAnswer{.body = R"({"files": []})"});
	again();
	platform.Advance(2);
	EXPECT_EQ(patches.CurrentStatus(), Status::Completed);
}

TEST_F(PatchList, IsFollowedByOneAtATimeWhileTheGameIsIdle) {
	const auto offered = platform.folders.documents / "offered";
	for (const char* name : {"monster_1", "monster_2"})
		WriteFile(offered / "later" / (std::string(name) + ".png"), AsBytes(name));
	const PatchService service(offered);
	platform.http.On("GET", base + "/map", FakeAnswer{.body = WriteJson(service.BackgroundMap())});
	for (const char* name : {"monster_1", "monster_2"}) {
		const std::string key = bundles::KeyOf(name);
		platform.http.On("GET", base + "/" + key + ".zip", FakeAnswer{.body = *service.Archive(key)});
	}

	BundleTrickleLoader loader(platform, bundles, patches);
	bool busy = true;
	loader.isBusy = [&] { return busy; };
	loader.Begin();
	// As long as the game is busy nothing is fetched, however much time goes by. Once it is idle,
	// ten seconds bring one bundle.
	platform.Advance(35);
	EXPECT_EQ(bundles.records.Count(), 0);
	busy = false;
	platform.Advance(10);
	EXPECT_EQ(bundles.records.Count(), 1);
	platform.Advance(10);
	EXPECT_EQ(bundles.records.Count(), 2);
	EXPECT_EQ(AsText(*bundles.LoadBundle("monster_2")), "monster_2");
}
