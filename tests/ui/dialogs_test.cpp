/*
 * Plays a player's touches against the dialogs, the popup menu, the waiting window and the battle
 * shade, and checks which answers arrive and in what order. The fixture's Show puts up a box and
 * lets simulated time pass, stage.Tap and stage.Back then act as the player, and the functions
 * made by Answer append their text to one list that the expectations read. The seconds given to
 * stage.Run are part of what is tested: a box that has just opened drops touches, and one that
 * closes still catches them for a moment.
 */
#include "game/data/requests/gifts.h"
#include "game/net/game_server.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/dialogs/dialog_window.h"
#include "game/ui/dialogs/request_windows.h"
#include "game/ui/framework/screen_cover.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/card_icon.h"
#include "game/ui/widgets/login_bonus_calendar.h"
#include "game/ui/widgets/popup_menu.h"
#include "platform/lifecycle.h"
#include "platform/platform.h"
#include "tests/ui/ui_stage.h"

#include <gmock/gmock.h>

namespace {

class Dialogs : public testing::Test {
protected:
	// Reads the buttons afresh from the current window, so an empty list also means that no window
	// stands. Index 0 is the "yes" of a Confirm box. A box built with a title brings a button of
	// its own at index 0, and added ones follow from index 1.
	std::vector<LabelButton*> Buttons() {
		DialogWindow* window = DialogWindow::Current();
		return window ? window->Object().GetInTree<LabelButton>() : std::vector<LabelButton*>();
	}
	// The text is copied into the function while the list is reached through the fixture, so every
	// call appends one more entry and a double answer shows up as a double entry.
	Fn Answer(std::string text) {
		return [this, text] { answers.push_back(text); };
	}
	// The 0.9 seconds carry the box past its opening, when touches are still dropped. Tests that
	// look at those first moments call DialogBuilder::Show themselves.
	void Show(DialogBuilder box, DialogType type = DialogType::Normal) {
		DialogBuilder::Show(std::move(box), type);
		stage.Run(0.9f);
	}

	UiStage stage;
	std::vector<std::string> answers;
};

using testing::ElementsAre;
using testing::IsEmpty;

} // namespace

TEST_F(Dialogs, AnswerOnceAndLetThePlayerGoOn) {
	DialogBuilder box = DialogPresets::Confirm("leave_confirm", Answer("yes"), Answer("no"));
	// Show takes a copy, so the same question can be put again further down.
	Show(box);
	EXPECT_TRUE(ScreenManager::IsModal());
	stage.Tap(Buttons().at(0)->Object());
	// A second touch while the window is closing must not add another answer.
	stage.Tap({320, 480});
	stage.Run(0.5f);
	EXPECT_THAT(answers, ElementsAre("yes"));
	EXPECT_FALSE(DialogBuilder::IsOpen());
	EXPECT_FALSE(ScreenManager::IsModal());

	// Back answers like the last button.
	Show(box);
	stage.Back();
	EXPECT_THAT(answers, ElementsAre("yes", "no"));
	stage.Run(0.5f);

	Show(DialogPresets::Notice("own_id", Answer("read")), DialogType::Notice);
	// This point is near a lower corner, away from the middle of the screen: a box of type Notice
	// takes a touch there as its answer too.
	stage.Tap({30, 900});
	EXPECT_EQ(answers.back(), "read");
}

TEST_F(Dialogs, LetThoseWhoCannotGetInLeave) {
	bool hasLeft = false;
	const Connection leaving = stage.engine.platform.lifecycle.willTerminate.Connect([&] { hasLeft = true; });
	// For both codes Back has to mean "try again", so the list gets one entry per round and
	// willTerminate stays silent.
	for (const int code : {14, 15}) {
		RequestWindows().ShowError(code, Answer("again"));
		stage.Run(0.6f);
		stage.Back(); // is no way out of the game
		stage.Run(0.6f);
		EXPECT_FALSE(hasLeft);
	}
	EXPECT_THAT(answers, ElementsAre("again", "again"));
	// With an empty retry function the first button leaves the game instead, which is seen through
	// willTerminate.
	RequestWindows().ShowError(15, {});
	stage.Run(0.6f);
	stage.Tap(Buttons().at(0)->Object());
	EXPECT_TRUE(hasLeft);
}

