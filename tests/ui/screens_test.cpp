/*
 * Takes the screen manager through whole changes of screen and checks in which order the hooks
 * come and where the trip ends. The fixture puts Noted behind three screen numbers, shows 10002
 * and then empties the shared list notes, so a test reads what its own steps caused. A test asks
 * for a change, lets stage time pass and looks at the current kind, the phase or the notes. Static
 * switches in Noted let a screen refuse, cling or throw.
 */
#include "game/core/common.h"
#include "game/net/game_server.h"
#include "game/ui/dialogs/dialog_builder.h"
#include "game/ui/framework/popup_gate.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/ui_camera.h"
#include "tests/ui/ui_stage.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

std::vector<std::string> notes;

// Notes what is asked of it. Its number stands before each line.
class Noted : public ScreenBase {
public:
	// Static, as the prefab makes the screen in the middle of a change and a test has no object to
	// set beforehand. 20 gives twenty calls of Prepare that say no and a yes on the twenty-first.
	static inline int refusals = 0; // of the next screen that is to come
	static inline Fn whenPreparing;
	static inline bool clings = false; // doesn't leave yet

	void Note(const char* what) { notes.push_back(std::to_string(screenId) + " " + what); }
	void Initialize() override {
		ScreenBase::Initialize();
		Note("made");
	}
	bool Prepare() override {
		// Taken out before it is called, so it acts once even if it throws or starts a change that
		// prepares another screen.
		if (const Fn act = std::exchange(whenPreparing, {})) act();
		return refusals-- <= 0 && ScreenBase::Prepare();
	}
	bool CanLeave() override { return !clings; }
	void OnEnter() override { Note("enters"); }
	void OnShown() override { Note("shown"); }
	void OnBack() override { Note("back"); }
	void OnLeave() override { Note("leaves"); }
	void OnHidden() override { Note("hidden"); }
	void OnDestroy() override { Note("gone"); }
};

class Screens : public testing::Test {
protected:
	Screens() {
		for (const int id : {10002, 10003, 10004}) {
			Prefab::Register("screen/" + std::to_string(id), [](GameObject& root) { root.Add<Noted>(); });
		}
		// Static values outlive a test. clings isn't among those reset here, so a test that sets
		// it has to clear it.
		Noted::refusals = 0;
		Noted::whenPreparing = {};
		stage.Show(10002);
		notes.clear();
	}
	~Screens() { notes.clear(); }

	UiStage stage;
};

} // namespace

TEST_F(Screens, LeaveBeforeTheNextOneComes) {
	// The callback runs once the old screen is gone and before the new one enters. After it has
	// returned, the change waits for SetWaiting(false), and two seconds don't end that wait.
	ScreenManager::ChangeScreen(10003, [] {
		notes.push_back("between");
		EXPECT_EQ(ScreenManager::CurrentScreen(), nullptr);
		EXPECT_EQ(ScreenManager::PreviousScreenKind(), 10002);
	});
	stage.Run(2);
	EXPECT_THAT(notes, ElementsAre("10003 made", "10002 leaves", "10002 hidden", "10002 gone", "between"));

	ScreenManager::SetWaiting(false);
	stage.Run(1);
	EXPECT_THAT(std::vector(notes.begin() + 5, notes.end()), ElementsAre("10003 enters", "10003 shown"));
	EXPECT_EQ(ScreenManager::CurrentScreenKind(), 10003);
	EXPECT_FALSE(ScreenManager::IsChanging());
}

TEST_F(Screens, GoTheWayThatWasAskedLast) {
	ScreenManager::ChangeScreen(10003);
	stage.Run(0.1f);
	ScreenManager::ChangeScreen(10004);
	stage.Run(1.5f);
	EXPECT_EQ(ScreenManager::CurrentScreenKind(), 10004);
	EXPECT_THAT(notes, testing::Not(testing::Contains("10003 enters")));
	EXPECT_EQ(std::ranges::count(notes, "10002 leaves"), 1);
}

