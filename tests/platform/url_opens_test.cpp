/*
 * Checks how URLs leave for other applications and how they arrive from a second start of this
 * one. The desktop test registers a shell script as the handler of "peer", then plays that second
 * start itself with HandOverUrl and CallToFront, while DesktopUrlOpens takes the calls and raises
 * "opened" as the loop turns. The environment must be set before any of this, as it leads the
 * desktop's lookup to the test's folder.
 */
#include "platform/desktop_entry.h"
#include "platform/desktop_url_opens.h"
#include "platform/fake.h"
#include "tests/temporary_folder.h"

#include <cstdlib>
#include <gtest/gtest.h>
#include <thread>

namespace {

bool Waited(const std::function<bool()>& isDone) {
	// Gives up after 500 rounds of 10 ms, about five seconds.
	for (int i = 0; i < 500 && !isDone(); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(10));
	return isDone();
}

} // namespace

TEST(UrlOpens, FindSchemesAndRefuseWhatIsNoUrl) {
	const std::pair<const char*, const char*> cases[] = {{"Vantrel12://x", "vantrel12"},
		{"a+b.c-d:", "a+b.c-d"}, {"://x", ""}, {"no scheme: x", ""}, {"", ""}, {"-a:", ""}};
	for (const auto& [url, scheme] : cases) EXPECT_EQ(SchemeOf(url), scheme) << url;

	EXPECT_TRUE(IsFitToOpen("game://\xE4\xBD\xA0"));
	// Refused are bytes that aren't UTF-8, a line break, and a length above 64 KiB; the 60,000
	// letters further down still pass.
	for (const std::string& url :
		{std::string("game://\xFF"), std::string("game://a\nb"), "game://" + std::string(64 << 10, 'x')})
		EXPECT_FALSE(IsFitToOpen(url));
}

// The desktop's own files lie in a folder of the test.
TEST(DesktopUrlOpens, ReachOtherApplicationsAndAreReached) {
	const TemporaryFolder folder;
	setenv("XDG_DATA_HOME", folder.path.c_str(), 1);
	setenv("XDG_CONFIG_HOME", folder.path.c_str(), 1);
	const auto answer = folder.path / "answer";
	const auto script = folder.path / "peer.sh";
	WriteFile(script, AsBytes("printf %s \"$1\" > " + answer.string()));
	const std::string entry =
		"[Desktop Entry]\nType=Application\nName=Peer\nExec=/bin/sh " + script.string() + " %u\n";
	WriteFile(folder.path / "applications/peer.desktop", AsBytes(entry));
	WriteFile(folder.path / "mimeapps.list",
		AsBytes("[Default Applications]\nx-scheme-handler/peer=peer.desktop\n"));

	const Application application(
		Json{{"info", {{"CFBundleIdentifier", "test.game"}, {"CFBundleDisplayName", "Game"},
						  {"CFBundleURLTypes", {{{"CFBundleURLSchemes", {"Vantrel12"}}}}}}}});
	const auto data = folder.path / std::string(120, 'd'); // longer than an address may be
	std::filesystem::create_directories(data);
	const Clock clock;
	Loop loop(clock);
	std::vector<std::string> seen;
	{
		DesktopUrlOpens urls(loop, application, data);
		const Connection opened = urls.opened.Connect([&](const std::string& url) { seen.push_back(url); });
		EXPECT_TRUE(urls.CanOpen("PEER://hello"));
		EXPECT_TRUE(urls.CanOpen("vantrel12://"));
		EXPECT_FALSE(urls.CanOpen("stranger://") || urls.Open("stranger://"));

		EXPECT_TRUE(urls.Open("PEER://hello?$(x)&\"y\""));
		// The script gets the URL as one argument. Had a shell read it on the way, $(x) and the
		// quotes would have changed.
		EXPECT_TRUE(Waited([&] { return ReadTextFile(answer) == "PEER://hello?$(x)&\"y\""; }));

		const std::string longUrl = "vantrel12://" + std::string(60'000, 'x');
		EXPECT_TRUE(HandOverUrl(data, "VANTREL12://back?a=b"));
		EXPECT_TRUE(HandOverUrl(data, longUrl));
		EXPECT_TRUE(HandOverUrl(data, "stranger://x")); // taken, and dropped
		EXPECT_TRUE(CallToFront(data));
		EXPECT_TRUE(Waited([&] {
			loop.Turn();
			return seen.size() == 3;
		}));
		// The empty string comes from CallToFront, and the URL of a foreign scheme has left no
		// trace.
		EXPECT_EQ(seen, (std::vector<std::string>{"VANTREL12://back?a=b", longUrl, ""}));
	}
	// With the receiver destroyed there is nobody to take a URL, and the caller learns so.
	EXPECT_FALSE(HandOverUrl(data, "vantrel12://nobody"));
	EXPECT_FALSE(CallToFront(data));
}
