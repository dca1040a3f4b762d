#include "platform/log.h"

#include <gtest/gtest.h>
#include <string>
#include <vector>

TEST(Log, RepeatsOnlyWhatMayRepeat) {
	std::vector<std::string> lines;
	SetLogListener([&](std::string_view line) { lines.emplace_back(line); });
	for (int i = 0; i < 2; ++i) {
		Log("no sound device");
		LogOnce("missing picture: cloud");
	}
	SetLogListener({});
	Log("nobody listens");
	EXPECT_EQ(
		lines, (std::vector<std::string>{"no sound device", "missing picture: cloud", "no sound device"}));
}
