/*
 * Plays the card draw from outside, as touches on labels of the running game, against a test
 * server that can refuse or lose requests. The fixture walks home and on to the draw machine
 * before each test body, and the helpers press, wait for a question, pull the handle and look for
 * labels on the current screen. Some tests pay for a draw through the server; others put drawn
 * cards straight into the player's state and open the machine again, so that they know which cards
 * appear. Results are checked on the screen and in the client's own profile.
 */
#include "game/core/common.h"
#include "game/net/game_server.h"
#include "game/ui/card_box.h"
#include "game/ui/dialogs/dialog_builder.h"
#include "game/ui/framework/grid_list_screen.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/game_main.h"
#include "game/ui/lucky_draw.h"
#include "tests/net/test_server.h"
#include "tests/road/somebody.h"
#include "tests/temporary_folder.h"

#include <gtest/gtest.h>

namespace {

// Looks the profile up at every call, so a check sees the current one even after a restart. There
// has to be a profile by then.
const OwnPlayerRecord& Me() { return *GameServer::Player().profile; }

// A new player with a thousand friend points, thirty diamonds and five cards in front of the draw machine.
class Draws : public testing::Test {
protected:
	// No display by default; a test that takes pictures asks for another one.
	explicit Draws(Display display = Display::None) : player(data.path, server->Address(), display) {}

	void SetUp() override {
		GoHome();
		Open(ScreenId::DrawMachine);
	}
	void GoHome() {
		ASSERT_TRUE(player.Plays([&] { return player.Screen() == ScreenId::AreaMap; })) << player.Dialog();
		ASSERT_TRUE(player.Reaches(ScreenId::AreaMap));
	}
	void Open(int screen) {
		ScreenManager::ChangeScreen(screen);
		ASSERT_TRUE(player.Reaches(screen));
	}
	// Lets 0.6 seconds pass first, so that a screen or question that has just come up can take the
	// touch. A missed touch is reported, but the test goes on.
	void Press(std::string_view what) {
		player.Run(0.6f);
		EXPECT_TRUE(player.Tap(what)) << what << " on " << player.Screen() << player.Dialog();
	}
	void PressUntilAsked(std::string_view what, std::string_view question) {
		Press(what);
		const auto isAsked = [&] { return player.Dialog().find(question) != std::string::npos; };
		ASSERT_TRUE(player.Until(isAsked)) << what << ": " << player.Dialog();
	}
	// The cards are in the box already; the machine only shows them.
	void WaitForCards(int count) {
		// Counts the whole box, not the draw: after one card from a box of five, wait for 6.
		ASSERT_TRUE(player.Until([&] { return Me().cards.Count() == count; })) << player.Dialog();
		ASSERT_TRUE(player.Reaches(ScreenId::DrawMachine));
	}
	void PullHandle(float way) {
		constexpr Vec2 handle{320, 314};
		player.Press(handle);
		// The finger moves 20 at a time with a short pause, so the game sees a drag and not a
		// jump. A way of 0 still gives one step, and 140 gives eight.
		for (float y = 0; y <= way; y += 20) {
			player.Drag(handle + Vec2(0, y));
			player.Run(0.03f);
		}
		player.Release(handle + Vec2(0, way));
	}
	// The label must be active and its whole text must match: "5" isn't found in "Draw 5 more".
	// Without a current screen the answer is false.
	bool Shows(std::string_view text) {
		const ScreenBase* screen = ScreenManager::CurrentScreen();
		const auto labels = screen ? screen->Object().GetInTree<TextLabel>() : std::vector<TextLabel*>();
		return std::ranges::any_of(labels, [&](const TextLabel* label) {
			return label->Object().IsActiveInTree() && label->Text() == text;
		});
	}

	// The order matters: the player is built from the server's address and the folder's path, so
	// both are declared before him and outlive him.
	TestServer server;
	TemporaryFolder data;
	Somebody player;
};

class DrawPictures : public Draws {
protected:
	DrawPictures() : Draws(Display::Offscreen) {}
};

} // namespace