TEST_F(Screens, StayWhereTheyAreWhenThereIsNoNext) {
	for (const int id : {0, 4711}) ScreenManager::ChangeScreen(id);
	stage.Run(1);
	EXPECT_EQ(ScreenManager::CurrentScreenKind(), 10002);
	EXPECT_THAT(notes, IsEmpty());
	stage.Back();
	EXPECT_THAT(notes, ElementsAre("10002 back"));
}

TEST_F(Screens, MayDecideToStay) {
	Noted::clings = true;
	ScreenManager::ChangeScreen(10003, [] { notes.push_back("between"); });
	stage.Run(1);
	// 10003 was already made while 10002 clung, so it has to go again, and the callback is
	// dropped. Clinging ends after this call, which proves that the change is called off and not
	// just held up.
	ScreenManager::Stay();
	Noted::clings = false;
	stage.Run(1);
	stage.Back();
	EXPECT_THAT(notes, ElementsAre("10003 made", "10003 gone", "10002 back"));
	ScreenManager::ChangeScreen(10004);
	stage.Run(1.5f);
	EXPECT_EQ(ScreenManager::CurrentScreenKind(), 10004);
}

TEST_F(Screens, MayRefuseToComeOrSendThePlayerElsewhere) {
	Noted::refusals = 20;
	ScreenManager::ChangeScreen(10003);
	stage.Run(0.7f);
	EXPECT_EQ(ScreenManager::CurrentPhase(), ScreenManager::Phase::WaitingForPrepare);
	stage.Run(1);
	EXPECT_EQ(ScreenManager::CurrentScreenKind(), 10003);

	// 10004 asks for 10002 from inside its own Prepare and says no once. The new request has to
	// win, although the next call would be a yes.
	Noted::refusals = 1;
	Noted::whenPreparing = [] { ScreenManager::ChangeScreen(10002); };
	stage.Show(10004);
	stage.Run(1);
	EXPECT_EQ(ScreenManager::CurrentScreenKind(), 10002);
	EXPECT_THAT(notes, testing::Not(testing::Contains("10004 enters")));
}

TEST_F(Screens, ThatNeverGetReadyLeadBack) {
	Noted::refusals = 1000;
	stage.Show(10003);
	stage.Run(16);
	// The switch works on whichever screen comes next, so 10002 would be refused as well on the
	// way back.
	Noted::refusals = 0;
	stage.Run(1);
	EXPECT_EQ(ScreenManager::CurrentScreenKind(), 10002);
}

// A hook that fails must not leave the player on an empty screen.
TEST_F(Screens, ComeEvenWhenAHookFails) {
	Noted::whenPreparing = [] { throw std::runtime_error("no data"); };
	stage.Show(10003);
	EXPECT_EQ(ScreenManager::CurrentPhase(), ScreenManager::Phase::Idle);
	stage.Back();
	EXPECT_EQ(notes.back(), "10003 back");

	// A callback that throws doesn't leave the change waiting, unlike one that returns, so no
	// SetWaiting(false) is needed here.
	ScreenManager::ChangeScreen(10002, [] { throw std::runtime_error("no request"); });
	stage.Run(2);
	EXPECT_EQ(ScreenManager::CurrentScreenKind(), 10002);
}

