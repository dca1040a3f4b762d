/*
 * Turns the gestures of finger 0 and the wheel into calls on the buttons beneath, and sorts out
 * touches that weren't meant. FingerDown notes the enabled buttons it hits; only those can be
 * clicked by FingerUp or take a long press, while FingerMove keeps the pressed looks in step. Two
 * pauses swallow touches: `rest`, begun through Rest, and `drumming`, for taps that go on in one
 * place after the screen has changed. A touch made during a change may be kept as `early`, which
 * Update clicks once touches are allowed and no finger is down.
 */
#include "game/ui/framework/touch_router.h"

#include "engine/engine.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/screen_space.h"
#include "game/ui/framework/tutorial.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/framework/waiting_screen.h"

#include <algorithm>

namespace {

Ref<TouchRouter> instance;

constexpr float slowestBeat = 0.75f, longestBeats = 2.25f;

} // namespace

bool TouchRouter::IsInputEnabled() { return instance && instance->inputEnabled; }

void TouchRouter::SetInputEnabled(bool on) {
	if (instance) instance->inputEnabled = on;
}

void TouchRouter::ClearDownList() {
	if (instance) instance->downList.clear();
}

bool TouchRouter::IsHasty() { return instance && instance->restedBefore < unread; }

// Compares the last two touches: less than 2 seconds from lifting the finger to the next touch,
// and at most 70 units apart.
bool TouchRouter::HasStayed() {
	constexpr float moment = 2;
	return instance && instance->restedBefore < moment &&
		   IsSamePlace(instance->lastPlace, instance->placeBefore);
}

Vec2 TouchRouter::LastPlace() { return instance ? instance->lastPlace : Vec2(0); }

bool TouchRouter::IsSamePlace(Vec2 a, Vec2 b) {
	constexpr float astray = 70;
	return glm::distance(a, b) <= astray;
}

void TouchRouter::Rest(float seconds, float longest) {
	if (instance) instance->rest.Begin(seconds, longest);
}

// A new pause never shortens one that is running, as `end` only moves on. Lengths are multiplied
// by the time scale: at scale 2, 0.75 seconds become 1.5 on this clock.
void TouchRouter::Pause::Begin(float seconds, float longest) {
	const Scheduler& time = instance->Time();
	begun = time.Now();
	length = seconds * time.scale;
	end = std::max(end, begun + length);
	latestEnd = std::max(end, time.Now() + longest * time.scale);
}

bool TouchRouter::Pause::IsOn() const { return instance->Time().Now() < end; }

bool TouchRouter::Pause::IsSeen() const {
	constexpr float glance = 0.3f;
	return instance->Time().Now() >= begun + glance * instance->Time().scale;
}

// A caught touch prolongs the pause, but not past `latestEnd`. Begun at 10 with 0.75 and 2.25, it
// ends at 10.75; touches at 10.5, 11.2 and 11.9 move that to 11.25, 11.95 and 12.25, where it
// stops.
bool TouchRouter::Pause::Catches() {
	if (!IsOn()) return false;
	end = std::max(end, std::min(instance->Time().Now() + length, latestEnd));
	return true;
}

void TouchRouter::ReleaseAt(Vec3 worldPoint) {
	if (const Camera* camera = UiCamera::GetCamera(); instance && camera) {
		instance->FingerUp(0, Vec2(camera->WorldToScreen(worldPoint)));
	}
}

void TouchRouter::Awake() { instance = this; }

void TouchRouter::OnEnable() {
	Input& input = Engine::Get().input;
	Gestures& gestures = input.gestures;
	handlers.push_back(gestures.up.Connect([this](int finger, Vec2 at) { FingerUp(finger, at); }));
	handlers.push_back(gestures.move.Connect([this](int finger, Vec2 at) { FingerMove(finger, at); }));
	handlers.push_back(gestures.down.Connect([this](int finger, Vec2 at) { FingerDown(finger, at); }));
	handlers.push_back(gestures.longPress.Connect([this](Vec2 at) { LongPress(at); }));
	handlers.push_back(gestures.swipe.Connect([this](Vec2 at, Gestures::Way way, float) { Swipe(at, way); }));
	handlers.push_back(input.wheel.Connect([this](Vec2 at, float notches) { Wheel(at, notches); }));
}

