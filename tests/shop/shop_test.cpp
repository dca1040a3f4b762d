/*
 * Buys diamonds, draws, stamina and box space through the game's own buttons, against a test
 * server that can be told to fail. Play sets the server up and opens the game; Press and Reach
 * then walk the screens, and User and the text of the dialog tell what came of it. Purchases are
 * checked against numbers noted beforehand. To test a restart, the player is destroyed and the
 * game opened again on the same data folder, so whatever was left unfinished has to come from
 * there or from the server.
 */
#include "game/core/prefs_store.h"
#include "game/net/game_server.h"
#include "game/net/server_call.h"
#include "tests/road/screen_walk.h"

namespace {

// A reference into the live profile. "const auto before = User()" makes a copy that stays as it
// was; a kept reference would change along with the purchases.
const GameJSON::UserRecord& User() { return GameServer::Player().profile->user; }

class Shop : public ScreenWalk {
protected:
	// The settings have to stand before Restart, and the server has to run before Open. After
	// player.reset() it may be called again: the folder is the same, so the same player comes back
	// and his diamonds can be counted on.
	void Play(bool rich = false) {
		if (rich) server.settings.richCards = 30;
		// With what it sells.
		server.settings.application = Application(ResourceFolder() / "application.json");
		server.Restart();
		Open(data.path);
	}
};

constexpr const char *smallPack = "6 diamonds", *largePack = "30 diamonds";

} // namespace

TEST_F(Shop, SellsDiamondsForPlayMoney) {
	Play();
	const int diamonds = User().diamonds;
	Press({"menu 4"});
	Reach(ScreenId::Shop);
	Press({"Diamonds"});
	Reach(ScreenId::Diamonds);
	Press({"menu 1"});
	Reach(ScreenId::AreaMap);
	EXPECT_FALSE(GameServer::Player().returnAction) << "nothing leads him back to the shop later";
	Press({"menu 4", "Diamonds", largePack});
	EXPECT_TRUE(Reads("30 diamonds, and 2 for free")) << player->Dialog();
	// "No" drops the large pack, so only the 6 of the small one may arrive.
	Press({"No", smallPack, "Yes"});
	ASSERT_TRUE(player->Until([&] { return User().diamonds == diamonds + 6; })) << player->Dialog();
	EXPECT_TRUE(Reads("Now you have")) << player->Dialog();
	Press({"OK"});
	Reach(ScreenId::Diamonds); // for more, if he likes
	player->Back();
	Reach(ScreenId::Shop);
	player->Back();
	Reach(ScreenId::AreaMap);
}

TEST_F(Shop, HasAPackForTheWeekend) {
	constexpr const char* passingPack = "35 diamonds";
	Play(true);
	Press({"menu 4", "Diamonds"});
	Reach(ScreenId::Diamonds);
	EXPECT_FALSE(player->Tap(passingPack)) << "on a Tuesday";
	// Three days, 259200 seconds, make a Friday of the Tuesday.
	server.clock.now += 3 * 24 * 3600;
	// He leaves the screen by way of the rewards and opens it again, so that it is built under the
	// new date.
	Press({"menu 5", "Rewards", "menu 4", "Diamonds", passingPack});
	EXPECT_TRUE(Reads("35 diamonds, and 15 for free")) << player->Dialog();
}

TEST_F(Shop, GoesOnWithWhatHeLackedTheDiamondsFor) {
	Play();
	ServerCall::Instance().limits.repetition = 0; // two purchases within a moment of the real clock
	Press({"menu 4", "Lucky draws", "Ten monsters"});
	EXPECT_TRUE(Reads("You need 20 diamonds more")) << player->Dialog();
	Press({"Yes"});
	Reach(ScreenId::Diamonds);
	player->Back(); // he thinks it over
	// Coming back without a purchase must not bring up the question about the draw again.
	Reach(ScreenId::Offers);
	EXPECT_EQ(player->Dialog(), "");
	// He lacks 20 and buys 6, so the draw that is resumed after the purchase still lacks 14.
	Press({"Ten monsters", "Yes", smallPack, "Yes", "OK"});
	Reach(ScreenId::Offers);
	EXPECT_TRUE(Reads("You need 14 diamonds more")) << player->Dialog();
	// 30 and 2 for free make 32, more than the 14 that he lacks. So this time the resumed draw
	// asks its usual question instead of asking for diamonds.
	Press({"Yes", largePack, "Yes", "OK"});
	Reach(ScreenId::Offers);
	EXPECT_TRUE(Reads("10 monsters")) << player->Dialog();
	Press({"offer_no_question_many", "Yes"});
	Reach(ScreenId::DrawMachine);
	player->Run(1);
	player->Back(); // enough of the show
	// He has ticked that he wants no question, but he can't pay for this draw. So he is led to the
	// diamonds, and the draw asks once more after the purchase, without offering the tick again.
	Press({"Draw 10 more", "Yes", "120 diamonds", "Yes", "OK"});
	Reach(ScreenId::DrawMachine);
	EXPECT_TRUE(Reads("10 monsters")) << "he said yes to diamonds only";
	EXPECT_FALSE(player->Tap("offer_no_question_many")) << "he has ticked that already";
}