// What one still has to save, for example.
TEST_F(Screens, MayHoldTheNextOneWhenTheyHaveGone) {
	ScreenManager::CurrentScreen()->onClosed = [] { notes.push_back("saves"); };
	// With onClosed set, the change stops after the old screen has gone, until SetWaiting(false).
	// A hook that asks for another screen or throws, as below, doesn't hold it.
	ScreenManager::ChangeScreen(10003);
	stage.Run(3);
	EXPECT_THAT(notes, testing::Contains("saves"));
	EXPECT_EQ(ScreenManager::CurrentScreen(), nullptr);
	ScreenManager::SetWaiting(false);
	stage.Run(1);
	EXPECT_EQ(ScreenManager::CurrentScreenKind(), 10003);

	ScreenManager::CurrentScreen()->onClosed = [] { ScreenManager::ChangeScreen(10004); };
	stage.Show(10002);
	EXPECT_EQ(ScreenManager::CurrentScreenKind(), 10004) << "it knows better";

	ScreenManager::CurrentScreen()->onClosed = [] { throw std::runtime_error("nothing to write on"); };
	stage.Show(10002);
	EXPECT_EQ(ScreenManager::CurrentScreenKind(), 10002);
}

TEST_F(Screens, WaitForANoticeThatMustBeReadFirst) {
	const int now = Common::GetServerUnixTime();
	// A notice whose time has come doesn't hold the change. One that runs 60 seconds longer does,
	// with no screen up until the back press.
	PopupGate::SetNotice(DialogBuilder("It is over"), now);
	stage.Show(10004);
	EXPECT_EQ(ScreenManager::CurrentScreenKind(), 10004);
	PopupGate::SetNotice(DialogBuilder("Read this"), now + 60);
	stage.Show(10003);
	EXPECT_EQ(ScreenManager::CurrentScreen(), nullptr);
	stage.Back();
	stage.Run(1);
	EXPECT_EQ(ScreenManager::CurrentScreenKind(), 10003);
}

TEST_F(Screens, LeadBackWhereOneCameFrom) {
	Prefab::Register("screen/10003", [](GameObject& root) {
		auto& screen = root.Add<ScreenBase>();
		screen.backScreen = 10004;
	});
	Prefab::Register(
		"screen/10004", [](GameObject& root) { root.Add<ScreenBase>().backScreen = ScreenId::AreaMap; });
	// 10004 was reached from 10003, so coming back to 10003 doesn't make 10004 the way back; the
	// first arrival, from 10002, still counts.
	for (const int id : {10003, 10004, 10003}) stage.Show(id);
	stage.Back();
	stage.Run(1);
	EXPECT_EQ(ScreenManager::CurrentScreenKind(), 10002) << "trips from there don't count";
	// Keeps no memory of the screen before, so the way back follows backScreen: 10003 to 10004,
	// then to the area map.
	UiCamera::GoToScreen(10003);
	stage.Run(1);
	for (const int next : {10004, int(ScreenId::AreaMap)}) { // a menu button leads nowhere back
		stage.Back();
		stage.Run(1);
		EXPECT_EQ(ScreenManager::CurrentScreenKind(), next) << "and never in circles";
	}
}

// A trip on which nobody names the next screen ends where it began.
TEST_F(Screens, NeverEndOnTheEmptyOne) {
	ScreenManager::ChangeScreenTo140001([] { ScreenManager::SetWaiting(false); });
	stage.Run(3);
	EXPECT_EQ(ScreenManager::CurrentScreenKind(), 10002);
}

TEST_F(Screens, FollowTheMenuButtons) {
	UiCamera& ui = *UiCamera::Instance();
	stage.Tap(ui.menuButtons[3]->Object());
	stage.Run(1);
	EXPECT_EQ(ScreenManager::CurrentScreenKind(), 50000);
	// The button of the screen that is up does nothing.
	stage.Tap(ui.menuButtons[3]->Object());
	EXPECT_EQ(ScreenManager::CurrentPhase(), ScreenManager::Phase::Idle);
	stage.Back();
	stage.Run(1);
	EXPECT_EQ(ScreenManager::CurrentScreenKind(), 10001);
	stage.Tap(ui.menuButtons[2]->Object());
	stage.Tap(ui.menuButtons[3]->Object()); // he has thought better of it before that one stood
	stage.Run(2);
	EXPECT_EQ(ScreenManager::CurrentScreenKind(), 50000);
}