TEST_F(Dialogs, TellOfTheMonstersInTheirCalendar) {
	const auto& calendar = LoginBonusCalendar::Create(
		{.today = 1, .days = {{GameJSON::Rewards::Coins, 500}, {GameJSON::Rewards::OneCard, 56}}});
	DialogBuilder box;
	box.SetContent(calendar.Object());
	box.AddButton("", Answer("closed"));
	Show(std::move(box));
	stage.Tap(calendar.icons[0]->Object());
	EXPECT_EQ(calendar.detail->Text(), "Day 1: 500 coins");
	// The second day's reward is a card, and touching its icon opens a view of the monster in
	// front of the calendar.
	stage.Tap(calendar.icons[1]->Object());
	stage.Run(1);
	// Searched from the camera's root and not with Buttons(), so that the button is found wherever
	// the monster's view hangs.
	const auto buttons = UiCamera::RootTransform()->GetInTree<LabelButton>();
	const auto story =
		std::ranges::find(buttons, "Its story", [](auto* button) { return button->label->Text(); });
	ASSERT_NE(story, buttons.end());
	stage.Back(); // first what lies in front
	stage.Run(0.5f);
	EXPECT_THAT(answers, IsEmpty());
	stage.Back();
	EXPECT_THAT(answers, ElementsAre("closed"));
}

// Somebody waits for each answer.
TEST_F(Dialogs, GiveWayAsIfAnsweredWithBack) {
	Show(DialogPresets::Notice("own_id", Answer("old")));
	DialogWindow* first = DialogWindow::Current();
	// The same words: no second opening.
	DialogBuilder::Show(DialogPresets::Notice("own_id", Answer("same")));
	// Equal words still make a new window. The old one is answered at once, because whoever asked
	// through it would otherwise wait for ever.
	EXPECT_NE(DialogWindow::Current(), first);
	stage.Run(0.1f);
	EXPECT_THAT(answers, ElementsAre("old"));

	// What an old answer asks comes after the new question, and both are seen.
	const Fn askAgain = [&] { DialogBuilder::Show(DialogPresets::Notice("own_id", Answer("again"))); };
	// This replaces the "same" notice, which is thereby answered. Its own last answer is askAgain,
	// so when the next box pushes it aside, "yes" stays out of the list and a further question is
	// asked in the middle of the change.
	DialogBuilder::Show(DialogPresets::Confirm("leave_confirm", Answer("yes"), askAgain));
	stage.Run(0.5f);
	Show(DialogPresets::Notice("nothing_left", Answer("new")));
	// The first round answers "new", after which the postponed question comes up and the second
	// round answers "again".
	for (int i = 0; i < 2; ++i) {
		stage.Run(0.7f);
		stage.Tap(Buttons().at(0)->Object());
	}
	EXPECT_THAT(answers, ElementsAre("old", "same", "new", "again"));
	stage.Run(0.5f);
	EXPECT_FALSE(ScreenManager::IsModal());

	Show(DialogPresets::Notice("own_id", Answer("closed")));
	// Closing from code counts as an answer too.
	DialogBuilder::CloseCurrent();
	stage.Run(0.5f);
	EXPECT_EQ(answers.back(), "closed");
}

TEST_F(Dialogs, CatchADoubleClickThatClosesThem) {
	int touches = 0;
	// A button over the whole screen lies beneath the notice and counts whatever gets through.
	AddButton(*UiCamera::RootTransform(), "", {0, 0, 640, 960}, 0, ButtonStyle::Quiet, [&] { ++touches; });
	DialogBuilder::Show(DialogPresets::Notice("own_id", Answer("read")), DialogType::Notice);
	stage.Run(0.6f);
	// The first touch closes the notice. The second follows 0.15 seconds later at the same point
	// and has to be swallowed, though IsOpen() is already false by the end of the loop. Only the
	// touch after a further 0.3 seconds reaches the button.
	for (int i = 0; i < 2; ++i) {
		stage.Tap({320, 480});
		stage.Run(0.15f);
	}
	EXPECT_FALSE(DialogBuilder::IsOpen());
	EXPECT_EQ(touches, 0);
	stage.Run(0.3f);
	stage.Tap({320, 480});
	EXPECT_EQ(touches, 1);
}

