/*
 * Takes one screen away and brings the next, spread over frames so that hooks, transitions and
 * later answers can take their time. A change spawns the new screen out of view as `pending` and
 * starts LeaveStep, or skips it when no screen is up. Both ways end in `left`, which Update picks
 * up: it runs `between`, waits until `waiting` is cleared, then starts EnterStep, where `pending`
 * becomes `current`. A newer change replaces whatever is pending. The same object keeps the way
 * that back follows, the flags of what covers the screen and the back handlers.
 */
#include "game/ui/framework/screen_manager.h"

#include "engine/engine.h"
#include "engine/filled_area.h"
#include "game/core/watchdog.h"
#include "game/net/game_server.h"
#include "game/ui/dialogs/dialog_builder.h"
#include "game/ui/dialogs/notice_window.h"
#include "game/ui/framework/popup_gate.h"
#include "game/ui/framework/screen_cover.h"
#include "game/ui/framework/tutorial.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/waiting_mark.h"
#include "game/ui/widgets/choice_menu.h"
#include "game/ui/widgets/popup_menu.h"
#include "game/ui/widgets/scroll_indicator.h"
#include "platform/log.h"

#include <array>
#include <fmt/format.h>

namespace {

Ref<ScreenManager> instance;
Ref<GameObject> ground; // of the last screen, until the next one has come
Ref<GameObject> mark;   // that something is under way, on that ground

// Screens that a notice may hold back.
constexpr std::array<int, 10> kept{ScreenId::AreaMap, ScreenId::FloorList, ScreenId::FloorSelect,
	ScreenId::SupportSelect, ScreenId::TeamConfirm, ScreenId::CardList, ScreenId::Shop, ScreenId::OtherMenu,
	ScreenId::Team, ScreenId::Ranking};
// Counts different screens, since the set holds an id once: ten are kept, and the change to an
// eleventh trims the resources.
constexpr std::size_t visitedLimit = 10;
constexpr float breath = 0.075f; // before each transition, outside the tutorial
constexpr float patience = 15;   // with a screen that does not get ready
constexpr float notice = 0.1f;   // how long nothing may happen without a sign
// Where a new screen is built and prepared, until EnterStep moves it to the origin.
constexpr Vec3 outOfView{0, 5000, 0};

void ClearMark() {
	if (mark) Destroy(mark);
	mark = {};
}

void ClearGround() {
	ClearMark();
	if (ground) Destroy(ground);
	ground = {};
}

// Saves the first active child that is at least as high as the screen from being destroyed with
// it, so that the view stays filled until the next screen comes. Position and scale are carried
// over as local ones, so it stands where it stood within the screen, even if that has slid away.
// If none is found there is no ground, and then no waiting mark either.
void KeepGround(ScreenBase& old, GameObject& place) {
	ClearGround();
	for (GameObject* part : old.Object().Children()) {
		const auto* filled = part->Get<FilledArea>();
		if (!part->IsActive() || !filled || filled->area.height < screenSize.y) continue;
		part->Attach(place, part->LocalPosition(), part->LocalScale());
		ground = *part;
		return;
	}
}

std::string PathOf(int id) { return fmt::format("screen/{}", id); }

// A screen whose hook fails must not take the way on with it. False: it failed.
bool Guard(const Fn& hook) {
	try {
		hook();
		return true;
	} catch (const std::exception& error) {
		Log(fmt::format("screen hook failed: {}", error.what()));
		return false;
	}
}

// A transition that throws counts as 0 seconds, so the change goes on without a wait.
float GuardSeconds(const std::function<float()>& transition) {
	float seconds = 0;
	Guard([&] { seconds = transition(); });
	return seconds;
}

// A question that throws counts as a yes, because a no would keep the asking coroutine in its
// loop.
bool GuardReady(const std::function<bool()>& question) {
	bool ready = true;
	Guard([&] { ready = question(); });
	return ready;
}

} // namespace

ScreenManager& ScreenManager::Instance() { return *instance; }

void ScreenManager::Awake() {
	instance = this;
	ParkSharedParts();
	Own(Engine::Get().input.back.Connect([] { HandleBack(); }));
}

// Changes

bool ScreenManager::IsKnown(int id) { return bool(Prefab(PathOf(id))); }

