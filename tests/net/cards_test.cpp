/*
 * Checks what the game makes of the lines and answers that a server sends: cards and their growth,
 * teams, sorting, the catalogue of stages, reminders and the player's own figures. The fixture
 * first loads a small catalogue and then applies a player's record whose cards refer to it. The
 * tests then change that state behind GameServer with further tables, worlds or answers and read
 * the result back through the player, the catalogue or the notifications. The expected numbers
 * follow from the fixture's lines, so a change there touches many tests at once.
 */
#include "game/core/common.h"
#include "game/core/game_constants.h"
#include "game/core/notification_manager.h"
#include "game/core/watchdog.h"
#include "game/data/floor_lock.h"
#include "game/net/ask.h"
#include "game/net/cards.h"
#include "tests/net/services.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

// A catalogue of a few monsters and a player who owns some.
class Cards : public Services {
protected:
	Cards() {
		const auto monster = [](master::Monster monster) { return ToLine(monster); };
		GameJSON::Tables tables;
		// Monsters 1 and 2 share element and group but not the racial type; 3 differs from both in
		// all of these. Monster 2 evolves into 3 and uses up two of monster 3 for it. The last two
		// lines are malformed, and the test of the sorted catalogue expects just three kinds.
		tables.monsters = {monster({.id = 1,
							   .rarity = 2,
							   .cost = 3,
							   .racialType = 1,
							   .element = 1,
							   .bookOrder = 1,
							   .maxLevel = 99,
							   .activeSkillId = 7,
							   .mergeExp = {100, 10},
							   .hp = {100, 1000},
							   .attack = {10, 50},
							   .group = 4}),
			monster({.id = 2,
				.rarity = 5,
				.cost = 8,
				.racialType = 2,
				.element = 1,
				.bookOrder = 2,
				.maxLevel = 30,
				.mergeExp = {100, 10},
				.hp = {300, 900},
				.attack = {70, 90},
				.evolvesInto = 3,
				.materials = {3, 3},
				.group = 4}),
			monster({.id = 3,
				.rarity = 3,
				.cost = 1,
				.racialType = 8,
				.element = 5,
				.bookOrder = 3,
				.maxLevel = 1,
				.hp = {1, 1},
				.typeMark = 20}),
			"4|broken", "5||||"};
		tables.skills = {"7|5|10|8"};
		tables.teamSkills = {"1|0|race:1|2", "2|0|monsters:1,3|2", "3|0"};
		GameServer::Catalogue().LoadTables(tables);

		GameJSON::BaseJson answer;
		answer.user = {.uid = 2, .box = 5, .leader = 11};
		// Each line begins with the uid and the monster, so 13 and 14 are the two cards that 12
		// needs to evolve. The last two lines must be dropped, which leaves five cards.
		answer.cards = {"11|1|0|1|1|0", "12|2|0|1|1|0", "13|3|0|1|1|0", "14|3|0|1|1|0", "15|1|200|1|4|0|10|0",
			"0|1|0|1|1|0", "bad line"};
		answer.teams = {{{11, 12, 0, 0, 0}}};
		GameServer::ApplyUserRecord(answer);
	}

	static std::vector<int> Uids(const std::vector<CardPtr>& cards) {
		std::vector<int> uids;
		for (const CardPtr& card : cards) uids.push_back(card->uid);
		return uids;
	}
	static CardPtr Own(int uid) { return GameServer::Player().profile->cards.GetCard(uid); }
};

