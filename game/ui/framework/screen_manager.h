#pragma once

#include "game/ui/framework/screen_base.h"
#include "game/ui/framework/screen_id.h"

#include <set>

// Changes screens. Nothing else does.
class ScreenManager : public BehaviourBase {
public:
	enum class Phase {
		Idle = 1,
		Requested,
		LeavingStarted,
		NothingToLeave,
		WaitingForCanLeave,
		Leaving,
		Left,
		Closed,
		HeldByNotice,
		WaitingForPrepare,
		Entering,
		Shown,
		Between
	};

	// Lets the current screen leave and the screen `id` enter. `between` runs while none is up; it must end,
	// at once or with a later answer, in SetWaiting(false) or in another change. An unknown id is logged and
	// changes nothing.
	static void ChangeScreen(int id, Fn between = {});
	static void ChangeScreenTo140001(Fn between) { ChangeScreen(ScreenId::Waiting, std::move(between)); }
	static void LeaveScreen(); // and let none come
	static void Stay();        // the answer of a screen that was asked whether it can leave, and won't
	static bool IsKnown(int id);
	static void Register(int id, std::function<void(GameObject& root)> build);

	static ScreenManager& Instance();
	static Phase CurrentPhase();
	static bool IsChanging(); // from the old screen's OnLeave to the new one's OnShown: no touches
	static bool IsWaiting();
	static void SetWaiting(bool);
	static ScreenBase* CurrentScreen();
	static int CurrentScreenKind();  // 0: none is up
	static int PreviousScreenKind(); // the screen that left last, and so the one that asked for the change
	static int CameFrom();           // the screen that led to this one, also after trips from here; 0: none
	static void ComeFrom(int id);    // back will lead there, though he hasn't been there
	static void Forget(int id);      // nobody comes back to this screen, nor to those it led to
	static inline bool beginsWay = false; // the next screen does: nobody comes back past it

	// What back does: a dialog (1) or a one-shot handler (2), whichever came last, then the pop-up menu (3).
	// Without any an open choice menu closes, else the screen is asked.
	static void HandleBack();
	static void SetBackHandler1(Fn), SetBackHandler2(Fn), SetBackHandler3(Fn);
	static void RaiseSideButton1(), RaiseSideButton2();

	// Something covers the screen and has to be closed first. The battle holds its board meanwhile.
	enum class Modal { Dialog = 1, Details = 2, Notice = 4, WebPage = 8 };
	static void SetModal(bool, Modal = Modal::Dialog);
	static bool IsModal();
	static inline Signal<bool> modalChanged;

	static void AttachToRoot(Component&); // pop-ups, before the screens
	static void CleanUp(bool force);      // frees what no screen shows any more

	Ref<GameObject> screenRoot, popupRoot; // set by the builder, like the parts that all screens share
	Ref<TitleBar> titleBar;
	Ref<InfoBar> infoBar;
	Ref<SideButton> sideButton1, sideButton2;

	void Awake() override;
	void Update() override;

private:
	void Change(int id, Fn between);
	void Leave();
	void Back();
	void Walk(int id);
	void ParkSharedParts();
	void MarkWaitingSoon(); // unless it is over by then
	bool ListensToEvents() const;
	Coroutine LeaveStep();
	Coroutine EnterStep();

	Ref<ScreenBase> current, pending;
	Fn between, backHandler1, backHandler2, backHandler3;
	bool isSecondInFront = false; // of the first two
	std::vector<int> way;         // to the current screen, which stands last
	std::set<int> visited;
	Routine leavingStep, entering;
	Phase phase = Phase::Idle;
	int previousId = 0;
	bool entered = false; // the current screen agreed to come
	bool leaving = false, changing = false, waiting = false;
	int modal = 0; // all that cover the screen
	bool left = false, enterPending = false;
};
