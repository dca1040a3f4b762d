#include "engine/engine.h"
#include "game/bridge/publisher_service.h"
#include "game/core/game_constants.h"
#include "game/net/game_services.h"
#include "game/resources/trickle_loader.h"
#include "tests/net/test_server.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::SizeIs;
using testing::UnorderedElementsAre;

namespace {

// Answers each question with the next of `answers`, or not at all when they run out.
struct Dialogs : RequestDialogs {
	std::vector<bool> answers;
	int asked = 0;
	void ShowWaiting() override {}
	void ShowModeTwoNotice() override {}
	void HideWaiting() override {}
	void AskRetry(Trouble, Fn retry, Fn back) override {
		++asked;
		if (answers.empty()) return; // the dialog vanishes
		const bool yes = answers.front();
		answers.erase(answers.begin());
		yes ? retry() : back();
	}
	void ShowError(int, Fn) override {}
	void ShowBusy(int, Fn) override {}
};

// The game's side of downloads, without its screens.
template <class Machine> struct Game {
	template <class... Args> explicit Game(const std::string& server, Args&&... args) : platform(args...) {
		GameConstants::SetPatchBaseUrl(server + "/patch");
	}

	Machine platform;
	Engine engine{platform, Display::None};
	PublisherService publisher{platform};
	Dialogs dialogs;
	GameServices services{platform, dialogs};
	BundleManager bundles{platform};
	PatchManager patches{platform, dialogs, bundles};
};

struct RealGame : Game<DesktopPlatform> {
	using Game::Game;

	PatchManager::Status Run() {
		bool done = false;
		patches.Start([&] { done = true; });
		const double end = platform.clock.Steady() + 20;
		while (!done && platform.clock.Steady() < end) {
			platform.loop.Turn();
			std::this_thread::sleep_for(std::chrono::milliseconds(1));
		}
		EXPECT_TRUE(done) << "a run always ends";
		return patches.CurrentStatus();
	}
	std::string Load(std::string_view name) {
		const auto content = bundles.LoadBundle(name);
		return content ? std::string(AsText(*content)) : "";
	}
};

using Status = PatchManager::Status;

} // namespace

class Patches : public testing::Test {
protected:
	void Offer(const std::string& file, std::string_view content) {
		WriteFile(server.settings.bundles / file, AsBytes(content));
		server.Restart();
	}

	TestServer server;
	FakePlatform files;
	const std::filesystem::path folder = files.folders.documents;
};

TEST_F(Patches, FetchesWhatIsNewAndNothingTwice) {
	Offer("monster_1.png", "an otter");
	Offer("bgm_2.ogg", "a tune");
	std::vector<std::string> arrived;
	{
		RealGame game(server->Address(), folder);
		const Connection progress = game.patches.progressChanged.Connect(
			[&](int, int total, const std::string& key) { arrived.push_back(key + std::to_string(total)); });
		EXPECT_EQ(game.Run(), Status::Completed);
		EXPECT_THAT(
			arrived, UnorderedElementsAre(bundles::KeyOf("monster_1") + "2", bundles::KeyOf("bgm_2") + "2"));
		EXPECT_EQ(game.Load("monster_1"), "an otter");
	}

	Offer("bgm_2.ogg", "a better tune");
	RealGame again(server->Address(), folder); // the game was started anew
	const Connection progress = again.patches.progressChanged.Connect(
		[&](int, int, const std::string& key) { arrived.push_back(key); });
	EXPECT_EQ(again.Run(), Status::Completed);
	EXPECT_THAT(arrived, SizeIs(3)) << "only the changed one";
	EXPECT_EQ(again.Load("bgm_2"), "a better tune");
	EXPECT_EQ(again.Load("monster_1"), "an otter");
	EXPECT_EQ(again.Load("monster_2"), "");
}

TEST_F(Patches, GetsOverAServerInTrouble) {
	Offer("monster_1.png", std::string(5000, 'x'));
	const std::string archive = "patch/" + bundles::KeyOf("monster_1");
	for (const auto kind : {Fault::Drop, Fault::Half}) server->faults.Add({kind, "patch/list"});
	for (const auto kind : {Fault::Drop, Fault::Half, Fault::Status, Fault::Corrupt})
		server->faults.Add({kind, archive});

	RealGame game(server->Address(), folder);
	game.dialogs.answers = {true, true, true, true, true, true};
	EXPECT_EQ(game.Run(), Status::Completed);
	EXPECT_EQ(game.dialogs.asked, 6);
	EXPECT_THAT(game.Load("monster_1"), SizeIs(5000));
}