TEST_F(Cards, GrowByExperience) {
	Card card(1);
	EXPECT_EQ(card.Level(), 1);
	// Level 1 already has its share of the growth: 100 + 900 * 1 / 99 is 109, rounded down, and
	// level 99 reaches the full 1000.
	EXPECT_EQ(card.Stat1(), 109);
	EXPECT_EQ(card.ExpForLevel(2), 53);
	EXPECT_EQ(card.ExpForLevel(3), 209);
	// One point short of the 53 that level 2 takes; the added point reaches it exactly, and that
	// is enough.
	card.SetExp(52);
	EXPECT_EQ(card.Level(), 1);
	EXPECT_EQ(card.WithAddedExp(1).Level(), 2);
	card.SetExp(100'000'000);
	EXPECT_EQ(card.Exp(), card.MaxExp());
	EXPECT_EQ(card.Level(), 99);
	EXPECT_EQ(card.Stat1(), 1000);
	EXPECT_EQ(Card(1, 99, 1, 10).Stat1(), 1030);
	// A threshold belongs to the level that it opens, so going from level to experience and back
	// must give the same level for all 99.
	for (int level = 1; level <= 99; ++level) EXPECT_EQ(card.LevelForExp(card.ExpForLevel(level)), level);

	EXPECT_EQ(Card(999).id, 1) << "an unknown kind";
	const NormalSkill skill = Card(1, 1, 4).ActiveSkill();
	EXPECT_EQ(skill.Cooldown(), 7);
	EXPECT_EQ(NormalSkill(7, 8).Cooldown(), 5);
}

TEST_F(Cards, OfThePlayerFollowTheAnswers) {
	const PlayerState& player = GameServer::Player();
	EXPECT_EQ(player.profile->cards.Count(), 5) << "without the bad line and the card without uid";
	// Five cards in a box for five: full is not yet over the limit.
	EXPECT_FALSE(player.IsCardBoxOverLimit());
	// Monster 1 costs 3 and monster 2 costs 8.
	EXPECT_EQ(player.ActiveTeam().TotalCost(), 11);
	EXPECT_EQ(player.ActiveTeam().ElementStat2(1), Own(11)->Stat2() + Own(12)->Stat2());
	EXPECT_TRUE(Own(11)->IsProfileCard());

	EXPECT_TRUE(Own(12)->HasEvolveMaterials());
	GameJSON::BaseJson sold;
	// The list of cards stands for the whole box, so 12, 14 and 15, which it leaves out, are gone.
	sold.cards = {"11|1|0|1|1|0", "13|3|0|1|1|0"};
	GameServer::ApplyUserRecord(sold);
	EXPECT_FALSE(player.ActiveTeam().slots[1]) << "a sold card leaves its team";
	// Changes the team on this side only. The next answer still carries the teams as last saved,
	// with 11 in the lead, and must not overwrite the change; RestoreTeams then goes back to that
	// saved state.
	player.profile->teams[0].slots = {Own(13)};
	sold.teams = player.profile->savedTeams;
	GameServer::ApplyUserRecord(sold);
	EXPECT_EQ(player.ActiveTeam().Leader(), Own(13)) << "what comes meanwhile doesn't undo a change";
	player.profile->RestoreTeams();
	EXPECT_EQ(player.ActiveTeam().Leader(), Own(11)) << "the change was not saved";
	EXPECT_FALSE(Card(2).HasEvolveMaterials()) << "it takes two";
}

TEST_F(Cards, OfOthersMayComeAsALineOfTexts) {
	const RemotePlayerRecord ann({"5", "Ann", "0", "12", "3", "30", "", "77", "3", "0", "1", "2", "1"});
	EXPECT_EQ(ann.FeaturedCard()->id, 3);
	EXPECT_TRUE(ann.IsStranger());
	// The eighth text is the leader's uid. A negative number and a text that is no number both
	// mean that there is none, and then monster 1 is featured although the text after it says 3.
	for (const char* leader : {"-1", "none"}) {
		const RemotePlayerRecord bob({"6", "Bob", "0", "1", "0", "30", "", leader, "3"});
		EXPECT_EQ(bob.leaderUid, PlayerProfile::noCard);
		EXPECT_EQ(bob.FeaturedCard()->id, 1);
	}
}

TEST_F(Cards, GiveMoreToTheirLikes) {
	GameServer::Player().focusCard = Own(11);
	// Card 12 has the element and the group of the focus card, 13 has neither and stays at factor
	// 1. The value of 225 is 2.25 times the 100 from the monster's mergeExp.
	EXPECT_FLOAT_EQ(Own(12)->BonusFactor(), 2.25f);
	EXPECT_FLOAT_EQ(Own(13)->BonusFactor(), 1);
	EXPECT_EQ(Own(12)->ValueAWithBonus(), 225);
}