TEST_F(Draws, ShowOneCardAndThenManyToWhoPullsTheHandle) {
	const std::vector<int> before = GameServer::Player().ownedKinds;
	PressUntilAsked("Draw 1", "200 friend points");
	Press("Yes");
	WaitForCards(6);
	EXPECT_EQ(Me().user.friendPoints, 800);
	// The last entry of the box is taken for the card just drawn. It is copied, so the later draw
	// can't change what is compared.
	const Card drawn = *Me().cards.cards.rbegin()->second;
	PullHandle(0); // a touch is enough
	ASSERT_TRUE(player.Until([&] { return Shows("Draw 1 more"); }));
	EXPECT_TRUE(Shows(drawn.Name()));
	// "New!" must be there exactly when the kind wasn't owned before the draw, whichever card luck
	// gave.
	EXPECT_EQ(Shows("New!"), !std::ranges::count(before, drawn.id));
	EXPECT_EQ(ScreenManager::CurrentScreen()->Time().scale, 1);

	player.Back(); // to the offers
	player.Run(1);
	ASSERT_TRUE(player.Reaches(ScreenId::DrawMachine));
	PressUntilAsked("Draw 6", "30 diamonds");
	Press("Yes");
	WaitForCards(12);
	EXPECT_EQ(Me().Diamonds(), 0);
	PullHandle(140);
	ASSERT_TRUE(player.Until([&] { return Shows("Draw 6 more"); })) << "nobody has to touch anything";
	PressUntilAsked("Draw 6 more", "Too few diamonds");
	Press("No");
	Press("Monster box");
	ASSERT_TRUE(player.Reaches(ScreenId::CardList));

	// They are in the book, and new there until they are read about.
	std::set<int> kinds;
	// A set, because the book counts kinds: two cards of one monster are one entry.
	for (const auto& [uid, card] : Me().cards.cards) kinds.insert(card->id);
	Open(ScreenId::MonsterBook);
	EXPECT_TRUE(Shows("of 159 found"));
	EXPECT_TRUE(Shows(std::to_string(kinds.size())));
	// Asks the screen again at each use instead of keeping a cell. The cast on the null pointer is
	// needed because both returns of a lambda must have the same type.
	const auto pageOf = [&](int monster) {
		for (CardCell* cell : dynamic_cast<GridListScreen*>(ScreenManager::CurrentScreen())->Cells())
			if (cell->Data().card && cell->Data().card->id == monster) return cell;
		return static_cast<CardCell*>(nullptr);
	};
	const int first = before.front();
	ASSERT_TRUE(pageOf(first));
	EXPECT_TRUE(pageOf(first)->cardView->badge->IsEnabled());
	// Heights are negative going down the screen, while a touch counts them as positive, hence the
	// minus in the tap.
	const Vec3 place = pageOf(first)->cardView->Object().Position();
	player.Tap(Vec2(place.x, -place.y));
	player.Run(1);
	EXPECT_TRUE(player.Tap("Close"));
	player.Run(1);
	EXPECT_FALSE(pageOf(first)->cardView->badge->IsEnabled());
}

TEST_F(Draws, CostNothingWhenRefusedAndOnceWhenTheAnswerIsLost) {
	server->faults.Add({.kind = Fault::Code, .path = "draw/friend/many", .code = ResultCode::Refused});
	PressUntilAsked("Draw 5", "friend points");
	PressUntilAsked("Yes", "Nothing was paid");
	Press("OK");
	ASSERT_TRUE(player.Reaches(ScreenId::DrawMachine));
	EXPECT_EQ(Me().user.friendPoints, 1000);
	EXPECT_EQ(Me().cards.Count(), 5);

	// Both the refusal before and the lost answers here concern the same request, but only the
	// refusal must leave points and cards as they were.
	server->faults.Add({.kind = Fault::Drop, .path = "draw/friend/many", .times = 2});
	PressUntilAsked("Draw 5", "friend points");
	PressUntilAsked("Yes", "No answer");
	ASSERT_TRUE(player.Plays([] { return Me().cards.Count() == 10; })) << "he tries again and again";
	ASSERT_TRUE(player.Reaches(ScreenId::DrawMachine));
	// Five cards at 200 points use up the 1000 exactly once; the ten cards above rule out a second
	// draw.
	EXPECT_EQ(Me().user.friendPoints, 0);
	const auto skip = std::ranges::find_if(player.engine.world.colliders,
		[](const BoxCollider* box) { return box->Object().Name() == "draw_skip"; });
	// Noted while the skip button is there, so that the same spot can be touched once the show is
	// over.
	const Vec3 place = (*skip)->WorldBounds().centre;
	Press("Skip");
	player.Run(1);
	EXPECT_TRUE(Shows("Draw 5 more"));
	player.Tap(Vec2(place.x, -place.y));
	player.Run(1);
	EXPECT_EQ(player.Screen(), int(ScreenId::DrawMachine)) << "who skips too late";
	EXPECT_TRUE(Shows("Draw 5 more"));
}

