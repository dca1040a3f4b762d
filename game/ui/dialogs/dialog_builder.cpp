/*
 * Collects the parts of a message box and hands them to DialogWindow. The setters and Add methods
 * return the builder, so that calls can be chained, and enforce the limits by logging and dropping
 * what is too much. Show takes the finished builder by value and moves it into the window, which
 * from then on holds its parts and the last selected choice.
 */
#include "game/ui/dialogs/dialog_builder.h"

#include "game/core/call_logger.h"
#include "game/core/game_text.h"
#include "game/net/game_server.h"
#include "game/ui/dialogs/dialog_window.h"
#include "game/ui/framework/touch_router.h"
#include "game/ui/framework/ui_camera.h"

#include <algorithm>
#include <fmt/format.h>

DialogBuilder::DialogBuilder(std::string message) {
	SetMessage(std::move(message));
	// The empty text becomes the "OK" label in AddButton.
	AddButton(std::string());
}

DialogBuilder::DialogBuilder(std::string title, std::string message) : DialogBuilder(std::move(message)) {
	this->title = std::move(title);
}

// Message and content shut each other out, and the first one set wins. A message may replace a
// message, and an empty one does not count as set.
DialogBuilder& DialogBuilder::SetMessage(std::string text) {
	if (content)
		CallLogger::Log("dialog has a content already: message dropped");
	else
		message = std::move(text);
	return *this;
}

DialogBuilder& DialogBuilder::SetContent(Ref<GameObject> object) {
	if (!message.empty())
		CallLogger::Log("dialog has a message already: content dropped");
	else
		content = object;
	return *this;
}

void DialogBuilder::AddObject(std::vector<Ref<GameObject>>& group, Ref<GameObject> object) {
	if (group.size() == maxObjects)
		CallLogger::Log(fmt::format("dialog has {} objects already", maxObjects));
	else
		group.push_back(object);
}

DialogBuilder& DialogBuilder::AddIcon(Ref<GameObject> object) {
	AddObject(icons, object);
	return *this;
}

DialogBuilder& DialogBuilder::AddExtra(Ref<GameObject> object) {
	AddObject(extras, object);
	return *this;
}

DialogBuilder& DialogBuilder::AddChoice(DialogBuilderChoice choice) {
	choices.push_back(std::move(choice));
	return *this;
}

// The overload with text and onClick ends here too, so the limit and the default label hold for
// both.
DialogBuilder& DialogBuilder::AddButton(DialogBuilderButton button) {
	if (buttons.size() == maxButtons) {
		CallLogger::Log(fmt::format("dialog has {} buttons already", maxButtons));
		return *this;
	}
	if (button.text.empty()) button.text = GameText::Get("button_ok");
	buttons.push_back(std::move(button));
	return *this;
}

DialogBuilder& DialogBuilder::AddButton(std::string text, Fn onClick) {
	DialogBuilderButton button;
	button.text = std::move(text);
	button.onClick = std::move(onClick);
	return AddButton(std::move(button));
}

// Gives a position in `buttons`: for Yes and No without a flag it is 1, the last. If the middle
// one of three has answersBack, it is 1 as well. There must be at least one button.
std::size_t DialogBuilder::AnswerToBack() const {
	const auto chosen = std::ranges::find_if(buttons, &DialogBuilderButton::answersBack);
	return std::size_t((chosen == buttons.end() ? std::prev(chosen) : chosen) - buttons.begin());
}

void DialogBuilder::Show(DialogBuilder builder, DialogType type, float depth) {
	if (GameServer::Player().inBattle) {
		UiCamera::SetEnabled(true);
		UiCamera::SetDepthBack();
		UiCamera::SetShadeShown(false);
	}
	// Input may have been switched off by whoever opens the dialog, and then no button could be
	// pressed.
	TouchRouter::SetInputEnabled(true);
	DialogWindow::Open(std::move(builder), type, depth);
}

void DialogBuilder::CloseCurrent() { DialogWindow::CloseAll(); }

bool DialogBuilder::IsOpen() { return DialogWindow::Current() != nullptr; }

int DialogBuilder::SelectedChoice() { return DialogWindow::selectedChoice; }
