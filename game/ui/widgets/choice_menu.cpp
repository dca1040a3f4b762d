/*
 * Keeps one menu for the whole game, which the static functions reach through `instance` once
 * Awake has set it. Show builds the rows anew and slides them in, or closes the menu if it is
 * open. Close slides them out and switches the object off when they have gone.
 */
#include "game/ui/widgets/choice_menu.h"

#include "game/ui/framework/touch_router.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"

#include <algorithm>

namespace {

Ref<ChoiceMenu> instance;

constexpr float rowHeight = 62, rowGap = 10, margin = 24, leastWidth = 220, backdropAlpha = 0.6f;

} // namespace

void ChoiceMenu::Awake() {
	instance = this;
	SetActive(false);
}

bool ChoiceMenu::IsOpen() { return instance && instance->isOpen; }

void ChoiceMenu::Show(std::vector<TimedAction> entries) {
	if (!instance) return;
	// The new entries are dropped; to see them, the caller has to ask again.
	if (instance->isOpen) return Close();
	instance->Build(std::move(entries));
}

void ChoiceMenu::Build(std::vector<TimedAction> entries) {
	GameObject& container = itemContainer->Object();
	// Rows and frame of the last time are still here, since Close leaves them in place.
	for (GameObject* old : container.Children()) Destroy(old);

	float width = leastWidth;
	std::vector<LabelButton*> buttons;
	for (TimedAction& entry : entries) {
		const ButtonStyle style = entry.selected ? ButtonStyle::Main : ButtonStyle::Quiet;
		LabelButton& button = AddButton(container, "", {0, 0, width, rowHeight}, -1, style);
		button.label->fitScaleWidth = 0; // the menu grows with it
		button.label->SetText(entry.text);
		button.onClick = [action = std::move(entry.action)] {
			SoundManager::Se().Play(SoundId::Confirm);
			// Closing comes first, so the action already finds IsOpen false.
			Close();
			if (action) action();
		};
		width = std::max(width, button.label->MeasureWidth(entry.text) + 2 * margin);
		buttons.push_back(&button);
	}
	// Three rows make 3 * 72 - 10 = 206, and their middles lie at 72, 0 and -72.
	const float height = buttons.size() * (rowHeight + rowGap) - rowGap;
	float y = (height - rowHeight) / 2;
	// A second pass, because the widest text is known only when every row has been measured.
	for (LabelButton* button : buttons) {
		static_cast<SlicedSprite&>(*button->sprite).size.x = width;
		button->Object().SetLocalPosition({0, y, -1});
		y -= rowHeight + rowGap;
	}
	AddFrame(container, "dialog",
		{-width / 2 - margin, -height / 2 - margin, width + 2 * margin, height + 2 * margin}, 0);

	TouchRouter::Rest(TouchRouter::doubleClick);
	isOpen = true;
	SetActive(true);
	// The fade of a Close may still be running and would work against the new one.
	StopTweens(backdrop->Object());
	Tween(backdrop->Object()).Fade(backdropAlpha, Look::slideSeconds);
	itemContainer->Show();
}

void ChoiceMenu::Close(Fn done) {
	// `done` is called at once when nothing is open, so callers can go on from it either way.
	if (!IsOpen()) {
		if (done) done();
		return;
	}
	TouchRouter::Rest(TouchRouter::doubleClick);
	instance->isOpen = false;
	StopTweens(instance->backdrop->Object());
	Tween(instance->backdrop->Object()).Fade(0, Look::slideSeconds);
	instance->itemContainer->Hide([done = std::move(done)] {
		instance->SetActive(false);
		if (done) done();
	});
}
