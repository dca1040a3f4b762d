/*
 * Plays the card screens as a user would, with a client that talks to a test server: it presses
 * what can be read, waits for screens and messages, and compares cards and coins with what was
 * announced. Begin has to come first; it writes the wanted cards into the server's state and
 * restarts the game so that the client loads them. Some tests change coins, limits or cards in the
 * client's own copy, of which the server learns nothing, to bring up a certain message. Faults
 * added to the server stand for refusals and lost answers.
 */
#include "game/cards/card_work.h"
#include "game/core/common.h"
#include "game/core/local_settings.h"
#include "game/data/requests/friends.h"
#include "game/net/cards.h"
#include "game/net/friends.h"
#include "game/ui/card_use.h"
#include "game/ui/dialogs/message_dialog_service.h"
#include "game/ui/framework/grid_list_screen.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/game_main.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/widgets/card_cell.h"
#include "game/ui/widgets/filter_panel.h"
#include "game/ui/widgets/item_revealer.h"
#include "game/ui/widgets/reward_icon.h"
#include "tests/net/test_client.h"
#include "tests/net/test_server.h"
#include "tests/road/somebody.h"
#include "tests/temporary_folder.h"

#include <gmock/gmock.h>

namespace {

// Looked up anew on each call, so it also fits after the game has restarted and loaded the player
// again.
const OwnPlayerRecord& Me() { return *GameServer::Player().profile; }

// A player with his first team and a few spare monsters, who only touches what he sees.
class Cards : public testing::Test {
protected:
	explicit Cards(Display display = Display::None) : player(data.path, server->Address(), display) {}

	static constexpr int hero = 1; // the uid of his first monster, which is monster 1

	// The spare cards' uids count from 100.
	void Begin(const std::vector<GameJSON::CardRecord>& spare, int coins = 20'000) {
		// The map has to be reached before the state is read, since the spare cards are added to
		// the player as the server knows him by then.
		ASSERT_TRUE(player.Plays([&] { return player.Screen() == ScreenId::AreaMap; })) << player.Dialog();
		Json state = server.ReadPlayer();
		int uid = 100;
		for (GameJSON::CardRecord card : spare) {
			card.uid = uid++;
			// Only the level is fixed; exp stays as the test gave it, so a card written at level 1
			// can still have 833 experience to lose.
			card.level = 1;
			Json line = ToJson(card);
			// Set separately from ToJson, so that the boost is sure to be in the line.
			line["boost"] = card.boost;
			state["cards"].push_back(line);
		}
		state["coins"] = coins;
		server.WritePlayer(state);
		GoHomeAnew();
	}

	// He has been on these floors before.
	void Clear(const std::vector<int>& floors) {
		Json state = server.ReadPlayer();
		// Replaces the whole list: floors cleared earlier no longer count unless they are named
		// again.
		state["cleared_floors"]["ids"] = floors;
		server.WritePlayer(state);
		GoHomeAnew();
	}

	// Makes the client drop its copy and load the server's. A failed ASSERT ends only this helper
	// and not the test that called it, as gtest's fatal checks return from the current function.
	void GoHomeAnew() {
		GameMain::RestartGame();
		// Gives the restart time to leave the old map; otherwise the wait below could be met by
		// the screen it started from.
		player.Run(1);
		ASSERT_TRUE(player.Plays([&] { return player.Screen() == ScreenId::AreaMap; })) << player.Dialog();
		ASSERT_TRUE(player.Reaches(ScreenId::AreaMap));
	}

	CardPtr Own(int uid) { return Me().cards.GetCard(uid); }