void ScreenManager::Register(int id, std::function<void(GameObject& root)> build) {
	Prefab::Register(PathOf(id), std::move(build));
}

void ScreenManager::ChangeScreen(int id, Fn between) {
	if (instance) instance->Change(id, std::move(between));
}

void ScreenManager::Change(int id, Fn next) {
	if (!IsKnown(id)) {
		Log(fmt::format("no screen {}: change refused", id));
		return;
	}
	Watchdog::Log(fmt::format("screen {} asked for", id));
	ScreenBase& screen = Prefab(PathOf(id)).Spawn<ScreenBase>(*screenRoot, outOfView);
	screen.screenId = id;
	Guard([&] { screen.Initialize(); });

	// The enter step of an earlier change has to stop before its screen is destroyed, or it would
	// go on with the new `pending` and pass over `between`.
	Stop(entering);
	if (pending) Destroy(pending->Object());
	pending = screen;
	between = std::move(next);
	// An earlier change may have been waiting for its turn to enter. This one must run its own
	// `between` first.
	enterPending = false;
	visited.insert(id);
	phase = Phase::Requested;
	Leave();
}

// Does nothing while a screen is pending, since that change already makes the current one leave.
void ScreenManager::LeaveScreen() {
	if (instance && instance->current && !instance->pending) instance->Leave();
}

// Takes the whole change back: the new screen, its `between` and a new way that was to begin with
// it. This works only after CanLeave has said no and LeaveStep is asking again each frame; from
// OnLeave on the screen goes.
void ScreenManager::Stay() {
	if (!instance || instance->phase != Phase::WaitingForCanLeave) return;
	instance->Stop(instance->leavingStep);
	if (instance->pending) Destroy(instance->pending->Object());
	instance->pending = {};
	instance->between = {};
	instance->leaving = beginsWay = false;
	instance->phase = Phase::Idle;
}

void ScreenManager::Leave() {
	// A `between` that asks for another screen has given its answer with that.
	waiting = false;
	if (leaving) return; // the old screen is on its way out already
	if (current && !entered) {
		// It refused to come, so there is nothing to take back, and it would refuse again.
		Forget(current->screenId);
		// The shared parts may hang on this screen and would be destroyed with it.
		ParkSharedParts();
		Destroy(current->Object());
		current = {};
	}
	if (current) {
		phase = Phase::LeavingStarted;
		leavingStep = StartCoroutine(LeaveStep());
	} else {
		phase = Phase::NothingToLeave;
		left = true;
	}
}

void ScreenManager::Update() {
	if (ground && GameServer::Player().inBattle) ClearGround();
	if (mark && IsModal()) ClearMark();
	if (left && !waiting) {
		left = false;
		enterPending = bool(pending);
		// Emptied before it runs, because it may ask for another screen and so set a new one.
		if (Fn run = std::exchange(between, {})) {
			// Set before the call, so that a `between` which answers at once can clear it. One
			// that throws gives no answer, so it is cleared here.
			waiting = true;
			phase = Phase::Between;
			if (!Guard(run)) waiting = false;
			MarkWaitingSoon();
		}
	}
	// After an answer given at once the new screen enters in this same frame. If `between` asked
	// for another change, `left` is set again and that change has its turn in the next frame.
	if (enterPending && !waiting && !left) {
		enterPending = false;
		entering = StartCoroutine(EnterStep());
	}
}

// Looks again after 0.1 seconds and adds the mark only if the ground still lies bare. EnterStep
// clears the ground when the screen comes, so a quick change shows no mark. One change may call
// this twice, hence the check for a mark that is there already.
void ScreenManager::MarkWaitingSoon() {
	After(notice, [this] {
		if (ground && !mark && !IsModal())
			mark = AddWaitingMark(*screenRoot, screenSize.x / 2, screenSize.y / 2, -10);
	});
}

