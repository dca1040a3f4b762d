#include "platform/fake.h"

#include <gtest/gtest.h>
#include <thread>

TEST(Pasteboard, HoldsOneItemThatOthersCanTake) {
	FakePlatform platform;
	Pasteboard board = platform.pasteboards.Named("com.app/../board");
	EXPECT_FALSE(board.Get("text"));
	EXPECT_TRUE(board.Set("text", AsBytes("first")));
	EXPECT_TRUE(board.Set("picture", {}));
	EXPECT_FALSE(board.Get("text"));
	EXPECT_EQ(platform.pasteboards.Named("com.app/../board").Get("picture"), Bytes());
	EXPECT_FALSE(platform.pasteboards.Named("other").Get("picture"));
	EXPECT_FALSE(platform.pasteboards.General().Get("picture"));

	EXPECT_TRUE(board.Remove("text")); // another type: stays
	EXPECT_TRUE(board.Get("picture"));
	EXPECT_TRUE(board.Remove("picture"));
	EXPECT_FALSE(board.Get("picture"));
	EXPECT_FALSE(board.Set("text", Bytes(33 << 20)));
}

TEST(Pasteboard, LosesNoChangeMadeAtTheSameTime) {
	FakePlatform platform;
	const auto add = [&] {
		for (int i = 0; i < 20; ++i) {
			platform.pasteboards.General().Update("list", [](std::optional<Bytes> item) {
				Bytes list = std::move(item).value_or(Bytes());
				list.push_back(std::byte(1));
				return list;
			});
		}
	};
	std::thread other(add);
	add();
	other.join();
	EXPECT_EQ(platform.pasteboards.General().Get("list")->size(), 40u);
}