TEST_F(Draws, SayWhatIsMissingBeforeAnythingIsSent) {
	Json state = server.ReadPlayer();
	state["box"] = 6;
	state["diamonds"] = 3;
	server.WritePlayer(state);
	// The client has already loaded the old state; it has to start again to see what was written.
	// With 3 diamonds and a price of 5, 2 are missing, and five cards in a box of 6 leave one
	// place.
	GameMain::RestartGame();
	player.Run(1);
	GoHome();
	Open(ScreenId::DrawMachine);
	EXPECT_TRUE(Shows("2 missing"));
	PressUntilAsked("Draw 5", "free places for 1 monster.");
	Press("Yes");
	ASSERT_TRUE(player.Reaches(ScreenId::CardBoxFull));
	player.Back();
	ASSERT_TRUE(player.Reaches(ScreenId::DrawMachine));
	EXPECT_EQ(Me().user.friendPoints, 1000);

	// Eight cards lack both room and diamonds, and the diamonds must be mentioned first.
	AskForPaidDraw(8, 0);
	ASSERT_TRUE(player.Until([&] {
		return player.Dialog().find("and you have 3 diamonds") != std::string::npos;
	})) << "he would make room in vain: "
		<< player.Dialog();
	Press("No");
	player.Run(1);

	bool isAskedAgain = false;
	CardBox::HasRoomFor(8, ScreenId::Offers, [&] { isAskedAgain = true; });
	Press("Yes");
	ASSERT_TRUE(player.Reaches(ScreenId::CardBoxFull));
	PressUntilAsked("A larger monster box", "How many more places?");
	// Five cards and eight more need 13 places. The box has 6, and 5 more make only 11, so the
	// choice at index 1 must be set.
	EXPECT_EQ(DialogBuilder::SelectedChoice(), 1) << "5 would not be enough";
	Press("Cancel");
	player.Run(1);
	player.Back();
	ASSERT_TRUE(player.Reaches(ScreenId::Offers));
	player.Run(1);
	EXPECT_FALSE(isAskedAgain) << "he has made no room";
}

TEST_F(Draws, CostWhatTheDayAsksFor) {
	EXPECT_TRUE(Shows("5"));
	const auto isOfferedUntil = [](int end) {
		GameServer::Player().profile->user.offers = {{.price = 3, .end = end}};
		GameServer::RefreshNotice().Raise();
	};
	// Two hours and half a minute: the label can still say 2 hours when a few seconds have gone
	// by.
	isOfferedUntil(Common::GetServerUnixTime() + 7230);
	EXPECT_TRUE(Shows("3"));
	EXPECT_FALSE(Shows("5"));
	EXPECT_TRUE(Shows("Cheaper for 2 hours"));
	isOfferedUntil(Common::GetServerUnixTime() - 1);
	EXPECT_TRUE(Shows("3")) << "the server takes what it has last told";
}

TEST_F(Draws, OfferOneMoreOfTheElementThatWasCertain) {
	PlayerState& state = GameServer::Player();
	server.Stop(); // what it offers today would count
	state.profile->user.offers = {{.price = 6, .element = 2, .end = Common::GetServerUnixTime() + 7230}};
	// Called before the draw is put in, as in the other tests that plant one.
	state.RememberBefore();
	state.drawn.emplace().kind = 2;
	state.drawn->cards.push_back({.monster = 3, .level = 1});
	state.drawnElement = 2;
	ScreenManager::ChangeScreen(ScreenId::DrawMachine);
	player.Run(2);
	Press("Skip");
	player.Run(1);
	PressUntilAsked("Fire for sure", "This costs 6 diamonds");
}