Coroutine ScreenManager::LeaveStep() {
	leaving = true;
	const Ref<ScreenBase> old = current;
	// Asked again each frame until it says yes or Stay stops this coroutine.
	while (!GuardReady([&] { return old->CanLeave(); })) {
		phase = Phase::WaitingForCanLeave;
		co_await NextFrame();
	}
	Guard([&] { old->OnLeave(); });
	changing = true;
	co_await NextFrame();
	if (!ProgressStep::IsActive()) co_await Seconds(breath);

	phase = Phase::Leaving;
	ChoiceMenu::Close();
	PopupMenu::Close();
	backHandler3 = {}; // of what was open on the old screen
	ScrollIndicator::Hide();
	const float seconds = GuardSeconds([&] { return old->TransitionOut(); });
	co_await Seconds(seconds);

	phase = Phase::Left;
	Guard([&] { old->OnHidden(); });
	co_await NextFrame();

	phase = Phase::Closed;
	// Set before the hook, which may clear it at once. Until it is cleared, Update holds `between`
	// back.
	waiting = true;
	if (!Guard([&] { old->InvokeClosed(); })) waiting = false;
	// The hook may have destroyed the screen itself.
	if (old) {
		previousId = old->screenId;
		// First the shared parts, then the ground, then the screen: what still hangs on it at the
		// end is destroyed with it.
		ParkSharedParts();
		if (pending) KeepGround(*old, *screenRoot);
		Destroy(old->Object());
	}
	if (waiting) MarkWaitingSoon();
	current = {};
	entered = leaving = false;
	left = true;
	co_await NextFrame();
	CleanUp(false);
}

Coroutine ScreenManager::EnterStep() {
	// Only the listed screens wait for a notice. Meanwhile the screen stays `pending`, so a change
	// asked for during the notice destroys it and stops this step.
	const bool mayBeHeld = std::ranges::find(kept, pending->screenId) != kept.end();
	if (mayBeHeld && PopupGate::Check()) {
		phase = Phase::HeldByNotice;
		while (DialogBuilder::IsOpen()) co_await NextFrame();
	} else {
		co_await NextFrame();
	}

	// From here until `entered` is set, Leave treats the screen as one that refused: it is
	// destroyed without CanLeave or a transition.
	current = std::exchange(pending, {});
	// A hook may ask for another screen. Then this one has been dropped, or is to leave again.
	const Ref<ScreenBase> screen = current;
	// After 15 seconds of no, the way leads back: with 10003 asked for from 10002, to 10002. If
	// the screen that left last had the same number, it is the area map instead. The check of
	// `pending` keeps this from being asked for again each frame.
	const double end = Time().Now() + patience;
	while (!GuardReady([&] { return screen->Prepare(); })) {
		phase = Phase::WaitingForPrepare;
		if (!pending && Time().Now() > end)
			ChangeScreen(previousId != screen->screenId ? previousId : ScreenId::AreaMap);
		co_await NextFrame();
	}
	if (pending || !current) co_return;
	entered = true;
	if (!screen->isPassing) Walk(screen->screenId);
	Guard([&] { screen->OnEnter(); });
	phase = Phase::Entering;
	co_await NextFrame();

	if (!ProgressStep::IsActive()) co_await Seconds(breath);
	if (screen->usesHeader && !UiCamera::IsHeaderShown()) UiCamera::OpenBoth();
	UiCamera::SetFade(screen->usesMenu);
	// The screen comes into view before the ground and the cover go, so that nothing bare shows in
	// between.
	screen->Object().SetLocalPosition({});
	ClearGround();
	ScreenCover::FadeOut();
	const float seconds = GuardSeconds([&] { return screen->TransitionIn(); });
	co_await Seconds(seconds);

	phase = Phase::Shown;
	changing = false;
	Guard([&] { screen->OnShown(); });
	// OnShown may have asked for the next change, whose phase must stand.
	if (!pending) phase = Phase::Idle;
}

// Keeps an id on the way only once, by cutting back to it: from 10001, 10002, 10003 a step to
// 10002 leaves 10001, 10002.
void ScreenManager::Walk(int id) {
	if (std::exchange(beginsWay, false)) way.clear();
	Forget(id);
	way.push_back(id);
}

// Has to come before the next screen enters, which then stands behind this id. It also uses up
// `beginsWay`, so a new way begins with this id.
void ScreenManager::ComeFrom(int id) {
	if (instance) instance->Walk(id);
}

void ScreenManager::Forget(int id) {
	std::vector<int>& way = instance->way;
	way.erase(std::ranges::find(way, id), way.end());
}

