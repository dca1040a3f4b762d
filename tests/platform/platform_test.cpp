#include "platform/desktop_reminders.h"
#include "platform/fake.h"
#include "platform/memory_watch.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/stat.h>

TEST(DesktopReminders, AreLeftWithTheSchedulerAndToldOnce) {
	FakePlatform fake;
	const std::filesystem::path data = fake.folders.documents, heard = data / "heard";
	for (const char* name : {"systemd-run", "systemctl"}) {
		const std::filesystem::path program = data / "programs" / name;
		WriteFile(program, AsBytes("#!/bin/sh\necho \"$(basename $0) $*\" >> " + heard.string()));
		std::filesystem::permissions(program, std::filesystem::perms::owner_all);
	}
	const std::string path = std::getenv("PATH");
	setenv("PATH", ((data / "programs").string() + ":" + path).c_str(), 1);
	const Application application(Json{{"info", {{"CFBundleIdentifier", "gems"}}}});
	const DesktopReminders reminders(application, data / "a $HOME");
	reminders.Leave({{"Full stamina", 1000}, {"A present", 2000}, {"A parcel", 900, 1000}});
	const std::string asked = ReadTextFile(heard).value_or("");
	EXPECT_THAT(asked,
		testing::HasSubstr("--on-calendar=1970-01-01 00:16:40 UTC --on-calendar=1970-01-01 00:33:20 UTC"));
	EXPECT_THAT(asked, testing::HasSubstr("/a $$HOME --remind")) << "no variable of the scheduler's";

	EXPECT_THAT(reminders.TakeDue(899), testing::IsEmpty());
	EXPECT_THAT(reminders.TakeDue(1000), testing::ElementsAre("Full stamina")) << "the parcel is gone";
	EXPECT_THAT(reminders.TakeDue(1001), testing::IsEmpty());
	reminders.Forget();
	EXPECT_THAT(
		ReadTextFile(heard).value_or(""), testing::HasSubstr("systemctl --user stop gems-reminder.timer"));
	EXPECT_THAT(reminders.TakeDue(3000), testing::IsEmpty());
	setenv("PATH", path.c_str(), 1);
}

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

TEST(MemoryWatch, WarnsWhenProgramsWaitForMemory) {
	FakePlatform platform;
	const auto file = platform.folders.documents / "pressure";
	const auto wait = [&](int milliseconds) {
		const std::string total = " total=" + std::to_string(milliseconds) + "000\n";
		WriteFile(file, AsBytes("some avg10=1.50 avg60=0.73" + total + "full avg10=0.00 total=0\n"));
	};
	wait(5000);
	const MemoryWatch watch(platform.loop, platform.lifecycle, file);
	int warnings = 0;
	const Connection warned = platform.lifecycle.memoryWarning.Connect([&] { ++warnings; });
	wait(5100);
	platform.Advance(2);
	EXPECT_EQ(warnings, 0);
	wait(5400);
	platform.Advance(2);
	EXPECT_EQ(warnings, 1);
	platform.Advance(10);
	EXPECT_EQ(warnings, 1);
}