TEST_F(Dialogs, AndMenusTakeNoQuickTouches) {
	// Opens something, touches the middle of the screen after 0.1, 0.2 and 0.3 seconds, and then
	// rests for 0.9 seconds so that a later touch counts again.
	const auto drum = [this](const Fn& open) {
		open();
		for (int i = 0; i < 3; ++i) {
			stage.Run(0.1f);
			stage.Tap({320, 480});
		}
		stage.Run(0.9f);
	};
	drum([&] { DialogBuilder::Show(DialogPresets::Notice("own_id", Answer("read")), DialogType::Notice); });
	EXPECT_TRUE(DialogBuilder::IsOpen());
	stage.Back();
	stage.Run(0.5f);
	const Fn pick = Answer("picked");
	// Both entries share one function, so it doesn't matter which of them lies under the finger.
	drum([&] { PopupMenu::Show("", {}, {{"One", pick}, {"Two", pick}}); });
	EXPECT_TRUE(PopupMenu::IsOpen());
	stage.Tap({320, 480});
	EXPECT_THAT(answers, ElementsAre("read", "picked"));

	stage.Run(1);
	// This touch comes just before the menu opens, so the hand is already drumming on the spot
	// where the entries appear.
	stage.Tap({320, 480});
	PopupMenu::Show("", {}, {{"One", pick}, {"Two", pick}});
	float seconds = 0;
	// The count is raised after each touch, so a pick by the eighth touch gives 8 * 0.5 = 4
	// seconds. The sixth to the tenth touch pass; the limit of 9 only keeps the loop from running
	// on if nothing is picked.
	for (; answers.size() == 2 && seconds < 9; seconds += 0.5f) {
		stage.Run(0.5f);
		stage.Tap({320, 480});
	}
	EXPECT_NEAR(seconds, 4, 1) << "whoever goes on means it";
}

// The interface's camera is switched off with the shade, but not from under a question.
TEST_F(Dialogs, StayInSightWhenTheShadeOfABattleGoes) {
	GameServer::Player().inBattle = true;
	ScreenShade::Show({});
	stage.Run(1.2f);
	ScreenShade::Hide();
	stage.Run(0.1f);
	EXPECT_TRUE(ScreenShade::IsShown()) << "the board stays covered";
	EXPECT_TRUE(ScreenManager::IsChanging()) << "the menu that leaves takes no touches";
	// The question arrives while the shade is still leaving. Show's 0.9 seconds see the shade
	// gone, and the touch below proves that the box can still be reached.
	Show(DialogPresets::Notice("own_id", Answer("read")));
	EXPECT_FALSE(ScreenShade::IsShown());
	stage.Tap(Buttons().at(0)->Object());
	EXPECT_THAT(answers, ElementsAre("read"));
	GameServer::Player().inBattle = false;
}

TEST_F(Dialogs, OverABattleAreAnsweredOnceItIsSeenAgain) {
	GameServer::Player().inBattle = true;
	ScreenShade::Confirm(DialogPresets::Plain("lesson_revival"), Answer("seen"));
	stage.Run(1);
	EXPECT_TRUE(ScreenShade::IsShown()) << "the battle waits";
	stage.Tap(Buttons().at(0)->Object());
	// The touch alone isn't enough: the answer is held back until the shade has gone, so that what
	// it sets off happens in a battle that can be seen.
	EXPECT_THAT(answers, testing::IsEmpty());
	stage.Run(0.5f);
	EXPECT_FALSE(ScreenShade::IsShown());
	EXPECT_THAT(answers, ElementsAre("seen"));
	GameServer::Player().inBattle = false;
}