// Takes the parts back under the manager. It must run before a screen that borrowed them is
// destroyed.
void ScreenManager::ParkSharedParts() {
	for (const Ref<SharedPart>& part :
		std::array<Ref<SharedPart>, 4>{titleBar, infoBar, sideButton1, sideButton2}) {
		if (part) part->Park(Object());
	}
}

void ScreenManager::CleanUp(bool force) {
	if (!instance || (!force && instance->visited.size() <= visitedLimit)) return;
	instance->visited.clear();
	Engine::Get().resources.Trim();
}

// State

ScreenManager::Phase ScreenManager::CurrentPhase() { return instance ? instance->phase : Phase::Idle; }

bool ScreenManager::IsChanging() {
	if (!instance || !instance->changing) return false;
	return instance->current || !GameServer::Player().inBattle; // a battle can do without a screen
}

bool ScreenManager::IsWaiting() { return instance && instance->waiting; }

void ScreenManager::SetWaiting(bool on) {
	if (instance) instance->waiting = on;
}

ScreenBase* ScreenManager::CurrentScreen() {
	return instance && instance->current ? &*instance->current : nullptr;
}

int ScreenManager::CurrentScreenKind() { return CurrentScreen() ? CurrentScreen()->screenId : 0; }

// A passing screen isn't on the way itself, so the last entry led to it; for others it is the last
// but one. With 10001, 10002, 10003 on the way, screen 10003 gets 10002, and a passing screen
// opened from it gets 10003.
int ScreenManager::CameFrom() {
	const ScreenBase* screen = CurrentScreen();
	if (!screen) return 0;
	const std::vector<int>& way = instance->way;
	const int last = int(way.size()) - (screen->isPassing ? 1 : 2);
	return last >= 0 ? way[last] : 0;
}

int ScreenManager::PreviousScreenKind() { return instance ? instance->previousId : 0; }

void ScreenManager::AttachToRoot(Component& component) {
	if (instance) component.Object().Attach(instance->popupRoot);
}

// Each cover has its own bit, and the signal is raised only when the first comes or the last goes.
// Dialog and Notice give 1 | 4 = 5; closing the dialog leaves 4, still modal, and raises nothing.
void ScreenManager::SetModal(bool on, Modal what) {
	if (!instance) return;
	const bool before = IsModal();
	instance->modal = on ? instance->modal | int(what) : instance->modal & ~int(what);
	if (IsModal() != before) modalChanged.Raise(on);
}

bool ScreenManager::IsModal() { return instance && instance->modal != 0; }

// Back key and side buttons

// What came last lies in front.
void ScreenManager::SetBackHandler1(Fn handler) {
	if (!instance) return;
	if (handler) instance->isSecondInFront = false;
	instance->backHandler1 = std::move(handler);
}

void ScreenManager::SetBackHandler2(Fn handler) {
	if (!instance) return;
	instance->isSecondInFront = bool(handler);
	instance->backHandler2 = std::move(handler);
}

void ScreenManager::SetBackHandler3(Fn handler) {
	if (instance) instance->backHandler3 = std::move(handler);
}

void ScreenManager::HandleBack() {
	if (instance) instance->Back();
}

// A notice goes before all handlers. Handlers are copied or moved out before the call, since they
// may replace or clear themselves. The second one is used up by its press, so the next press
// reaches the first again.
void ScreenManager::Back() {
	if (NoticeWindow* notice = NoticeWindow::Current()) return notice->Press();
	if (const Fn handler = isSecondInFront ? nullptr : backHandler1) return handler();
	isSecondInFront = false;
	if (const Fn handler = std::exchange(backHandler2, {})) return handler();
	if (const Fn handler = backHandler3) return handler();
	if (ChoiceMenu::IsOpen()) {
		SoundManager::Se().Play(SoundId::Back);
		return ChoiceMenu::Close();
	}
	if (ListensToEvents()) current->OnBack();
}

// Only a screen that stands answers, so that one press never asks for two changes.
bool ScreenManager::ListensToEvents() const { return current && phase == Phase::Idle && modal == 0; }

void ScreenManager::RaiseSideButton1() {
	if (instance && instance->ListensToEvents()) instance->current->OnSideButton1();
}

void ScreenManager::RaiseSideButton2() {
	if (instance && instance->ListensToEvents()) instance->current->OnSideButton2();
}