// Paid for, but nobody heard whether the server handed it over: that is cleared up at the next start, once.
TEST_F(Shop, FinishesAnInterruptedPurchaseAtTheNextStart) {
	Play();
	const int diamonds = User().diamonds;
	Press({"menu 4", "Diamonds", smallPack});
	// Added only now, when the purchase is already chosen, and for a thousand requests, so that a
	// repeated one fails as well until Clear is called.
	server->faults.Add({.path = "pay/provide", .times = 1000});
	Press({"Yes"});
	EXPECT_TRUE(Reads("on their way")) << player->Dialog();
	Press({"OK"});
	Reach(ScreenId::Diamonds);
	// The game has to end before the fault does. Otherwise it could still fetch the diamonds while
	// running, and the test would say nothing about the next start.
	player.reset();
	server->faults.Clear();
	Play();
	ASSERT_TRUE(player->Until([&] { return User().diamonds == diamonds + 6; }));
	// Time for a second delivery, if there were one: the number would then be 12 higher instead of
	// 6.
	Settle();
	EXPECT_EQ(User().diamonds, diamonds + 6);
}

// He paid, and the payment server won't hand the diamonds over: he reads so, and finds the number again.
TEST_F(Shop, TellsOfAPurchaseThatIsRefusedForGood) {
	Play();
	Press({"menu 4", "Diamonds", smallPack});
	// This fault answers with a code, and the player reads something else for it than in the test
	// before: a refusal, not diamonds that are on their way.
	server->faults.Add({.kind = Fault::Code, .path = "pay/provide", .times = 1000, .code = 7});
	Press({"Yes"});
	EXPECT_TRUE(Reads("won't hand over")) << player->Dialog();
	// Kept to compare word for word, so that the number he reads later is the one he was told
	// first.
	const std::string told = player->Dialog();
	Press({"OK"});
	Reach(ScreenId::Diamonds);
	player.reset();
	// With the fault gone, the text that he finds below can't come from a new refusal: the game
	// must have kept it.
	server->faults.Clear();
	Play();
	EXPECT_EQ(player->Dialog(), "") << "he knows";
	Press({"menu 4", "Diamonds", "Paid, but refused"});
	EXPECT_TRUE(Reads("won't hand over"));
	EXPECT_EQ(player->Dialog(), told);
}

// On a device where somebody else has bought before.
TEST_F(Shop, SellsDiamondsToWhoeverComesByMail) {
	Play();
	const int uid = User().uid, diamonds = User().diamonds;
	Press({"menu 6", "Account", "Secure your progress"});
	Reach(ScreenId::AccountForm);
	Type("account_address_hint", "ann@example.com");
	Type("account_password_hint", "123456");
	Press({"OK", "Yes", "OK"});
	Reach(ScreenId::LoginChoice);
	player.reset();

	// A second data folder stands for a second device: the game finds no login there and starts
	// with a new player.
	const TemporaryFolder other;
	Open(other.path);
	const int stranger = User().uid;
	ASSERT_NE(stranger, uid);
	Press({"menu 4", "Diamonds", smallPack, "Yes", "OK", "menu 6", "Account", "Log in to another account"});
	Reach(ScreenId::AccountLogin);
	Type("account_address_hint", "ann@example.com");
	Type("account_password_hint", "123456");
	Press({"OK", "Yes", "OK"});
	// Both conditions are needed, since the stranger has stood on the map too, with another uid.
	const auto isBack = [&] { return player->Screen() == ScreenId::AreaMap && User().uid == uid; };
	ASSERT_TRUE(player->Plays(isBack)) << player->Dialog();
	// The 6 diamonds that the stranger bought stay with the stranger.
	EXPECT_EQ(User().diamonds, diamonds);
	Press({"menu 4", "Diamonds", smallPack, "Yes"});
	ASSERT_TRUE(player->Until([&] { return User().diamonds == diamonds + 6; })) << player->Dialog();
	Press({"OK", smallPack});
	server->faults.Add({.path = "pay/provide", .times = 1000});
	Press({"Yes"});
	EXPECT_TRUE(Reads("on their way")) << player->Dialog();
	player.reset();
	server->faults.Clear();
	Open(other.path);
	// 12 are the 6 that were delivered at once and the 6 of the interrupted purchase, which has to
	// reach the account that paid, not the one that used this device first.
	EXPECT_TRUE(player->Until([&] { return User().diamonds == diamonds + 12; }));
	EXPECT_EQ(User().uid, uid);
}