	void Press(std::string_view what) {
		// Leaves time for a screen or box that is still moving in, since the tap needs its target
		// in place.
		player.Run(0.8f);
		EXPECT_TRUE(player.Tap(what)) << what << " on " << player.Screen() << player.Dialog();
	}
	void PressTo(std::string_view what, int screen) {
		Press(what);
		ASSERT_TRUE(player.Reaches(screen)) << what << " leads to " << player.Screen() << player.Dialog();
	}
	// From the card box to the screen with the hero's materials, the first spare monster among them.
	void ChooseMaterial() {
		PressTo("menu 3", ScreenId::CardList);
		// The screen stays the same, but a tap on a card now chooses who grows instead of opening
		// the card's menu.
		PressTo("Power up", ScreenId::CardList);
		TapCard(hero);
		ASSERT_TRUE(player.Reaches(ScreenId::PowerUp));
		PressTo("ui/card_cell", ScreenId::CardPick);
		TapCard(100);
		PressTo("Take these", ScreenId::PowerUp);
	}
	// Waiting has a message box of its own.
	void Reads(std::string_view text) {
		ASSERT_TRUE(player.Until([&] { return player.Dialog().find(text) != std::string::npos; }))
			<< text << player.Dialog();
	}
	void TapCard(int uid) {
		player.Run(0.8f);
		for (const BoxCollider* box : player.engine.world.colliders) {
			const auto* cell = box->Object().Get<CardCell>();
			// A cell may be hidden or hold no card, so the card is tested before its uid is read.
			if (!cell || !box->Object().IsActiveInTree() || !cell->Data().card ||
				cell->Data().card->uid != uid)
				continue;
			const Vec3 middle = box->WorldBounds().centre;
			// World y runs upward and screen y downward, hence the sign. Returning here also ends
			// the walk over the colliders, which the tap may change.
			return player.Tap(Vec2(middle.x, -middle.y));
		}
		ADD_FAILURE() << "no card " << uid << " on " << player.Screen();
	}

	// The order matters: player is built from the server's address and the folder's path, and is
	// destroyed before both.
	TestServer server;
	TemporaryFolder data;
	Somebody player;
};

class CardPictures : public Cards {
protected:
	// Draws offscreen, so that Shoot has a picture to keep.
	CardPictures() : Cards(Display::Offscreen) {}
};

} // namespace