void TouchRouter::OnDisable() { handlers.clear(); }

// Points outside were clamped onto the edge, so the edge itself has to count as outside.
bool TouchRouter::AcceptsTouch(int finger, Vec2 screen) const {
	if (!inputEnabled || finger != 0) return false;
	const Vec2 point = ScreenSpace::ScreenToDesign(screen);
	const bool inside = point.x > 0 && point.x < screenSize.x && point.y > 0 && point.y < screenSize.y;
	return inside && IsTouchAllowed();
}

// A dialog covers everything else, so it may be answered while screens change.
bool TouchRouter::IsBusy() {
	const bool busy = UiCamera::IsShadeShown() || WaitingScreen::IsBusy() || ScreenManager::IsChanging();
	return busy && !ScreenManager::IsModal();
}

bool TouchRouter::IsTouchAllowed() { return !IsBusy() && (!TutorialLock::locked || TutorialLock::allow); }

// Collects the buttons from front to back, down to the first that doesn't let touches through;
// objects without a button block nothing. Serving comes afterwards, since a handler may destroy
// buttons further back, whose references are then empty.
TouchRouter::Buttons TouchRouter::ForEachHit(Vec2 screen, const std::function<void(TapButton&)>& serve) {
	const Camera* camera = UiCamera::GetCamera();
	if (!camera) return {};

	Buttons under;
	for (GameObject* object : ScreenSpace::PickAll(*camera, screen, {Layer::Interface})) {
		auto* button = object->Get<TapButton>();
		if (!button) continue;
		under.push_back(button);
		if (!button->passThrough) break;
	}
	for (const Ref<TapButton>& button : under) {
		if (button && serve) serve(*button);
	}
	return under;
}

bool TouchRouter::IsStill(Vec2 point) const {
	constexpr float still = 30;
	return glm::distance(point, downAt) <= still;
}

// A hand that goes on with a button of the last screen doesn't mean the one that has come there.
bool TouchRouter::IsDrumming(Vec2 point) {
	if (!IsSamePlace(point, downAt)) return false;
	if (IsBusy()) drumming.Begin(slowestBeat, longestBeats);
	const bool isThere = drummed && drummed->Object().IsActiveInTree();
	return !isThere && drummedOn != ScreenManager::CurrentScreenKind() && drumming.Catches();
}

bool TouchRouter::IsDown(const TapButton& button) const {
	return std::ranges::any_of(downList, [&](const Ref<TapButton>& b) { return b && &*b == &button; });
}

// The second half of a double click isn't meant for the next screen. Other touches are, once it slides in.
Ref<TapButton> TouchRouter::FindEarly(Vec2 screen, bool isDrumming) {
	if (!ScreenManager::IsChanging() || !inputEnabled || TutorialLock::locked) return {};
	const Buttons hits = ForEachHit(screen, {});
	if (isDrumming || hits.empty() || hits.front() == drummed) return {};
	// From this phase on the new screen has agreed to come, so its buttons may be meant.
	const bool isNew = ScreenManager::CurrentPhase() == ScreenManager::Phase::Entering;
	return hits.front()->outlastsScreens || isNew ? hits.front() : Ref<TapButton>();
}

void TouchRouter::Update() {
	// Waits for the finger to be lifted, as a click would. A touch that turns out not to count is
	// dropped, not tried again.
	if (!early || !IsTouchAllowed() || !Engine::Get().input.Touches().empty()) return;
	const Ref<TapButton> button = std::exchange(early, {});
	const bool counts = button->enabled && button->Object().IsActiveInTree() && !rest.IsOn();
	if (ScreenManager::IsModal() || !counts) return;
	// Noted as in FingerDown, so that further taps in this place count as drumming. It comes
	// before the click, which may lead to another screen.
	drummed = button;
	drummedOn = ScreenManager::CurrentScreenKind();
	drumming.Begin(slowestBeat, longestBeats);
	button->Click();
}

