#pragma once

#include "game/ui/framework/screen_base.h"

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

	// Lets the current screen leave and the screen `id` enter. `betweenScreens` runs while none is up; it
	// must end, at once or with a later answer, in SetWaiting(false) or in another change. An unknown id is
	// logged and changes nothing.
	static void ChangeScreen(int id, Fn betweenScreens = {});
	static void ChangeScreenTo140001(Fn betweenScreens);

	static Phase CurrentPhase();
	static bool IsChanging(); // from the old screen's OnLeave to the new one's OnShown: no touches
	static bool IsWaiting();
	static void SetWaiting(bool);
	static int CurrentScreenKind(); // 0: none is up
	static int
	PreviousScreenKind(); // the screen that was up before the change under way, else before the last
	static ScreenBase* CurrentScreen();
	static inline bool menuRequested = false; // a menu button asked for the change

	// The back key asks, in this order: dialogs (1), a one-shot handler (2), the pop-up menu (3), an open
	// choice menu, the screen.
	static void HandleBack();
	static void SetBackHandler1(Fn), SetBackHandler2(Fn), SetBackHandler3(Fn);

	// A dialog is up. The battle holds its board while one is.
	static void SetModal(bool);
	static bool IsModal();
	static inline Signal<bool> modalChanged;

	static void AttachToRoot(Component&);
	static void CleanUp(bool force);
	static bool IsKnown(int id);

	Ref<GameObject> screenRoot, popupRoot;

	void Awake() override;
	void Update() override;

private:
	friend class ScreenBase;
	void Change(int id, Fn betweenScreens);
	void RunBetween();
	void ParkSharedParts();
	void HandleBackKey();
	Coroutine LeaveStep();
	Coroutine EnterStep();

	Ref<ScreenBase> current, pending;
	Ref<TitleBar> titleBar;
	Ref<InfoBar> infoBar;
	Ref<SideButton> sideButton1, sideButton2;
	Fn between, backHandler1, backHandler2, backHandler3;
	std::vector<int> visited;
	Routine leaving, entering;
	Phase phase = Phase::Idle;
	int previousId = 0;
	bool enterPending = false, leaveDone = false, waiting = false, changing = false, modal = false;
};
