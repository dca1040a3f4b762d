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

// The game's side of downloads on a real network stack.
struct Game {
	explicit Game(const std::string& server, const std::filesystem::path& folder) : platform(folder) {
		GameConstants::SetPatchBaseUrl(server + "/patch");
	}
	PatchManager::Status Run(PatchManager::Mode mode = PatchManager::Mode::Foreground) {
		bool done = false;
		patches.Start([&] { done = true; }, mode);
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

	DesktopPlatform platform;
	Dialogs dialogs;
	Engine engine{platform, Display::None};
	PublisherService publisher{platform};
	GameServices services{platform, dialogs};
	BundleManager bundles{platform};
	PatchManager patches{platform, dialogs, bundles};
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
		Game game(server->Address(), folder);
		const Connection progress = game.patches.progressChanged.Connect(
			[&](int, int total, const std::string& key) { arrived.push_back(key + std::to_string(total)); });
		EXPECT_EQ(game.Run(), Status::Completed);
		EXPECT_THAT(
			arrived, UnorderedElementsAre(bundles::KeyOf("monster_1") + "2", bundles::KeyOf("bgm_2") + "2"));
		EXPECT_EQ(game.Load("monster_1"), "an otter");
	}

	Offer("bgm_2.ogg", "a better tune");
	Game again(server->Address(), folder); // the game was started anew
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

	Game game(server->Address(), folder);
	game.dialogs.answers = {true, true, true, true, true, true};
	EXPECT_EQ(game.Run(), Status::Completed);
	EXPECT_EQ(game.dialogs.asked, 6);
	EXPECT_THAT(game.Load("monster_1"), SizeIs(5000));
}

TEST(PatchList, GivesUpWhenThePlayerDoes) {
	FakePlatform platform;
	Dialogs dialogs;
	Engine engine(platform, Display::None);
	PublisherService publisher(platform);
	const GameServices services(platform, dialogs);
	GameConstants::SetPatchBaseUrl("http://patch");
	BundleManager bundles(platform);
	PatchManager patches(platform, dialogs, bundles);
	int ended = 0;

	patches.Start([&] { ++ended; }, PatchManager::Mode::Background);
	platform.Advance(2);
	EXPECT_EQ(dialogs.asked, 0) << "in the background nobody is";

	dialogs.answers = {true, false};
	patches.Start([&] { ++ended; });
	patches.Start([&] { ++ended; });
	platform.Advance(5);
	EXPECT_EQ(dialogs.asked, 2);
	patches.Start([&] { ++ended; });
	platform.Advance(5);
	EXPECT_EQ(dialogs.asked, 3) << "the dialog vanished";
	EXPECT_EQ(patches.CurrentStatus(), Status::Failed);
	EXPECT_EQ(ended, 4) << "the game goes on each time";
}

TEST(PatchList, CannotReachOutsideItsFolder) {
	FakePlatform platform;
	platform.http.On("GET", "http://patch/list",
		FakeAnswer{.body = R"({"files": [{"name": "../../evil", "hash": "0"}, {"name": "", "hash": "0"},
			{"name": "/etc/evil", "hash": "0"}, {"name": "a.b", "hash": "0"}]})"});
	Dialogs dialogs;
	Engine engine(platform, Display::None);
	PublisherService publisher(platform);
	const GameServices services(platform, dialogs);
	GameConstants::SetPatchBaseUrl("http://patch");
	BundleManager bundles(platform);
	PatchManager patches(platform, dialogs, bundles);
	patches.Start({});
	platform.Advance(5);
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

TEST(PatchList, AsksForRoomBeforeItStarts) {
	FakePlatform platform;
	platform.device.usage.freeDisk = 100 << 20;
	Dialogs dialogs;
	Engine engine(platform, Display::None);
	PublisherService publisher(platform);
	const GameServices services(platform, dialogs);
	GameConstants::SetPatchBaseUrl("http://patch");
	BundleManager bundles(platform);
	PatchManager patches(platform, dialogs, bundles);
	patches.Start({});
	EXPECT_EQ(patches.CurrentStatus(), Status::Failed) << "nobody to tell";

	Fn again;
	const Connection low =
		patches.diskSpaceLow.Connect([&](int, int, Fn retry) { again = std::move(retry); });
	patches.Start({});
	EXPECT_EQ(patches.CurrentStatus(), Status::Requesting);
	platform.device.usage.freeDisk = 200 << 20;
	platform.http.On("GET", "http://patch/list", FakeAnswer{.body = R"({"files": []})"});
	again();
	platform.Advance(2);
	EXPECT_EQ(patches.CurrentStatus(), Status::Completed);
}

TEST(TrickleLoader, FetchesOneAtATimeWhileTheGameIsIdle) {
	FakePlatform platform;
	const auto offered = platform.folders.documents / "offered";
	for (const char* name : {"monster_1", "monster_2"})
		WriteFile(offered / "later" / (std::string(name) + ".png"), AsBytes(name));
	const PatchService service(offered);
	platform.http.On("GET", "http://patch/map", FakeAnswer{.body = WriteJson(service.BackgroundMap())});
	for (const char* name : {"monster_1", "monster_2"}) {
		const std::string key = bundles::KeyOf(name);
		platform.http.On("GET", "http://patch/" + key + ".zip", FakeAnswer{.body = *service.Archive(key)});
	}

	Dialogs dialogs;
	Engine engine(platform, Display::None);
	PublisherService publisher(platform);
	const GameServices services(platform, dialogs);
	GameConstants::SetPatchBaseUrl("http://patch");
	BundleManager bundles(platform);
	PatchManager patches(platform, dialogs, bundles);
	BundleTrickleLoader loader(platform, bundles, patches);
	bool busy = true;
	loader.isBusy = [&] { return busy; };
	loader.Begin();
	platform.Advance(35);
	EXPECT_EQ(bundles.records.Count(), 0);
	busy = false;
	platform.Advance(10);
	EXPECT_EQ(bundles.records.Count(), 1);
	platform.Advance(10);
	EXPECT_EQ(bundles.records.Count(), 2);
	EXPECT_EQ(AsText(*bundles.LoadBundle("monster_2")), "monster_2");
}
