#include "game/battle/views/board_touch.h"

#include "engine/engine.h"
#include "game/ui/framework/screen_cover.h"
#include "game/ui/framework/screen_manager.h"

#include <utility>

namespace {

constexpr float holdSeconds = 0.5f, stillPixels = 24;

void Tell(const Fn& handler) {
	if (handler) handler();
}

} // namespace

bool BoardTouchDispatcher::IsCovered() { return ScreenManager::IsModal() || ScreenShade::IsShown(); }

BoardButton* BoardTouchDispatcher::FindButton(Vec2 screen) const {
	for (const Picked& hit : Pick(camera->RayAt(screen), {Layer::Board, Layer::BoardTouch})) {
		auto* button = hit.collider->Object().Get<BoardButton>();
		if (button && button->IsEnabled()) return button;
	}
	return nullptr;
}

void BoardTouchDispatcher::LetGo() {
	if (const auto button = std::exchange(pressedButton, {})) Tell(button->released);
}

void BoardTouchDispatcher::Update() {
	const auto touches = Engine::Get().input.Touches();
	if (touches.size() != 1 || IsCovered()) return LetGo();

	const Touch touch = touches.front();
	const Ref<BoardButton> under = FindButton(touch.position);
	if (touch.phase == Touch::Began) {
		LetGo();
		pressPlace = touch.position;
		pressSeconds = 0;
		wasHeld = false;
		pressedButton = under;
		if (under) Tell(under->pressed);
	} else if (touch.phase >= Touch::Ended) {
		const bool isTap = touch.phase == Touch::Ended && under && under == pressedButton && !wasHeld;
		LetGo();
		if (isTap && under) Tell(under->tapped);
	} else {
		pressSeconds += Time().Delta();
		if (glm::distance(touch.position, pressPlace) > stillPixels) pressSeconds = 0;
		if (pressedButton && !wasHeld && pressSeconds >= holdSeconds && pressedButton->held) {
			wasHeld = true;
			pressedButton->held();
		}
	}
}
