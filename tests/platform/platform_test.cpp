#include "platform/fake.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

TEST(DesktopPlatform, KeepsWhatNamesTheInstallation) {
	FakePlatform fake;
	const std::filesystem::path data = fake.folders.documents;
	std::string id;
	{
		DesktopPlatform platform(data);
		id = platform.device.installationId;
		EXPECT_EQ(id.size(), 36u);
		platform.preferences.SetText("name", "Mo");
		platform.credentials.SetText("token", "secret");

		const DeviceUsage usage = platform.device.Measure();
		EXPECT_GT(usage.memory, usage.freeMemory);
		EXPECT_GE(usage.disk, usage.freeDisk);
		EXPECT_TRUE(usage.processor >= 0 && usage.processor <= 100);
		EXPECT_TRUE(platform.network.Reachable("127.0.0.1"));
		EXPECT_FALSE(platform.network.Reachable(""));
		EXPECT_FALSE(IsLoopback("127.example.com"));
		EXPECT_EQ(platform.network.Resolve("127.0.0.1"), "127.0.0.1");
	}
	DesktopPlatform platform(data);
	EXPECT_EQ(platform.device.installationId, id);
	EXPECT_EQ(platform.preferences.Text("name"), "Mo");
	struct stat facts;
	EXPECT_EQ(stat((data / "credentials.json").c_str(), &facts), 0);
	EXPECT_EQ(facts.st_mode & 0777, 0600u);
}

TEST(Lifecycle, ReportsEachChangeOnce) {
	Lifecycle life;
	std::string seen;
	const Connection connections[] = {
		life.didBecomeActive.Connect([&] { seen += "active "; }),
		life.willResignActive.Connect([&] { seen += "resign "; }),
		life.didEnterBackground.Connect([&] { seen += "background "; }),
		life.willEnterForeground.Connect([&] { seen += "foreground "; }),
		life.willTerminate.Connect([&] { seen += "end "; }),
	};
	life.Start();
	life.Minimise();
	life.Minimise();
	life.Restore();
	life.Restore();
	EXPECT_EQ(seen, "active resign background foreground active ");
	seen.clear();
	life.Minimise();
	life.Quit();
	life.Quit();
	EXPECT_EQ(seen, "resign background end ");
}