TEST_F(Draws, AreSeenByAHandThatHurriesThem) {
	PlayerState& state = GameServer::Player();
	state.RememberBefore();
	state.drawn.emplace().cards = {{.monster = 16, .level = 1}, {.monster = 18, .level = 1}};
	Open(ScreenId::DrawMachine);
	PullHandle(140);
	// The condition itself touches the screen, so waiting for it means tapping all the while. Six
	// more taps must then leave the offer standing, which they wouldn't if one of them hit the
	// menu.
	const auto touch = [&] {
		player.Tap(Vec2(480, 900)); // where the menu comes
		player.Run(0.3f);
		return Shows("Draw 2 more");
	};
	ASSERT_TRUE(player.Until(touch));
	for (int i = 0; i < 6; ++i) EXPECT_TRUE(touch());
}

TEST_F(Draws, ShowTheRarestAlsoToWhoeverSkips) {
	const auto& monsters = GameServer::Catalogue().monsters;
	// Searches the catalogue by rarity instead of naming a monster, so the test doesn't depend on
	// its number.
	const auto rare = std::ranges::find(monsters, 5, [](const auto& entry) { return entry.second.rarity; });
	PlayerState& state = GameServer::Player();
	state.RememberBefore();
	state.drawn.emplace().cards = {{.monster = rare->first, .level = 1}, {.monster = 16, .level = 1}};
	Open(ScreenId::DrawMachine);
	Press("Skip");
	// The first skip stops at the rare card, and the offer to draw again must wait for the second.
	EXPECT_TRUE(player.Until([&] { return Shows(Card(rare->first).Name()); }));
	EXPECT_FALSE(Shows("Draw 2 more"));
	Press("Skip");
	EXPECT_TRUE(Shows("Draw 2 more"));
}

TEST_F(Draws, WaitAtTheEndOfAFloorThatOffersThem) {
	PlayerState& state = GameServer::Player();
	state.RememberBefore();
	// Monster 3 is owned, so the question must name 6, the next one offered.
	state.ownedKinds = {3};
	state.floorResult = GameJSON::FloorClearData{.result = {.offer = true, .offer1 = 3, .offers = {6, 9}}};
	ScreenManager::ChangeScreen(ScreenId::FloorResult);
	const auto isOffered = [&] { return player.Dialog().find("draw machine") != std::string::npos; };
	ASSERT_TRUE(player.Plays(isOffered)) << player.Screen();
	EXPECT_NE(player.Dialog().find(Monster(6).Name()), std::string::npos) << "he has the first";
	Press("Yes");
	EXPECT_TRUE(player.Reaches(ScreenId::DrawMachine));
}

// Ten cards with one of the rarest, which comes last; then the books with some that he has only met.
TEST_F(DrawPictures, ShowEveryPart) {
	player.Shoot("draw_offers");
	PlayerState& state = GameServer::Player();
	state.RememberBefore();
	state.drawn.emplace().kind = 2;
	for (const int monster : {3, 16, 17, 18, 19, 20, 21, 22, 23, 24})
		state.drawn->cards.push_back({.monster = monster, .level = 1});
	ScreenManager::ChangeScreen(ScreenId::DrawMachine);
	player.Run(2);
	player.Shoot("draw_machine");
	PullHandle(100);
	player.Run(3.5f);
	player.Shoot("draw_ring");
	ASSERT_TRUE(player.Until([&] { return Shows(Card(24).Name()); }));
	// At most eight pictures, 0.7 seconds apart, and fewer if the last card has been shown before.
	// The wait below covers a show that takes longer.
	for (int i = 0; i < 8 && !Shows("Draw 10 more"); ++i) {
		player.Shoot("draw_card_" + std::to_string(i));
		player.Run(0.7f);
	}
	ASSERT_TRUE(player.Until([&] { return Shows("Draw 10 more"); }));
	player.Run(1.5f);
	player.Shoot("draw_all");

	// Every third number from 2 to 38, thirteen in all, added before the books are opened.
	for (int monster = 2; monster < 40; monster += 3) state.seenKinds.push_back(monster);
	Open(ScreenId::Books);
	player.Shoot("books");
	Press("book 0");
	ASSERT_TRUE(player.Reaches(ScreenId::MonsterBook));
	player.Run(0.5f);
	player.Shoot("monster_book");
}
