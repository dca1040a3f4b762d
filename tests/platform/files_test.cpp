#include "platform/fake.h"
#include "platform/kept_file.h"

#include <csignal>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/wait.h>

namespace fs = std::filesystem;

TEST(Files, AreReplacedWholeOrNotAtAll) {
	FakePlatform platform;
	const fs::path folder = platform.folders.documents, file = folder / "new/record";
	EXPECT_TRUE(WriteFile(file, AsBytes("one")));
	EXPECT_TRUE(WriteFile(file, AsBytes("two")));
	EXPECT_TRUE(AppendFile(file, AsBytes(" three")));
	EXPECT_EQ(ReadTextFile(file), "two three");
	EXPECT_FALSE(ReadFile(file, 8));
	EXPECT_FALSE(ReadFile(folder));
	{
		NewFile half(file);
		half.Write(AsBytes("half"));
	}
	EXPECT_EQ(ReadTextFile(file), "two three");
	EXPECT_FALSE(WriteFile(file / "below a file", AsBytes("x")));
	EXPECT_FALSE(AppendFile("/dev/full", AsBytes("x")));
	EXPECT_EQ(std::distance(fs::directory_iterator(folder / "new"), {}), 1);
}

TEST(Preferences, KeepTheirValuesOverARestart) {
	FakePlatform platform;
	const fs::path file = platform.folders.documents / "values.json";
	Preferences values(file, Preferences::Reader::OwnerOnly);
	values.SetFlag("off", false);
	values.SetFlag("on", true);
	values.SetNumber("milliseconds", 1380000000123);
	values.SetNumber("fraction", 0.1);
	values.SetText("name", "Grünling \"7\"\n");
	values.SetText("gone", "x");
	values.Remove("gone");
	EXPECT_TRUE(values.Save());

	struct stat facts;
	stat(file.c_str(), &facts);
	EXPECT_EQ(facts.st_mode & 0777, 0600u);

	Preferences again(file);
	EXPECT_TRUE(again.Has("off") && !again.Flag("off") && again.Flag("on"));
	EXPECT_EQ(again.Number("milliseconds"), 1380000000123);
	EXPECT_EQ(again.Number("fraction"), 0.1);
	EXPECT_EQ(again.Text("name"), "Grünling \"7\"\n");
	EXPECT_FALSE(again.Text("gone") || again.Text("on"));

	again.RemoveAll();
	again.Load(); // nothing was saved
	EXPECT_TRUE(again.Flag("on"));
}

TEST(Preferences, NeverOverwriteWhatTheyCantRead) {
	FakePlatform platform;
	const fs::path file = platform.folders.documents / "values.json";
	WriteFile(file, AsBytes("{\"diamonds\": 12"));
	Preferences values(file);
	values.SetNumber("diamonds", 1);
	EXPECT_TRUE(values.Save());
	EXPECT_EQ(ReadTextFile(file.string() + ".damaged-1"), "{\"diamonds\": 12");
	EXPECT_EQ(Preferences(file).Number("diamonds"), 1);
}

// Whatever happens to a file or to its copy.
static void ExpectToOutliveAnyWrongCharacter(const fs::path& file, const std::function<bool()>& isWhole) {
	for (const fs::path& spoilt : {file, fs::path(file.string() + ".copy")}) {
		const Bytes whole = *ReadFile(spoilt);
		for (std::size_t place = 0; place < whole.size(); ++place)
			for (const int change : {1, 2, 0x10}) {
				Bytes bytes = whole;
				bytes[place] ^= std::byte(change);
				WriteFile(spoilt, bytes);
				EXPECT_TRUE(isWhole()) << spoilt << " changed at " << place;
			}
		WriteFile(spoilt, {});
		EXPECT_TRUE(isWhole());
		fs::remove(spoilt);
		EXPECT_TRUE(isWhole());
		WriteFile(spoilt, whole);
	}
}

TEST(Preferences, OutliveAnyWrongCharacter) {
	FakePlatform platform;
	const fs::path file = platform.folders.documents / "values.json";
	Preferences values(file);
	values.SetText("account", "ann");
	values.SetNumber("step", 7.25);
	EXPECT_TRUE(values.Save());
	ExpectToOutliveAnyWrongCharacter(file, [&] {
		const Preferences values(file);
		return values.Text("account") == "ann" && values.Number("step") == 7.25 && !values.Has("");
	});
}

TEST(KeptFile, OutlivesAnyWrongCharacterAndHearsOtherWriters) {
	FakePlatform platform;
	const fs::path file = platform.folders.sdk / "list.plist";
	const Bytes content = ToBytes("bplist00 and more");
	EXPECT_TRUE(WriteKeptFile(file, content));
	ExpectToOutliveAnyWrongCharacter(file, [&] { return ReadKeptFile(file) == content; });

	WriteFile(file, AsBytes("theirs"));
	fs::last_write_time(file, fs::last_write_time(file) + std::chrono::minutes(1));
	EXPECT_EQ(ReadKeptFile(file), ToBytes("theirs"));
}

TEST(Files, LeftUnfinishedByAKilledProgramGo) {
	FakePlatform platform;
	const fs::path folder = platform.folders.documents;
	if (const pid_t child = fork(); child == 0) {
		NewFile half(folder / "deep/record");
		half.Write(AsBytes("half"));
		kill(getpid(), SIGKILL);
	} else {
		waitpid(child, nullptr, 0);
	}
	WriteFile(folder / "deep/other", AsBytes("whole"));
	EXPECT_EQ(std::distance(fs::directory_iterator(folder / "deep"), {}), 2);
	RemoveUnfinished(folder);
	EXPECT_EQ(std::distance(fs::directory_iterator(folder / "deep"), {}), 1);
}

TEST(Application, IsOverriddenKeyByKey) {
	FakePlatform platform;
	const fs::path own = platform.folders.documents / "application.json", other = own.string() + ".other";
	WriteFile(own, AsBytes(R"({"info": {"CFBundleVersion": "3", "ZQAppID": 77,
		"CFBundleURLTypes": [{"CFBundleURLSchemes": ["vantrel77"]}]}, "settings": {"a.b": "1", "c": "2"}})"));
	WriteFile(other, AsBytes(R"({"settings": {"c": "3", "d": 4.5}})"));
	setenv("VANTREL_SETTINGS", other.c_str(), 1);
	const Application application(own);
	unsetenv("VANTREL_SETTINGS");
	EXPECT_EQ(application.Info("CFBundleVersion") + application.Info("ZQAppID"), "377");
	EXPECT_EQ(application.UrlSchemes(), std::vector<std::string>{"vantrel77"});
	EXPECT_EQ(application.Setting("a.b") + application.Setting("c") + application.Setting("x", "-"), "13-");
	EXPECT_EQ(application.NumberSetting("d"), 4.5);
	EXPECT_EQ(Application(fs::path(other.string() + ".missing")).Setting("c", "none"), "none");
}