TEST_F(Cards, TeamSkillsApplyToThoseWhoMeetThem) {
	// The helper's leader joins the party as monster 3 beside the team's 1 and 2. His uid 12 is
	// also that of an own card, so the two must not be confused.
	GameServer::Player().SetSupport(std::make_shared<RemotePlayerRecord>(
		GameJSON::FriendRecord{.uid = 5, .leader = {.uid = 12, .monster = 3}}));
	std::map<int, std::vector<int>> monsters;
	for (const TeamSkill& skill : GameServer::Player().FindPartySkills())
		monsters[skill.id] = skill.memberIds;
	// Only monster 1 is of racial type 1, so skill 1 is missing. Skill 2 finds both monsters that
	// it names, and skill 3 sets no condition and takes all three.
	EXPECT_EQ(monsters, (std::map<int, std::vector<int>>{{2, {1, 3}}, {3, {1, 2, 3}}}));
}

TEST_F(Cards, AreSortedAndFilteredAsThePlayerLikes) {
	using enum GameServer::CardOrder;
	// Equal cards are ordered by the higher uid: by rarity 12 leads with 5, then come 14 and 13
	// with 3 each, then 15 and 11 with 2 each. TeamFirst pulls 11 and 12 to the front and leaves
	// the others in that order.
	const struct {
		SortKey key;
		GameServer::CardOrder order;
		std::vector<int> uids;
	} orders[] = {
		{SortKey::Number, Plain, {15, 11, 12, 14, 13}},     // number, newest first
		{SortKey::Rarity, Plain, {12, 14, 13, 15, 11}},     // rarity
		{SortKey::Rarity, TeamFirst, {11, 12, 14, 13, 15}}, // the leader and the team first
		{SortKey::Attack, Plain, {12, 15, 11, 14, 13}},     // attack
		{SortKey::Acquired, Plain, {11, 12, 13, 14, 15}},   // as they came
		{SortKey::SalePrice, Plain, {15, 14, 13}},          // for sale: neither in a team nor shown to others
		{SortKey::CanEvolve, Plain, {12}},                  // can evolve
	};
	for (const auto& order : orders) {
		EXPECT_EQ(Uids(GameServer::SortCards(order.key, order.order)), order.uids)
			<< Common::GetKindText(order.key);
	}
	// The mark takes 14 off the cards for sale and also out of the materials, so 12 has only one
	// of the two that it needs.
	Own(14)->SetMarked1(true);
	EXPECT_THAT(Uids(GameServer::SortCards(SortKey::SalePrice, Free)), ElementsAre(15, 13));
	EXPECT_TRUE(Own(14)->IsMarked1());
	EXPECT_FALSE(Own(12)->HasEvolveMaterials()) << "a favourite is kept";
	// Marks follow the login at once, without a new answer in between.
	ServerCall::Instance().SetLogin("3", "");
	EXPECT_FALSE(Own(14)->IsMarked1()) << "another player's cards have the same numbers";

	const auto book = GameServer::SortCatalogueCards(SortKey::Type);
	std::vector<int> kinds;
	for (const CardPtr& card : book) kinds.push_back(card->id);
	// Type 8 comes before 1 and 2, so the types are not sorted by their number.
	EXPECT_THAT(kinds, ElementsAre(3, 1, 2));
	EXPECT_EQ(GameServer::FilterCards(book, 0).size(), 3u);
	EXPECT_EQ(GameServer::FilterCards(book, 0x1).size(), 2u) << "element 1";
	// Bits of the element and of the type must both be met: monsters 1 and 2 have element 1, but
	// only the first is of type 1. A filter of 0 lets everything through.
	EXPECT_EQ(GameServer::FilterCards(book, 0x1 | 0x80).size(), 1u) << "element 1, type 1";
	EXPECT_EQ(GameServer::FilterCards(book, 0x40).at(0)->id, 3) << "type 8";
}

