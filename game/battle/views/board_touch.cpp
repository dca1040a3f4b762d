/*
 * Turns the touches of one finger into calls on the buttons below it. Update finds the button
 * under the finger each frame; a touch that begins sets the state, one that goes on may move to
 * another button or rest on it, and one that ends is released and perhaps tapped. A second finger
 * or a cover ends the service until a new touch begins.
 */
#include "game/battle/views/board_touch.h"

#include "engine/engine.h"
#include "game/ui/framework/screen_cover.h"
#include "game/ui/framework/screen_manager.h"

#include <utility>

namespace {

constexpr float holdSeconds = 0.5f, stillPixels = 24, doubleClickSeconds = 0.3f;

void Tell(const Fn& handler) {
	if (handler) handler();
}

} // namespace

bool BoardTouchDispatcher::IsCovered() { return ScreenManager::IsModal() || ScreenShade::IsShown(); }

// A hit without an enabled button is passed over, so a button behind it can still be found.
BoardButton* BoardTouchDispatcher::FindButton(Vec2 screen) const {
	for (const Picked& hit : Pick(camera->RayAt(screen), {Layer::Board, Layer::BoardTouch})) {
		auto* button = hit.collider->Object().Get<BoardButton>();
		if (button && button->IsEnabled()) return button;
	}
	return nullptr;
}

// The field is emptied before the handler runs, so a handler that leads back here does not release
// twice.
void BoardTouchDispatcher::LetGo() {
	if (const auto button = std::exchange(touchedButton, {})) Tell(button->released);
}

// From one that explains itself, or from nowhere, a finger may go on to others that do so.
void BoardTouchDispatcher::MoveOnto(const Ref<BoardButton>& under) {
	const bool isBusy = pressedButton && !pressedButton->held; // such as with a gem
	if (isBusy || !under || !under->held || under == touchedButton) return;
	LetGo();
	touchedButton = under;
}

// The first that is asked waits until the finger rests, those after it answer at once.
void BoardTouchDispatcher::Rest(Vec2 place) {
	const double now = Time().Now();
	if (glm::distance(place, rest.place) > stillPixels) rest = {place, now};
	// With nothing explained yet the finger must rest for half a second; after that another button
	// is due at once, and the same one is not repeated.
	const bool isDue = explained ? explained != touchedButton : now - rest.time >= holdSeconds;
	if (!isDue || !touchedButton || !touchedButton->held) return;
	explained = touchedButton;
	touchedButton->held();
}

void BoardTouchDispatcher::Update() {
	const auto touches = Engine::Get().input.Touches();
	if (IsCovered()) coveredAt = Time().Now();
	if (touches.size() != 1 || IsCovered()) {
		isServed = false;
		return LetGo();
	}
	const Touch touch = touches.front();
	const Ref<BoardButton> under = FindButton(touch.position);
	if (touch.phase == Touch::Began) {
		LetGo();
		isServed = true;
		// If the cover was last there at 10.0 s, a touch at 10.2 cannot tap, one at 10.4 can.
		mayTap = Time().Now() - coveredAt > doubleClickSeconds;
		rest = {touch.position, Time().Now()};
		explained = {};
		pressedButton = touchedButton = under;
		if (under) Tell(under->pressed);
	} else if (touch.phase >= Touch::Ended) {
		// Both buttons may be empty and so equal, hence the check of `under` below. The release
		// comes before the tap.
		const bool isTap =
			touch.phase == Touch::Ended && isServed && mayTap && under == pressedButton && !explained;
		LetGo();
		if (isTap && under) Tell(under->tapped);
	} else if (isServed) {
		MoveOnto(under);
		if (under == touchedButton) Rest(touch.position);
	}
}