TEST_F(Dialogs, CountDownBeforeTheyCanBeAnswered) {
	DialogBuilder box("Sure?");
	box.AddButton({.text = "Delete", .onClick = Answer("deleted"), .countdownSeconds = 3});
	Show(box);
	// Index 0 is the box's own button, so the one that counts down is the second.
	LabelButton& button = *Buttons().at(1);
	std::vector<std::string> shown{button.label->Text()};
	for (int frame = 0; frame < 35 * 3; ++frame) {
		// Frame 40 falls into the countdown, a little after its first second, and this touch must
		// neither answer nor shorten the wait.
		if (frame == 40) stage.Tap(button.Object());
		stage.Run(frameLength);
		// Only changes are noted, so the list shows each text once and in order, however many
		// frames it stood.
		if (button.label->Text() != shown.back()) shown.push_back(button.label->Text());
	}
	EXPECT_THAT(shown, ElementsAre("Delete (3 s)", "Delete (2 s)", "Delete (1 s)", "Delete"));
	const Vec3 middle = button.Object().Get<BoxCollider>()->WorldBounds().centre;
	// World y grows upwards and touch positions grow downwards, hence the minus sign.
	stage.Press({middle.x - 40, -middle.y});
	stage.Run(frameLength);
	stage.Drag({middle.x + 40, -middle.y}); // he thinks that he moves a gem
	stage.Run(frameLength);
	stage.Release({middle.x + 40, -middle.y});
	stage.Run(frameLength);
	EXPECT_THAT(answers, IsEmpty());
	stage.Tap(button.Object());
	EXPECT_THAT(answers, ElementsAre("deleted"));
}

TEST_F(Dialogs, MayWaitUntilTheHandRests) {
	DialogBuilder box("Your team is down");
	// Each touch starts the 0.8 seconds of rest again. Five touches 0.4 seconds apart outlast the
	// countdown of 2 seconds and still don't answer, while the full second of quiet afterwards is
	// enough.
	box.restSeconds = 0.8f;
	box.AddButton({.text = "Pay", .onClick = Answer("paid"), .countdownSeconds = 2});
	Show(box);
	LabelButton& button = *Buttons().at(1);
	for (int touches = 0; touches < 5; ++touches) {
		stage.Tap(button.Object());
		stage.Run(0.4f);
	}
	EXPECT_THAT(answers, IsEmpty());
	stage.Run(1);
	stage.Tap(button.Object());
	EXPECT_THAT(answers, ElementsAre("paid"));

	// Touches the first button every 0.4 seconds and looks it up each time, because the window may
	// have closed in between.
	const auto drum = [&](int touches) {
		while (touches-- > 0) {
			stage.Run(0.4f);
			if (!Buttons().empty()) stage.Tap(Buttons().front()->Object());
		}
	};
	// Leaves the box no time to open before the drumming starts, unlike the fixture's Show.
	const auto ask = [&](DialogBuilder question) {
		stage.Run(0.5f);
		DialogBuilder::Show(std::move(question));
	};
	ask(DialogPresets::Confirm("request_accept_all", Answer("all")));
	// The last touch was on the second button of the box before, so the hand has moved to get
	// here, and three touches within 1.2 seconds suffice.
	drum(3); // his hand has come there for it
	EXPECT_EQ(answers.size(), 2u);

	ask(DialogPresets::Confirm("request_accept_all", Answer("all")));
	// Now the hand was on the first button already. Six touches reach 2.4 seconds without an
	// answer; a pause of 0.9 + 0.4 seconds makes the next one count.
	drum(6); // it has only stayed
	EXPECT_EQ(answers.size(), 2u);
	stage.Run(0.9f);
	drum(1);
	EXPECT_EQ(answers.size(), 3u);
	ask(DialogPresets::Confirm("request_accept_all", Answer("all")));
	// Twelve touches reach 4.8 seconds, long enough for steady drumming to pass as intent.
	drum(12); // he means it
	EXPECT_EQ(answers.size(), 4u);

	ask(DialogPresets::Warning("request_decline_all", Answer("none")));
	// A Warning doesn't give in to drumming, not even after 20 * 0.4 = 8 seconds.
	drum(20);
	EXPECT_EQ(answers.size(), 4u) << "it would be gone for good";
}

TEST_F(Dialogs, DropWhatDoesNotFit) {
	DialogBuilder box("A message");
	for (const char* text : {"two", "three", "four"}) box.AddButton(text);
	box.SetContent(GameObject::Create("content"));
	Show(box);
	// Surplus buttons are left out quietly, and the window still opens with its content.
	EXPECT_EQ(Buttons().size(), DialogBuilder::maxButtons);
}