void TouchRouter::FingerDown(int finger, Vec2 screen) {
	if (finger != 0) return;
	// Emptied even for a touch that is refused below, so that lifting the finger clicks nothing
	// left from the touch before.
	downList.clear();
	const Vec2 point = ScreenSpace::ScreenToDesign(screen);
	restedBefore = float(Time().Now() - touchedLast);
	placeBefore = std::exchange(lastPlace, point);
	// Must be asked before `downAt` moves, as it measures from the last touch that counted.
	const bool isDrumming = IsDrumming(point);
	early = FindEarly(screen, isDrumming);
	// FingerMove measures from here whether the finger scrolls, though this touch is refused as a
	// normal one.
	if (early) downAt = point;
	// During a rest, a touch in another place gets through once the rest has lasted 0.3 seconds.
	// Others are caught and prolong it.
	const bool isMeant = !IsSamePlace(point, placeBefore) && rest.IsSeen();
	if (isDrumming || !AcceptsTouch(finger, screen) || (!isMeant && rest.Catches())) return;
	downAt = point;
	lastHits = ForEachHit(screen, [&](TapButton& button) {
		if (button.enabled) downList.push_back(button); // else it doesn't click when it wakes meanwhile
		button.TouchDown(point);
	});
	drumming.Begin(slowestBeat, longestBeats);
	drummed = lastHits.empty() ? Ref<TapButton>() : lastHits.front();
	drummedOn = ScreenManager::CurrentScreenKind();
}

void TouchRouter::FingerUp(int finger, Vec2 screen) {
	if (finger != 0) return;
	// Noted and raised even when the touch is refused, so that pressed buttons let go while
	// screens change.
	touchedLast = Time().Now();
	touchEnded.Raise();
	if (!AcceptsTouch(finger, screen)) return;
	const Vec2 point = ScreenSpace::ScreenToDesign(screen);
	ForEachHit(screen, [&](TapButton& button) {
		// TouchUp may destroy the button, so its reference is checked before the click.
		const Ref<TapButton> clicked = button;
		button.TouchUp(point);
		if (clicked && IsDown(button)) button.Click();
	});
}

void TouchRouter::FingerMove(int finger, Vec2 screen) {
	const Vec2 point = ScreenSpace::ScreenToDesign(screen);
	// Stands before the check for acceptance, because an early touch is made while touches are
	// refused.
	if (!IsStill(point)) early = {}; // he scrolls
	if (!AcceptsTouch(finger, screen)) return;
	touchMoved.Raise(point.x, point.y);
	if (!IsStill(point))
		std::erase_if(
			downList, [](const Ref<TapButton>& button) { return button && button->needsStillFinger; });

	const Buttons hits = ForEachHit(screen, {});
	const auto looksPressed = [&](const Ref<TapButton>& button) {
		// A finger that slides back onto its own button presses it again; one that comes from
		// elsewhere does so only with `pressOnEnter`.
		return std::ranges::count(hits, button) > 0 && (button->pressOnEnter || IsDown(*button));
	};
	for (const Ref<TapButton>& button : lastHits)
		if (button && button->autoPress && button->pressed && !looksPressed(button)) button->Release();
	for (const Ref<TapButton>& button : hits)
		if (button->autoPress && !button->pressed && looksPressed(button)) button->Press();
	lastHits = hits;
}

void TouchRouter::LongPress(Vec2 screen) {
	if (!AcceptsTouch(0, screen)) return;
	ForEachHit(screen, [this](TapButton& button) {
		// Buttons without a handler are passed over, so one behind them can still take the press.
		// Clearing the list afterwards also keeps it from any further back.
		if (!button.onLongPress || !button.longPressEnabled || !IsDown(button)) return;
		button.LongPress();
		downList.clear(); // the finger that is lifted next does not click as well
	});
}

void TouchRouter::Swipe(Vec2 screen, Gestures::Way way) {
	// Unlike a click, this needs no button that was noted when the finger went down.
	if (AcceptsTouch(0, screen)) ForEachHit(screen, [way](TapButton& button) { button.Swipe(way); });
}

void TouchRouter::Wheel(Vec2 screen, float notches) {
	if (AcceptsTouch(0, screen)) ForEachHit(screen, [=](TapButton& button) { button.Wheel(notches); });
}