TEST_F(Cards, CatalogueShowsWhatThePlayersWorldNames) {
	GameCatalogue& catalogue = GameServer::Catalogue();
	const auto stage = [](int id, int area, int zone) {
		return ToLine(master::Stage{.id = id, .area = area, .music = 3, .eventZone = zone});
	};
	GameJSON::Tables tables;
	const std::string hidden =
		ToLine(master::Stage{.id = 15, .kind = int(master::StageKind::Hidden), .area = 1});
	tables.stages = {stage(11, 1, 0), stage(12, 1, 0), hidden, stage(81, 8, 5)};
	tables.adjust = {{102, 4}};
	catalogue.LoadTables(tables);
	catalogue.LoadEventZones({ToLine(master::EventZone{.id = 5, .stages = {81, 82}})});
	const auto floor = [](int id, int slot) {
		return ToLine(master::Floor{.id = id, .stage = 11, .slot = slot, .stamina = 5, .unlocked = true});
	};
	// Stage 12 is in the tables but not named here, 99 is named but has no table line; that leaves
	// 11 and 81. For the same reason event zone 5 has only 81 open of its two stages.
	catalogue.LoadWorld({.stages = {"11|1|0", "81|1|1", "99|1|0"}, .floors = {floor(101, 1), floor(102, 2)}});

	EXPECT_EQ(catalogue.stages.size(), 2u) << "a stage that is not named is not shown";
	EXPECT_EQ(catalogue.areas[1].stages.size(), 1u);
	EXPECT_EQ(catalogue.GetEventZone(5)->openStages.size(), 1u);
	EXPECT_EQ(catalogue.GetStage(11)->GetProgress(), 1);
	EXPECT_EQ(catalogue.GetFloor(101)->Music(), 3);
	// The line of floor 102 sets no locks; the 4 comes from the adjust table.
	EXPECT_EQ(catalogue.GetFloor(102)->locks, 4);

	// With the first two floors open and the third locked, the stage reports the lock of that
	// third floor as its progress.
	for (const int lock : {1, FloorLock::waitsForGuard}) {
		const std::string locked = ToLine(master::Floor{.id = 104, .stage = 11, .slot = 3, .locks = lock});
		catalogue.LoadWorld({.stages = {"11|1|0"}, .floors = {floor(101, 1), floor(103, 2), locked}});
		EXPECT_EQ(catalogue.GetStage(11)->GetProgress(), lock) << "all that are open are cleared";
	}
	// The lock is 1 in both rounds, so the unlocked flag alone decides whether stage 15 stays
	// hidden.
	for (const bool isOpen : {false, true}) {
		const std::string inside =
			ToLine(master::Floor{.id = 115, .stage = 15, .locks = 1, .unlocked = isOpen});
		catalogue.LoadWorld({.stages = {"15|1|0"}, .floors = {inside}});
		EXPECT_EQ(catalogue.GetStage(15)->kind == int(master::StageKind::Hidden), !isOpen);
	}
	// The loop above left a world that names only stage 15, and the player is about to enter 11.
	catalogue.LoadWorld({.stages = {"11|1|0"}, .floors = {floor(101, 1), floor(102, 2)}});

	PlayerState& player = GameServer::Player();
	player.SetStage(11);
	const StagePtr held = player.stage;
	player.campaign = true;
	// Half of the 5 stamina, rounded up.
	EXPECT_EQ(player.FloorCost(*catalogue.GetFloor(101)), 3);
	// Loading builds new records instead of changing the old ones. The player's pointer moves to
	// the new record through FollowTables, while the one held here still shows the stage as not
	// cleared.
	catalogue.LoadWorld({.stages = {"11|2|1"}, .floors = {floor(101, 1)}});
	player.FollowTables();
	EXPECT_TRUE(player.stage->IsCleared());
	EXPECT_FALSE(held->IsCleared()) << "who holds the old record keeps it";
}