TEST_F(Dialogs, KeepARowOfCardsInsideTheirFrame) {
	DialogBuilder box("Five of them");
	std::vector<CardIcon*> cards;
	for (int id = 1; id <= 5; ++id) {
		// The pointers stay useful because the window shows these very objects, though the box
		// itself is copied.
		cards.push_back(&CardIcon::Spawn(std::make_shared<Card>(id)));
		box.AddIcon(cards.back()->Object());
	}
	Show(box);
	const auto left = [](const Bounds& bounds) { return bounds.centre.x - bounds.size.x / 2; };
	const Bounds frame = DialogWindow::Current()->frame->WorldBounds();
	const Bounds first = cards.front()->Object().Get<BoxCollider>()->WorldBounds();
	EXPECT_GT(left(first), left(frame) + 20);
	// The row is centred when its first and last card lie equally far from the frame's middle.
	// With the middle at 320 and the first card at 160, the last must be at 480, since 160 + 480 =
	// 2 * 320.
	EXPECT_NEAR(first.centre.x + cards.back()->Object().Position().x, 2 * frame.centre.x, 0.1f);
}

// What tells that the game waits has a place of its own.
TEST_F(Dialogs, NeverLetWaitingAndAQuestionHideEachOther) {
	RequestWindows windows;
	windows.ShowWaiting();
	Show(DialogBuilder("Really?"));
	EXPECT_TRUE(DialogWindow::IsWaiting());
	windows.HideWaiting();
	stage.Run(0.5f);
	EXPECT_TRUE(ScreenManager::IsModal()) << "the question stands";
	stage.Tap(Buttons().at(0)->Object());
	stage.Run(0.5f);
	EXPECT_FALSE(ScreenManager::IsModal());

	windows.AskRetry(RequestDialogs::Trouble::NoAnswer, Answer("retry"), Answer("back"));
	stage.Run(0.5f);
	// Waiting that comes and goes must leave the question about a retry standing, with its answers
	// intact.
	windows.ShowWaiting();
	windows.HideWaiting();
	stage.Run(0.5f);
	stage.Tap(Buttons().at(0)->Object());
	EXPECT_THAT(answers, ElementsAre("retry"));

	stage.Run(0.5f);
	windows.ShowWaiting();
	stage.Run(0.5f);
	EXPECT_TRUE(DialogWindow::IsWaiting());
	windows.HideWaiting();
	stage.Run(0.5f);
	EXPECT_FALSE(DialogBuilder::IsOpen());

	// A tip may be read to its end.
	for (const bool hasTip : {false, true}) {
		hasTip ? windows.ShowModeTwoNotice() : windows.ShowWaiting();
		stage.Run(0.5f);
		DialogWindow::ContinueAfterWaiting(Answer("goes on"));
		stage.Run(0.5f);
		EXPECT_EQ(answers.size(), 2u);
		EXPECT_EQ(DialogWindow::IsWaiting(), hasTip);
	}
	// A second function joins the one that the tip keeps back. Back closes the tip and runs both,
	// which takes the count from two to four.
	DialogWindow::ContinueAfterWaiting(Answer("and so does the next"));
	stage.Back();
	EXPECT_EQ(answers.size(), 4u);
}

// It has a place of its own, and neither closes nor changes the question in front.
TEST_F(Dialogs, TellHowFarTheirWaitingIs) {
	// Progress without a waiting window has to pass without effect.
	DialogWindow::ForwardToAlternate(1, 2); // nobody waits
	RequestWindows().ShowWaiting();
	Show(DialogPresets::Notice("own_id", Answer("read")));
	const DialogWindow* question = DialogWindow::Current();
	// Counts the fully opaque sprites whose parent is called "waiting". The name is checked before
	// the cast, because the world's renderers needn't be sprites.
	const auto lit = [] {
		return std::ranges::count_if(World::Get().renderers, [](const Renderer* shape) {
			const GameObject* mark = shape->Object().Parent();
			return mark && mark->Name() == "waiting" && static_cast<const Sprite*>(shape)->colour.a == 1;
		});
	};
	EXPECT_EQ(lit(), 5);
	RequestWindows().ShowProgress(4, 10);
	// Four of ten steps light 4 / 10 * 5 = 2 of the five marks.
	EXPECT_EQ(lit(), 2);
	EXPECT_EQ(DialogWindow::Current(), question);
	DialogWindow::CloseAlternate();
	stage.Run(0.6f);
	EXPECT_FALSE(DialogWindow::IsWaiting());
	EXPECT_EQ(DialogWindow::Current(), question);
	EXPECT_THAT(answers, IsEmpty());
}
