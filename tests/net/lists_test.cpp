/*
 * Checks small pieces of the client's data handling: lists that arrive as text lines, the text
 * form of switched entries, array helpers, a registry and the receivers of engine messages. Tests
 * built on Services run against a fake platform, where a posted message is looked for only after
 * platform.Turn(). The others need just the values that they make.
 */
#include "game/battle/rules/battle_entry_registry.h"
#include "game/bridge/spare_receivers.h"
#include "game/core/arrays.h"
#include "game/data/entry_list.h"
#include "game/net/client_report.h"
#include "game/net/server_lists.h"
#include "tests/net/services.h"

class Lists : public Services {};

TEST_F(Lists, OfLinesAreReplacedWhole) {
	auto& lists = GameServer::Player().Of<ServerLists>();
	int told = 0;
	const Connection counting = lists.changed.Connect([&] { ++told; });
	GameServer::LoadFirstLines({"1|a", "2"});
	const std::vector<std::string> second{"x|"};
	GameServer::LoadSecondLines(&second);
	EXPECT_EQ(lists.first, (std::vector<ServerLists::Line>{{"1", "a"}, {"2"}}));
	EXPECT_EQ(lists.second, (std::vector<ServerLists::Line>{{"x", ""}}));
	GameServer::LoadSecondLines(nullptr);
	GameServer::LoadFirstLines({});
	EXPECT_TRUE(lists.first.empty() && lists.second.empty());
	// Four loads but three signals, so a listener can't count on one signal for each load.
	EXPECT_EQ(told, 3);
}

TEST(EntryList, ReadsWhatItWrites) {
	const std::vector<SwitchedEntry> entries{{3, {true, false, true}}, {12, {false, true, false}}};
	EXPECT_EQ(WriteEntries(entries), "3|1|0|1,12|0|1|0");
	EXPECT_EQ(ReadEntries(WriteEntries(entries)), entries);
	EXPECT_TRUE(ReadEntries(WriteEntries({})).empty());
	// An entry is a type and three switches. These have a switch too few, a type that is no
	// number, and an empty entry after the last comma.
	for (const char* wrong : {"3|1|0", "x|1|0|1", "3|1|0|1,"})
		EXPECT_THROW(ReadEntries(wrong), std::invalid_argument) << wrong;
}

TEST(EntryList, SetsWhatItIsAppliedTo) {
	EntryListAssetA a{.type = 5};
	// All twelve start as true, so the zeros below prove that the defaults also switch things off.
	a.settings.fill(true);
	a.ApplyTypeDefaults();
	EXPECT_EQ(a.settings, (std::array<bool, 12>{0, 0, 0, 0, 0, 1, 1, 1, 1, 0, 0, 1}));
	const int slots[][3]{{0, 1, 0}, {3, 7, 2}, {7, 6, 6}, {8, 1, 0}, {9, 1, 8}, {-1, 1, 0}}; // type, A, B
	for (const auto& [type, slotA, slotB] : slots) {
		EXPECT_EQ((EntryListAssetA{.type = type}.SelectedSlot()), slotA) << type;
		EXPECT_EQ((EntryListAssetB{.type = type}.SelectedSlot()), slotB) << type;
	}
	const SwitchedEntry entry{4, {false, true, true}};
	EXPECT_EQ(entry.ApplyTo(a).SelectedSlot(), 4);
	// The defaults of type 5 had switched number 8 on; applying the entry must clear it.
	EXPECT_FALSE(a.settings[8]);
	EntryListAssetB b;
	EXPECT_TRUE(entry.ApplyTo(b).settings[2]);
	EXPECT_EQ(b.second, 2);
}

TEST(Arrays, KeepTheirLengthWhenSqueezed) {
	std::vector list{1, 2, 3, 4};
	Arrays::Squeeze(list, 9, 1);
	// The new value goes in at index 1 and the last one, 4, falls off. Index 4 equals the length
	// and is refused.
	EXPECT_EQ(list, (std::vector{1, 9, 2, 3}));
	EXPECT_THROW(Arrays::Squeeze(list, 9, 4), std::out_of_range);
	EXPECT_EQ(Arrays::Part(list, 1, 2), (std::vector{9, 2}));
	EXPECT_THROW(Arrays::Part(list, 3, 2), std::out_of_range);
	// Both nines go: the one just added and the one that Squeeze had left in the list.
	EXPECT_EQ(Arrays::Without(Arrays::With(list, 9), 9), (std::vector{1, 2, 3}));
}

TEST(BattleEntryRegistry, KeepsTheFirstValues) {
	// Both elements are 0, so the registry must tell them apart by identity, not by value.
	const int things[2]{};
	BattleEntryRegistry<int> registry;
	registry.Register(things[0], 1, 2);
	registry.Register(things[1], 3, 4);
	registry.Register(things[0], 5, 6);
	ASSERT_EQ(registry.All().size(), 2);
	EXPECT_EQ(registry.All()[0].second, 2);
	registry.Clear();
	EXPECT_TRUE(registry.All().empty());
}

class Receivers : public Services {};

TEST_F(Receivers, CallOnceWithWhatCame) {
	SpareReceivers receivers(engine);
	std::vector<std::pair<int, int>> pairs;
	const auto send = [&](const char* method, const char* text) {
		// Set anew for each text because a call uses it up: eight posts make four pairs, and
		// unreadable texts give 0 and 0.
		receivers.onPair = [&](int a, int b) { pairs.emplace_back(a, b); };
		engine.PostMessage("CallbackReceiver", method, text);
		engine.PostMessage("CallbackReceiver", method, text); // nobody waits any more
		platform.Turn();
	};
	for (const char* text : {"3|4", "3|4|5", "3|x", ""}) send("Pair", text);
	EXPECT_EQ(pairs, (std::vector<std::pair<int, int>>{{3, 4}, {0, 0}, {0, 0}, {0, 0}}));
	int done = 0;
	const Connection counting = GameServer::DoneCallback().Connect([&] { ++done; });
	send("Done", "");
	EXPECT_EQ(pairs.size(), 4);
	EXPECT_EQ(done, 2);
	engine.PostMessage("LogReceiver", "Code", "12");
	platform.Turn();
	EXPECT_EQ(receivers.lastCode, 12);
}