TEST_F(Cards, EventsAreAnnouncedToWhoeverMayGoThere) {
	GameCatalogue& catalogue = GameServer::Catalogue();
	GameJSON::Tables tables;
	tables.stages = {ToLine(master::Stage{.id = 81, .area = 8, .eventZone = 5}),
		ToLine(master::Stage{.id = 82, .area = 8, .eventZone = 6})};
	catalogue.LoadTables(tables);
	const int now = Common::GetServerUnixTime(), day = 24 * 3600;
	catalogue.LoadEventZones({ToLine(master::EventZone{.id = 5, .start = now + day, .stages = {81}}),
		ToLine(master::EventZone{.id = 6, .start = now - day, .stages = {82}})});
	NotificationManager& notifications = NotificationManager::Instance();
	notifications.Clear();
	GameServer::ApplyWorld({.stages = {"81|1|1", "82|1|1"}});
	ASSERT_EQ(notifications.Scheduled().size(), 1u) << "the other one has begun";
	const int told = notifications.Scheduled()[0].fireTime;
	// The reminder may come later than the event begins, but not earlier, and not before 9 in the
	// morning: for a start at 3 it has to wait until 9 or later.
	EXPECT_GE(told, now + day);
	EXPECT_GE(Watchdog::FromUnixSeconds(told).tm_hour, 9);
	GameServer::ApplyWorld({.stages = {"82|1|1"}});
	EXPECT_TRUE(notifications.Scheduled().empty()) << "gone with the event";
}

TEST_F(Cards, NobodyIsRemindedOfStaminaThatIsFullAlready) {
	NotificationManager& notifications = NotificationManager::Instance();
	notifications.Clear();
	std::tm noon = Watchdog::FromUnixSeconds(int(platform.clock.now));
	noon.tm_hour = 12; // at night nobody is reminded of anything
	platform.clock.now = double(std::mktime(&noon));
	GameJSON::BaseJson answer{.user = GameServer::Player().profile->user};
	answer.user->staminaMax = answer.user->stamina + 2;
	// Read after the clock was set to noon, so both times below count from there. Two points are
	// missing: counted from now - time they are complete this very second and nothing is
	// scheduled; with 60 seconds left there is one reminder.
	const int time = 2 * GameServer::Player().secondsPerPoint, now = Common::GetServerUnixTime();
	for (const int since : {now - time, now - time + 60}) {
		answer.user->staminaTime = since;
		GameServer::ApplyUserRecord(answer);
		EXPECT_EQ(notifications.Scheduled().size(), since + time > now ? 1u : 0u);
	}
}

TEST_F(Cards, PlayerKnowsHisLevelAndStamina) {
	GameJSON::BaseJson answer;
	// Level 2 begins at 10 experience, so 15 is 5 into it. The 650 seconds since staminaTime are
	// enough for the two missing points, and 399 friend points come out as 1 because the rest is
	// dropped.
	answer.user = {.uid = 2,
		.level = 2,
		.exp = 15,
		.diamonds = 4,
		.diamondsExact = false,
		.friendPoints = 399,
		.staminaTime = static_cast<int>(platform.clock.now) - 650,
		.stamina = 48,
		.staminaMax = 50};
	GameServer::ApplyUserRecord(answer);
	const OwnPlayerRecord& profile = *GameServer::Player().profile;
	EXPECT_EQ(profile.ExperienceIntoLevel(), 5);
	EXPECT_EQ(profile.ExperienceForLevel(), 15);
	EXPECT_EQ(profile.Diamonds(), 34);
	EXPECT_EQ(profile.DrawPoints(), 1);
	EXPECT_EQ(profile.StaminaNow(), 50);
	platform.clock.now += 100000;
	EXPECT_EQ(profile.StaminaNow(), 50) << "never above the maximum";

	// This line of texts ends with the leader, so there is none for his monster.
	const RemotePlayerRecord nobody({"7", "Ann", "0", "3", "1", "9", "0", "-1"});
	EXPECT_EQ(nobody.leaderUid, PlayerProfile::noCard);
	EXPECT_EQ(nobody.FeaturedCard()->id, 1);
}

TEST(PlayerLevels, MeetTheKnownMilestones) {
	const auto& levels = master::PlayerLevels();
	// Stops the test if the table is short, because the last milestone reads entry 519; level 1 is
	// entry 0.
	ASSERT_EQ(levels.size(), 520u);
	const std::pair<int, int> known[] = {{1, 0}, {2, 10}, {10, 396}, {50, 62605}, {99, 510949}, {100, 526866},
		{200, 4327055}, {300, 14852899}, {400, 36003699}, {520, 81040229}};
	for (const auto& [level, experience] : known) EXPECT_EQ(levels[level - 1], experience) << level;
}