TEST(PatchList, GivesUpWhenThePlayerDoes) {
	Game<FakePlatform> game("http://server");
	int ended = 0;

	game.patches.Start([&] { ++ended; }, PatchManager::Mode::Background);
	game.platform.Advance(2);
	EXPECT_EQ(game.dialogs.asked, 0) << "in the background nobody is";

	game.dialogs.answers = {true, false};
	game.patches.Start([&] { ++ended; });
	game.patches.Start([&] { ++ended; });
	game.platform.Advance(5);
	EXPECT_EQ(game.dialogs.asked, 2);
	game.patches.Start([&] { ++ended; });
	game.platform.Advance(5);
	EXPECT_EQ(game.dialogs.asked, 3) << "the dialog vanished";
	EXPECT_EQ(game.patches.CurrentStatus(), Status::Failed);
	EXPECT_EQ(ended, 4) << "the game goes on each time";
}

TEST(PatchList, CannotReachOutsideItsFolder) {
	Game<FakePlatform> game("http://server");
	game.platform.http.On("GET", "http://server/patch/list",
		FakeAnswer{.body = R"({"files": [{"name": "../../evil", "hash": "0"}, {"name": "", "hash": "0"},
			{"name": "/etc/evil", "hash": "0"}, {"name": "a.b", "hash": "0"}]})"});
	game.patches.Start({});
	game.platform.Advance(5);
	EXPECT_EQ(game.patches.CurrentStatus(), Status::Completed);
	EXPECT_THAT(game.platform.http.requests, SizeIs(1)) << "none of them was asked for";

	// An archive counts only for the bundle that it was fetched for.
	WriteFile(game.platform.folders.documents / "offered/other.png", AsBytes("content"));
	const PatchService service(game.platform.folders.documents / "offered");
	const auto archive = service.Archive(bundles::KeyOf("other"));
	EXPECT_TRUE(BundleManager::UnpackArchive(AsBytes(*archive), bundles::KeyOf("other")));
	EXPECT_FALSE(BundleManager::UnpackArchive(AsBytes(*archive), "wanted"));
	EXPECT_FALSE(BundleManager::UnpackArchive(AsBytes("no archive"), "wanted"));
}

TEST(PatchList, AsksForRoomBeforeItStarts) {
	Game<FakePlatform> game("http://server");
	game.platform.device.usage.freeDisk = 100 << 20;
	game.patches.Start({});
	EXPECT_EQ(game.patches.CurrentStatus(), Status::Failed) << "nobody to tell";

	Fn again;
	const Connection low =
		game.patches.diskSpaceLow.Connect([&](int, int, Fn retry) { again = std::move(retry); });
	game.patches.Start({});
	EXPECT_EQ(game.patches.CurrentStatus(), Status::Requesting);
	game.platform.device.usage.freeDisk = 200 << 20;
	game.platform.http.On("GET", "http://server/patch/list", FakeAnswer{.body = R"({"files": []})"});
	again();
	game.platform.Advance(2);
	EXPECT_EQ(game.patches.CurrentStatus(), Status::Completed);
}

TEST(TrickleLoader, FetchesOneAtATimeWhileTheGameIsIdle) {
	Game<FakePlatform> game("http://server");
	const auto offered = game.platform.folders.documents / "offered";
	for (const char* name : {"monster_1", "monster_2"})
		WriteFile(offered / "later" / (std::string(name) + ".png"), AsBytes(name));
	const PatchService service(offered);
	game.platform.http.On(
		"GET", "http://server/patch/map", FakeAnswer{.body = WriteJson(service.BackgroundMap())});
	for (const char* name : {"monster_1", "monster_2"}) {
		const std::string key = bundles::KeyOf(name);
		game.platform.http.On(
			"GET", "http://server/patch/" + key + ".zip", FakeAnswer{.body = *service.Archive(key)});
	}

	BundleTrickleLoader loader(game.platform, game.bundles, game.patches);
	bool busy = true;
	loader.isBusy = [&] { return busy; };
	loader.Begin();
	game.platform.Advance(35);
	EXPECT_EQ(game.bundles.records.Count(), 0);
	busy = false;
	game.platform.Advance(10);
	EXPECT_EQ(game.bundles.records.Count(), 1);
	game.platform.Advance(10);
	EXPECT_EQ(game.bundles.records.Count(), 2);
	EXPECT_EQ(AsText(*game.bundles.LoadBundle("monster_2")), "monster_2");
}