TEST_F(Shop, SellsStaminaPlacesAndDrawsToARichPlayer) {
	Play(true);
	const auto before = User();
	const int cards = GameServer::Player().profile->cards.Count();
	Press({"menu 4"});
	Reach(ScreenId::Shop);
	Press({"Full stamina"});
	EXPECT_TRUE(Reads("Stamina full")) << player->Dialog(); // nothing to pay for
	Press({"OK", "A larger monster box", "OK", "Yes"});
	ASSERT_TRUE(player->Until([&] { return User().box == before.box + 5; })) << player->Dialog();
	ASSERT_TRUE(player->Reaches(ScreenId::Shop));
	player->Run(0.6f);
	// A finger that taps twice must not order again or open anything, now that the box is closed.
	player->Tap(Vec2(200, 554)); // where "Yes" was
	player->Run(0.3f);
	ASSERT_EQ(player->Dialog(), "");
	Settle();

	Press({"Lucky draws"});
	Reach(ScreenId::Offers);
	Press({"One monster", "offer_no_question", "Yes"});
	Reach(ScreenId::DrawMachine);
	EXPECT_EQ(GameServer::Player().profile->cards.Count(), cards + 1);
	player->Run(1);
	player->Back(); // enough of the show
	// Without a question now, wherever he draws, and also if the game was killed since.
	PrefsStore::Instance().Load();
	Press({"Draw 1 more"});
	ASSERT_TRUE(player->Until([&] { return GameServer::Player().profile->cards.Count() == cards + 2; }));
	Reach(ScreenId::DrawMachine);
	player->Run(1);
	player->Back();
	Press({"menu 4", "Lucky draws"});
	player->Run(2.1f); // else he is asked: his finger hasn't moved
	Press({"One monster"});
	Reach(ScreenId::DrawMachine);
	EXPECT_EQ(GameServer::Player().profile->cards.Count(), cards + 3);
	// 1 for the larger box and three draws; the stamina was full and cost nothing.
	EXPECT_EQ(User().diamonds, before.diamonds - 1 - 3 * GameServer::Player().prices.draw);
	player->Run(1);
	player->Back();
	// The first Back ends the show, the second leaves the machine.
	player->Back();
	Reach(ScreenId::Offers);
	// "draw_question" takes the earlier tick back, so the draw asks again.
	Press({"To the draw machine", "draw_question", "5"}); // a star draw
	EXPECT_TRUE(Reads("Draw 1 monster?")) << "he wants to be asked again";
}

// Whoever can't pay for going on buys diamonds without leaving the battle.
TEST_F(Shop, LeadsBackIntoTheBattle) {
	Play();
	ASSERT_TRUE(player->Plays([&] { return player->FreeBattle() != nullptr; })) << player->Dialog();
	// Kept to see later that the same battle goes on and not a new one.
	const Battle* battle = player->FreeBattle();
	// Only the game's own number is set to 0, not the server's. That is why the wait after the
	// purchase is for more than 6 and not for exactly 6.
	GameServer::Player().profile->user.diamonds = 0;
	BattleScene::Current()->battle->rules.DamageTeamDirect(-1e6f);
	ASSERT_TRUE(player->Until([&] { return !player->Dialog().empty(); }));
	player->Run(0.5f);
	Press({"Get diamonds"});
	Reach(ScreenId::Diamonds);
	// Unlike the draw, the lost battle has to ask again when he comes back without diamonds, as it
	// can't go on without an answer.
	player->Back(); // he thinks it over
	ASSERT_TRUE(player->Until([&] { return !player->Dialog().empty(); }));
	Press({"Get diamonds"});
	Reach(ScreenId::Diamonds);
	Press({smallPack, "Yes"});
	ASSERT_TRUE(player->Until([&] { return User().diamonds > 6; })) << player->Dialog();
	Press({"OK", "Go on"});
	ASSERT_TRUE(player->Until([&] { return player->FreeBattle() == battle; })) << player->Dialog();
	EXPECT_EQ(battle->team.hp, battle->team.maxHp);
}