// Refused once, and once the answer is lost: it is paid once, and the numbers are those that were shown.
TEST_F(Cards, PowerUpOnTheWayFromTheMapAndHomeAgain) {
	Begin({{.monster = 1, .boost = 3}, {.monster = 56}});
	ChooseMaterial();
	// A copy, because the merge changes the hero's card and the plan must go on describing it as
	// it was.
	const Card before = *Own(hero);
	const MergePlan plan(before, {Own(100)});
	EXPECT_GT(plan.result.Level(), before.Level());
	int& event = GameServer::Player().profile->user.boost;
	// Ends with 0, so that no event is left on for the merge that follows.
	for (const int kind : {2, 1, 0}) {
		event = kind;
		EXPECT_EQ(2 * Own(100)->ValueAWithBonus(), MergePlan(before, {Own(100), Own(100)}).gain)
			<< "as is told below each";
	}

	server->faults.Add({.kind = Fault::Code, .path = "card/merge", .code = ResultCode::Refused});
	Press("Power up");
	Reads("Not powered up");
	Press("OK");
	ASSERT_TRUE(player.Reaches(ScreenId::PowerUp));
	EXPECT_EQ(Me().user.coins, 20'000);

	// Two lost answers bring up the message. However often the merge is sent, the coins may fall
	// by its price only once.
	server->faults.Add({.kind = Fault::Drop, .path = "card/merge", .times = 2});
	Press("Power up");
	Reads("No answer");
	Press("Try again");
	ASSERT_TRUE(player.Reaches(ScreenId::PowerUpResult)) << player.Dialog();
	EXPECT_EQ(Me().user.coins, 20'000 - plan.price);
	EXPECT_EQ(Own(100), nullptr);
	EXPECT_EQ(Own(hero)->Exp(), plan.result.Exp());
	// The card used up was the same monster with a boost of 3, which passes to the hero.
	EXPECT_EQ(Own(hero)->boosts, 3);
	EXPECT_EQ(Own(hero)->Stat1(), plan.result.Stat1());

	player.Run(0.5f);
	// The reference follows the running screen while usual keeps the first value, so a held finger
	// can be measured as three times the pace. It may be read only as long as this screen lives.
	const float& pace = ScreenManager::CurrentScreen()->Time().scale;
	const float usual = pace;
	EXPECT_GT(usual, 1) << "he likes quick shows";
	player.Press(Vec2(320, 400));
	player.Run(0.1f);
	EXPECT_FLOAT_EQ(pace, 3 * usual);
	player.Release(Vec2(320, 400));
	player.Run(0.1f);
	EXPECT_FLOAT_EQ(pace, usual);
	player.Back();              // ends the show …
	player.Tap(Vec2(320, 400)); // … and this the counting
	player.Run(0.2f);
	PressTo("Monster box", ScreenId::CardList);
	player.Back();
	EXPECT_TRUE(player.Reaches(ScreenId::AreaMap));
}

TEST_F(Cards, TellWhatIsMoreThanAMonsterCanTake) {
	Begin({{.monster = 16}});
	// One point short of the maximum, so only 1 of the gain counts: a gain of 500 would lose 499.
	Own(hero)->SetExp(Own(hero)->MaxExp() - 1);
	const int lost = MergePlan(*Own(hero), {Own(100)}).gain - 1;
	ChooseMaterial();
	const std::string told = GameText::Format("merge_too_much", {{"lost", Common::FormatNumber(lost)}});
	const auto reads = [](std::string_view begin) {
		const auto labels = ScreenManager::CurrentScreen()->Object().GetInTree<TextLabel>();
		return std::ranges::any_of(labels, [&](auto* label) { return label->Text().starts_with(begin); });
	};
	EXPECT_TRUE(reads(told));
	PressTo("ui/card_cell", ScreenId::CardPick);
	// The choice of materials shows the one point that still fits, not the full gain.
	EXPECT_TRUE(reads("1 of 5: +1 experience"));
}

// He gives up although the server has done it, and asks for it once more.
TEST_F(Cards, EvolveOnceHoweverOftenItIsAsked) {
	Begin({{.monster = 56}, {.monster = 56}, {.monster = 1}, {.monster = 26}, {.monster = 57}});
	PressTo("menu 3", ScreenId::CardList);
	const auto labels = ScreenManager::CurrentScreen()->Object().GetInTree<TextLabel>();
	EXPECT_EQ(std::ranges::count(labels, "Evolve", &TextLabel::Text), 3);
	TapCard(hero);
	PressTo("Evolve", ScreenId::Evolution);
	// The evolved card and the price are worked out beforehand, because afterwards Own(hero) is
	// another monster with other values.
	const Card next = CardWork::Evolved(*Own(hero));
	const int price = Own(hero)->EvolveValue();
	const auto isNew = [](const auto* label) { return label->Text().ends_with("New skills"); };
	EXPECT_TRUE(std::ranges::any_of(ScreenManager::CurrentScreen()->Object().GetInTree<TextLabel>(), isNew));

	Press("Evolve");
	Reads("has room for that");
	Reads("the " + Own(100)->Name() + " that " + Own(103)->Name() + " needs"); // another of his kind
	player.Run(0.8f);
	player.Back();
	player.Run(0.8f);
	// Stores 1 as the limit and keeps the old value in one step. It is put back before the real
	// request is made.
	const int limit = std::exchange(const_cast<GameJSON::UserRecord&>(Me().user).cost, 1);
	Press("Evolve");
	Reads("and 1 is the limit");
	Press("No");
	const_cast<GameJSON::UserRecord&>(Me().user).cost = limit;
	EXPECT_EQ(Me().user.coins, 20'000);

	server->faults.Add({.kind = Fault::Drop, .path = "card/evolve", .times = 2});
	Press("Evolve");
	Press("Yes");
	Reads("No answer");
	Press("Back");
	ASSERT_TRUE(player.Reaches(ScreenId::Evolution)) << player.Dialog();
	Press("Evolve");
	// What he reads depends on whether he has heard by now that it was done.
	const auto isSettled = [&] {
		return Own(hero)->id == next.id || player.Dialog().starts_with("Not evolved") ||
			   player.Screen() == ScreenId::EvolutionResult;
	};
	ASSERT_TRUE(player.Plays(isSettled)) << player.Screen() << player.Dialog();
	// Loading again makes the last checks read what the server has kept, not what the client
	// believes.
	GoHomeAnew();
	EXPECT_EQ(Own(hero)->id, next.id);
	EXPECT_EQ(Own(hero)->Stat2(), next.Stat2());
	EXPECT_EQ(Me().user.coins, 20'000 - price);
	// Five spare cards and the team's five make ten, and the evolution has used up the two of
	// number 56.
	EXPECT_EQ(Me().cards.Count(), 8);
}

TEST_F(Cards, LeadToWhereAMissingOneLives) {
	// Without spare cards both of the hero's materials are missing, so the screen has to show the
	// way to them.
	Begin({});
	Clear({101, 102});
	const FloorPtr home = GameServer::Catalogue().FindHome(Own(hero)->materials.front());
	ASSERT_TRUE(home);
	PressTo("menu 3", ScreenId::CardList);
	TapCard(hero);
	PressTo("Evolve", ScreenId::Evolution);
	const auto labels = ScreenManager::CurrentScreen()->Object().GetInTree<TextLabel>();
	const auto tells = [&](const std::string& what) {
		return std::ranges::any_of(
			labels, [&](auto* label) { return label->Text().find(what) != std::string::npos; });
	};
	EXPECT_TRUE(tells("Missing: 2 × " + Monster(Own(hero)->materials.front()).Name()));
	EXPECT_TRUE(tells("The Salt Coast, " + home->GetStage()->Name()));
	PressTo("way", ScreenId::FloorSelect);
	EXPECT_EQ(GameServer::Player().stage, home->GetStage());
	EXPECT_TRUE(player.Tap(home->Name()));
}

TEST_F(Cards, AskBeforeSomethingRareIsUsedUpAndSayWhyOthersCannotBe) {
	Begin({{.monster = 3}}, 100);
	ChooseMaterial();
	Press("Power up");
	player.Run(0.5f);
	Reads("Too few coins");
	Press("OK");
	player.Run(0.5f);
	// Only the client has these coins; the server still counts 100. That is enough here, as the
	// answer No ends it before the merge.
	const_cast<GameJSON::UserRecord&>(Me().user).coins = 20'000;
	Press("Power up");
	player.Run(0.5f);
	Reads("rare");
	Press("No");
	EXPECT_NE(Own(100), nullptr);

	PressTo("ui/card_cell", ScreenId::CardPick);
	TapCard(2);
	player.Run(0.5f);
	Reads("In a team");
	Press("OK");
	player.Run(0.5f);
	// The team's card was not added, so the one chosen earlier is still alone.
	EXPECT_EQ(GameServer::Player().Of<CardWork>().Materials().size(), 1u);

	// Leaves the hero alone in the client's box, with nothing to feed him.
	std::erase_if(
		GameServer::Player().profile->cards.cards, [](const auto& card) { return card.first != hero; });
	ScreenManager::ChangeScreen(ScreenId::CardPick);
	Reads("your only monster");
	PressTo("OK", ScreenId::PowerUp);
}

TEST_F(Cards, AreUsedUpByNoHandInAHurryUnasked) {
	Begin({{.monster = 66}});
	ChooseMaterial();
	// The hasty round touches the screen 0.3 before the button and must be asked; the calm one
	// goes straight through. Tap is called directly because Press would first wait 0.8 and end the
	// haste.
	for (const bool isHasty : {true, false}) {
		player.Run(1);
		if (isHasty) player.Tap(Vec2(320, 30));
		player.Run(0.3f);
		EXPECT_TRUE(player.Tap("Power up"));
		if (isHasty) {
			Reads("This uses up");
			Press("No");
		}
	}
	EXPECT_TRUE(player.Reaches(ScreenId::PowerUpResult));
}

TEST_F(Cards, AreOfferedByHowLittleTheyAreMissed) {
	Begin({{.monster = 16, .exp = 833}, {.monster = 16}, {.monster = 66}});
	PressTo("menu 3", ScreenId::CardList);
	PressTo("Power up", ScreenId::CardList);
	TapCard(hero);
	ASSERT_TRUE(player.Reaches(ScreenId::PowerUp));
	PressTo("ui/card_cell", ScreenId::CardPick);
	std::vector<int> uids;
	// The hero and his team are shown but cannot be given, so only selectable cells are compared.
	for (const CardCell* cell : dynamic_cast<GridListScreen&>(*ScreenManager::CurrentScreen()).Cells())
		if (cell->selectable) uids.push_back(cell->Data().card->uid);
	EXPECT_EQ(uids, (std::vector{102, 101, 100})) << "a bun, a new one, one that has grown";

	TapCard(100);
	PressTo("Take these", ScreenId::PowerUp);
	Press("Power up");
	Reads("833 experience would be lost");
	Press("No");
	EXPECT_NE(Own(100), nullptr);
}

TEST_F(Cards, SayWhatTheyAreFor) {
	// Uids follow the order of this list: 103 is the only 16, 104 and 105 are the pair of 20, 106
	// and 107 the pair of 136, 108 is a grown 18, 109 a fresh one, and 110 the same monster as the
	// hero.
	Begin({{.monster = 61}, {.monster = 17}, {.monster = 66}, {.monster = 16}, {.monster = 20},
		{.monster = 20}, {.monster = 136}, {.monster = 136}, {.monster = 18, .exp = 833}, {.monster = 18},
		{.monster = 1}});
	const struct {
		int monster;
		CardUse use;
	} cases[] = {
		{1, CardUse::Fighting}, {56, CardUse::Evolution}, {66, CardUse::PowerUp}, {136, CardUse::Sale}};
	for (const auto& [monster, use] : cases) EXPECT_EQ(UseOf(Card(monster)), use) << monster;
	EXPECT_EQ(CardWork::DearOnes({Own(100), Own(101), Own(102)}), (std::vector{Own(100), Own(101)}));
	EXPECT_EQ(CardWork::WhyDear({}), "") << "most sales";
	EXPECT_TRUE(CardWork::IsDear(*Own(103))) << "however common, it is the only one";
	EXPECT_FALSE(CardWork::IsDear(*Own(104))) << "there is another";
	GameServer::Player().profile->teams[0].slots[4] = Own(103); // of less rarity than the others
	EXPECT_FALSE(CardWork::IsDear(*Own(110))) << "who has two may feed one, whoever else fights";
	EXPECT_EQ(CardWork::DearOnes({Own(104), Own(105)}).size(), 2) << "they go together";
	// Each row holds the cards given and the start of the sentence expected. The pair of 136
	// brings 1,000 coins each; giving 108 and 109 together would leave no 18 at all.
	const struct {
		std::vector<CardPtr> given;
		const char* why;
	} reasons[] = {{{Own(100)}, "You have no other"}, {{Own(104), Own(105)}, "No "},
		{{Own(106), Own(107)}, "2 of them are there to be sold: they bring 2,000 coins."},
		{{Own(109), Own(108)},
			"You would miss 2: they are the only ones you have, or already grown."}};
	for (const auto& [given, why] : reasons) EXPECT_THAT(CardWork::WhyDear(given), testing::StartsWith(why));
}

// Its order for another card would show nothing, it has learned all, and somebody needs what it is given.
TEST_F(Cards, AreNotWastedUnasked) {
	Begin({{.monster = 16, .exp = 1'000'000'000}, {.monster = 56}, {.monster = 56}});
	LocalSettings::Instance().materialSort = int(SortKey::SameSkill);
	PressTo("menu 3", ScreenId::CardList);
	PressTo("Power up", ScreenId::CardList);
	// This time the card with full experience is to grow, and the hero matters only as the one who
	// needs number 56.
	TapCard(100);
	ASSERT_TRUE(player.Reaches(ScreenId::PowerUp));
	PressTo("ui/card_cell", ScreenId::CardPick);
	TapCard(101);
	PressTo("Take these", ScreenId::PowerUp);
	Press("Power up");
	Reads("already knows all");
	Reads("the " + Own(101)->Name() + " that " + Own(hero)->Name() + " needs"); // in the same question
	Press("No");
	player.Run(0.5f);
	EXPECT_EQ(player.Screen(), int(ScreenId::PowerUp));
	EXPECT_NE(Own(101), nullptr);

	PressTo("menu 3", ScreenId::CardList);
	Press("Power up");
	// Leaves the list while it still asks who is to grow.
	PressTo("menu 4", ScreenId::Shop);
	ScreenManager::ChangeScreen(ScreenId::CardList);
	ASSERT_TRUE(player.Reaches(ScreenId::CardList));
	PressTo("Sell monsters", ScreenId::CardSelect); // the question who grows ended as he left
}

TEST_F(Cards, KeepOrderAndFilterOfTheirList) {
	Begin({{.monster = 56}});
	PressTo("menu 3", ScreenId::CardList);
	Press("Sort: Level");
	Press("Attack");
	Press("Filter");
	// Makes the mask 1. Once the other four elements are added below, it falls back to 0.
	Press("Water");
	Press("Done");
	player.Run(0.5f);
	player.Back();
	ASSERT_TRUE(player.Reaches(ScreenId::AreaMap));
	PressTo("menu 3", ScreenId::CardList);
	EXPECT_TRUE(player.Tap("Sort: Attack"));
	EXPECT_EQ(FilterPanel::GetMask(), 1);
	EXPECT_TRUE(ScreenManager::CurrentScreen()->infoBar->label->Text().starts_with("Shown:"));
	player.Back();

	Press("Filter");
	for (const char* element : {"Fire", "Wood", "Light", "Darkness"}) Press(element);
	EXPECT_EQ(FilterPanel::GetMask(), 0) << "all elements are as good as none";
	for (const char* race : {"Demon", "Machine", "Beast", "Fairy", "Warrior"}) Press(race);
	const int five = FilterPanel::GetMask();
	Press("Dragon");
	EXPECT_EQ(FilterPanel::GetMask(), five) << "no more than five";

	// The filter panel is still open at this point, so the later Back also shows that no leftover
	// panel takes the key for itself.
	ScreenManager::ChangeScreen(ScreenId::Books);
	ASSERT_TRUE(player.Reaches(ScreenId::Books));
	PressTo("book 2", ScreenId::MonsterBook);
	EXPECT_EQ(FilterPanel::GetMask(), 2);
	player.Back();
	ASSERT_TRUE(player.Reaches(ScreenId::Books)) << "the open filter has gone with its screen";
	EXPECT_EQ(FilterPanel::GetMask(), five) << "a book is no filter of his cards";
}

TEST_F(Cards, AreSoldInTheCardBox) {
	Begin({{.monster = 56}, {.monster = 56}, {.monster = 138}, {.monster = 58}});
	PressTo("menu 3", ScreenId::CardList);
	PressTo("Sell monsters", ScreenId::CardSelect);
	TapCard(100);
	TapCard(103);
	Press("Sell");
	Reads("Others need them");
	Press("No");
	// No has kept the choice as it was, so this tap takes 103 out again before 102 comes in.
	TapCard(103);
	TapCard(102);
	// Summed up before the sale, while both cards can still be asked for their value; afterwards
	// Own finds neither.
	const int coins = Me().user.coins + Own(100)->ValueB() + Own(102)->ValueB();
	Press("Sell");
	Reads("needs it to evolve");
	PressTo("Yes", ScreenId::CardList); // a rare one that is there to be sold needs no second question
	EXPECT_EQ(Own(100), nullptr);
	EXPECT_NE(Own(101), nullptr);
	EXPECT_EQ(Me().user.coins, coins);
}

TEST_F(Cards, AndOtherRewardsSayWhatTheyAre) {
	Begin({{.monster = 56}});
	GameObject& root = *UiCamera::RootTransform();
	RewardIcon::Create(
		root, {.name = "A start", .description = "For coming back.", .kind = 2, .count = 500}, 320, 400);
	Press("A start");
	Reads("For coming back.");
	player.Run(0.4f);
	player.Tap(Vec2(320, 700));
	player.Run(0.5f);

	int closed = 0;
	// The handlers add different amounts, so 101 means that each ran once; 201 or 102 would show
	// one of them running twice.
	MessageDialogService::ShowError([&] { closed += 100; });
	MessageDialogService::ShowReward(MessageDialogService::Coins, 500, [&] { ++closed; });
	player.Run(1);
	player.Tap(Vec2(320, 700));
	player.Run(1);
	EXPECT_EQ(closed, 101) << "the new message took the place of the old, for which somebody waits as well";
}

TEST_F(Cards, AreCelebratedUntilBackIsPressed) {
	Begin({{.monster = 56}});
	PressTo("menu 3", ScreenId::CardList);
	const BgmPlayer& music = SoundManager::Bgm();
	const auto celebrate = [&] {
		PopEffect::Show(ScreenManager::CurrentScreen()->Object(), PopEffect::Maximum, "Highest level!", "");
		player.Run(2);
		// The music is turned down while the effect is shown, so its volume tells whether the
		// effect has ended.
		EXPECT_LT(music.Volume(), music.Level());
	};
	celebrate();
	player.Back();
	player.Run(2);
	EXPECT_EQ(player.Screen(), ScreenId::CardList);
	EXPECT_FLOAT_EQ(music.Volume(), music.Level());
	celebrate();
	ScreenManager::ChangeScreen(ScreenId::MonsterBook);
	ASSERT_TRUE(player.Reaches(ScreenId::MonsterBook));
	player.Run(2);
	EXPECT_FLOAT_EQ(music.Volume(), music.Level()) << "nobody closed it";
	// Back has to reach the screen itself again, not an effect that still waits for it.
	player.Back();
	EXPECT_TRUE(player.Until([&] { return player.Screen() != ScreenId::MonsterBook; }));
}

// One view of a card at a time, whatever is touched on it, and it keeps the screen below from answering.
TEST_F(Cards, ShowTheirDetailsOnce) {
	Begin({{.monster = 56}});
	PressTo("menu 3", ScreenId::CardList);
	TapCard(hero);
	Press("Details");
	player.Run(0.1f); // it still grows
	// Counts the colliders named "white" directly below an ItemRevealView, which gives one for
	// each open view.
	const auto views = [&] {
		int count = 0;
		for (const BoxCollider* box : player.engine.world.colliders)
			count += box->Object().Parent() && box->Object().Parent()->Get<ItemRevealView>() != nullptr &&
					 box->Object().Name() == "white";
		return count;
	};
	EXPECT_EQ(views(), 1);
	player.Run(1);
	EXPECT_TRUE(player.Tap("Its story"));
	player.Run(0.2f);
	EXPECT_TRUE(player.Tap("Its strength"));
	player.Tap(Vec2(89, 614)); // he reads with his finger
	player.Run(1);
	EXPECT_EQ(views(), 1);
	player.Tap(Vec2(89, 200)); // beside it
	player.Run(1);
	EXPECT_EQ(views(), 0);

	Press("Details");
	player.Back(); // while it still grows
	player.Run(0.5f);
	EXPECT_EQ(views(), 0);
	EXPECT_EQ(player.Screen(), int(ScreenId::CardList));
}

TEST(CardMessages, ReachTheFriendsOfWhoLikesToTell) {
	TestServer server;
	TemporaryFolder data;
	TestClient client(data.path, server->Address());
	ASSERT_TRUE(client.Login());
	RawClient bob(server->Address(), "bob");
	bob.Login();
	ASSERT_EQ(bob.Ask(request::FriendAdd{{GameServer::UserId()}}).code, 1);
	const auto accept = [&](auto done, auto failed) {
		GameServer::AcceptFriendRequest(std::stoi(bob.uid), done, failed);
	};
	ASSERT_EQ(client.Run(accept).done, 1);

	const Card card = *Me().teams[0].Leader();
	const auto tell = [&](int monster) {
		// Returns how often done was called. That says only that the call ended well, also when
		// nothing was passed on; heard asks the friend's side for that.
		return client.Run([&](auto done, auto) { GameServer::SendCardMessage(done, card.uid, monster); })
			.done;
	};
	const auto heard = [&] {
		const auto friends = bob.Ask(request::FriendList{}).data->players;
		const auto me = std::ranges::find(friends, GameServer::UserId(), &GameJSON::FriendRecord::uid);
		// Somebody missing from the list reads "no friend", so an empty text can only mean that
		// there is no news of him.
		return me == friends.end() ? "no friend" : me->text;
	};
	LocalSettings::Instance().shareCards = false;
	EXPECT_EQ(tell(card.id), 1);
	EXPECT_EQ(heard(), "");
	LocalSettings::Instance().shareCards = true;
	EXPECT_EQ(tell(card.id + 1), 1) << "he has no such card";
	EXPECT_EQ(heard(), "");
	EXPECT_EQ(tell(card.id), 1);
	EXPECT_EQ(heard(), "monster_name_" + std::to_string(card.id));
	// Moves the server's clock on by eight days, so that the message expires without any waiting.
	server.clock.now += 8 * 24 * 3600;
	EXPECT_EQ(heard(), "") << "that is no news any more";
}

// Pictures of all that moves or needs a choice first, to look at.
TEST_F(CardPictures, LookGood) {
	// Cards 100 and 102 are fed to the hero. Cards 101 and 103, both of number 56, must be left
	// over for his evolution at the end.
	Begin({{.monster = 2, .boost = 3}, {.monster = 56}, {.monster = 17}, {.monster = 56}, {.monster = 61}});
	// Lets the game run on before each picture: a short time catches a show halfway, a long one
	// its end.
	const auto shoot = [&](const char* name, float after = 0.8f) {
		player.Run(after);
		player.Shoot(name);
	};
	PressTo("menu 3", ScreenId::CardList);
	TapCard(hero);
	shoot("menu");
	Press("Details");
	shoot("details");
	Press("Its story");
	shoot("story");
	player.Back(); // to its numbers
	player.Run(0.5f);
	player.Back();
	player.Run(0.5f);
	player.Back();
	Press("Filter");
	Press("Water");
	Press("Fire");
	shoot("filter");
	Press("Done");
	shoot("filtered");
	Press("Filter");
	Press("Show all");
	Press("Done");
	TapCard(100);
	PressTo("Evolve", ScreenId::Evolution);
	shoot("evolution_missing");
	player.Back();
	ASSERT_TRUE(player.Reaches(ScreenId::CardList));
	player.Back();
	ASSERT_TRUE(player.Reaches(ScreenId::AreaMap));
	ChooseMaterial();
	PressTo("ui/card_cell", ScreenId::CardPick);
	TapCard(102); // rare, but there to be sold
	shoot("pick");
	GameServer::Player().profile->user.boost = 2; // as on some days
	PressTo("Take these", ScreenId::PowerUp);
	shoot("power_up");
	Press("Power up");
	Press("Yes"); // he has no other of these
	ASSERT_TRUE(player.Reaches(ScreenId::PowerUpResult)) << player.Dialog();
	for (const char* name : {"merge_1", "merge_2", "merge_3", "merge_4", "merge_5"}) shoot(name, 0.5f);
	shoot("merge_end", 12);
	PressTo("Monster box", ScreenId::CardList);
	TapCard(hero);
	// Changed in the client only, and before the evolution screen opens, so that the screen is
	// built with it.
	GameServer::Player().profile->cards.GetCard(hero)->skillLevel = 3;
	PressTo("Evolve", ScreenId::Evolution);
	shoot("evolution");
	Press("Evolve");
	shoot("evolve_ask");
	Press("Yes");
	ASSERT_TRUE(player.Reaches(ScreenId::EvolutionResult)) << player.Dialog();
	for (const char* name : {"evolve_1", "evolve_2", "evolve_3", "evolve_4", "evolve_5"}) shoot(name, 0.4f);
	shoot("evolve_end", 5);
}