// Whatever happens to a request, the player is told, pays nothing that he doesn't get, and can go on.
TEST_F(Shop, TakesAServerThatIsSlowRefusesOrIsGone) {
	Play(true);
	Press({"menu 4"});
	Reach(ScreenId::Shop);
	const auto buyDiamonds = [&] { Press({"Diamonds", smallPack, "Yes"}); };
	const auto before = User();
	const int cards = GameServer::Player().profile->cards.Count();
	const auto& prices = GameServer::Player().prices;

	Insists({"A larger monster box", "OK", "Yes"}, "box/expand", "did not take your order");
	ASSERT_TRUE(player->Until([&] { return User().box == before.box + 5; })) << player->Dialog();
	Reach(ScreenId::Shop);
	Press({"Lucky draws"});
	Insists({"One monster", "Yes"}, "draw/", "would not start");
	Reach(ScreenId::DrawMachine);
	// One box and one draw are paid for, however often the requests had to be sent.
	EXPECT_EQ(User().diamonds, before.diamonds - prices.box - prices.draw);
	player->Run(1);
	player->Back();
	Press({"menu 3", "Sell monsters", "ui/card_cell"}); // stays chosen
	Insists({"Sell", "Yes"}, "card/sell", "could not take these monsters");
	// One monster drawn and one sold make the count that he began with.
	ASSERT_TRUE(player->Until([&] { return GameServer::Player().profile->cards.Count() == cards; }));
	Press({"menu 4"});
	Reach(ScreenId::Shop);

	// "pay/" covers every request of a payment, not just the delivery as "pay/provide" does.
	server->faults.Add({.path = "pay/", .times = 1000});
	buyDiamonds();
	Press({"OK"});
	Reach(ScreenId::Diamonds);
	server->faults.Clear();

	// Now nobody answers at all. There must still be a message that "OK" closes, and a way back to
	// the shop.
	server.Stop();
	Press({smallPack, "Yes", "OK"});
	Reach(ScreenId::Diamonds);
	player->Back();
	Reach(ScreenId::Shop);
	server.Restart();
	player->Back();
	Reach(ScreenId::AreaMap);
}

TEST_F(Shop, BringsThePresentThatHeWishesFor) {
	Play();
	Press({"menu 4", "Daily reward", "Collect waiting rewards"});
	Reach(ScreenId::Rewards);
	player->Back();
	Reach(ScreenId::PresentChoice);
	Press({"When do they come?", "OK", "Coins", "No", "Friend points", "Yes"});
	Reach(ScreenId::Presents);
	// A reference, so its size follows the game; count keeps the old size.
	const auto& rewards = GameServer::Player().rewards;
	const std::size_t count = rewards.size();
	ASSERT_GT(count, 0u); // today's came before he had a wish
	// "No" must leave the present where it is, so that the second try still finds it and just one
	// goes.
	Press({"row/offer", "No", "row/offer", "Yes"});
	ASSERT_TRUE(player->Until([&] { return rewards.size() == count - 1; })) << player->Dialog();
	player->Run(2);
	player->Tap(Vec2(320, 900)); // away with the picture of it

	server.clock.now += 24 * 3600;
	Press({"menu 4", "Daily reward", "Friend points", "Yes"});
	Reach(ScreenId::Presents);
	ASSERT_FALSE(rewards.empty());
	EXPECT_EQ(rewards.back().kind, GameJSON::Rewards::FriendPoints);
	Press({"Choose again", "Coins", "Yes"});
	Reach(ScreenId::Presents);
	Press({"Your choice for tomorrow"});
	// Opened from the presents, the choice leads back to them, and only then to the shop.
	Reach(ScreenId::PresentChoice);
	player->Back();
	Reach(ScreenId::Presents);
	player->Back();
	Reach(ScreenId::Shop);
}
