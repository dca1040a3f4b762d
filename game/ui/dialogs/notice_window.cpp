/*
 * Builds a notice from parts, with a title, a message and one button, and puts it over a dimmed
 * screen. Show replaces a notice that is still up, lays the parts out from top to bottom and calls
 * Open; Press closes the window and then runs the record's handler. It holds a modal state of its
 * own, Modal::Notice, from Open to Close.
 */
#include "game/ui/dialogs/notice_window.h"

#include "engine/tween.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"

namespace {

Ref<NoticeWindow> current;

constexpr float width = 540, margin = 40, buttonHeight = 70, gap = 28;
constexpr float depth = -4500; // nearer than every dialog
constexpr float dimness = 0.6f;

} // namespace

NoticeWindow* NoticeWindow::Current() { return current.Get(); }

void NoticeWindow::Show(NoticeRecord record) {
	GameObject* root = UiCamera::RootTransform();
	if (!root) return;
	// Goes without Close or its handler. Modal::Notice stays set, and Open sets it again for the
	// new one.
	if (current) Destroy(current->Object());
	UiCamera::SetEnabled(true); // a battle may have switched it off

	GameObject& object = AddPart(*root, "notice", 0, 0, depth);
	current = object.Add<NoticeWindow>();
	current->fade = AddWhite(object, {0, 0, screenSize.x, screenSize.y}, 50, {0, 0, 0, 0});
	current->fade->Object().Add<BoxCollider>();
	// Has no handler: it takes the touches beside the window, and the button alone closes the
	// notice.
	current->fade->Object().Add<TapButton>();

	GameObject& window = AddPart(object, "window", screenSize.x / 2, screenSize.y / 2);
	current->window = window;
	GameObject& content = AddPart(window, "content");
	float y = margin;
	const auto add = [&](std::string text, int size, Colour colour) {
		// An empty text takes no room, not even a gap.
		if (text.empty()) return;
		TextLabel& label = AddLabel(content, "", 0, y, -2,
			{.size = size, .colour = colour, .anchor = Anchor::Upper, .width = width - 80, .wraps = true});
		label.SetText(std::move(text));
		// With a title 40 high and a message 60 high, y goes 40, 108, 196; the button and the
		// margin make it 306, and the content is raised by 153 to be centred.
		y += label.Mesh().WorldBounds().size.y + gap;
	};
	add(std::move(record.title), Look::title - 4, Look::accent);
	add(std::move(record.message), Look::body, Look::text);
	LabelButton& button = AddButton(content, "button_ok", {-120, y, 240, buttonHeight}, -4);
	if (!record.buttonCaption.empty()) button.SetLabel(std::move(record.buttonCaption));
	current->onButton = std::move(record.onButton);
	// Captures this window, not the shared reference, which may point to a later notice.
	button.onClick = [shown = current] { shown->Press(); };
	y += buttonHeight + margin;
	// Added last, as its height is known only after the texts are measured.
	AddFrame(content, "dialog", {-width / 2, 0, width, y});
	content.SetLocalPosition({0, y / 2, 0});
	current->Open();
}

void NoticeWindow::Open() {
	ScreenManager::SetModal(true, ScreenManager::Modal::Notice);
	Tween(fade->Object()).Fade(dimness, Look::slideSeconds);
	window->SetLocalScale({0, 0, 1});
	Tween(*window).Scale(Vec3(1), Look::slideSeconds);
}

void NoticeWindow::Press() {
	if (closing) return;
	SoundManager::Se().Play(SoundId::Confirm);
	// Comes before the handler: if that shows another notice, the new one sets Modal::Notice after
	// this one has released it.
	Close();
	if (onButton) onButton();
}

void NoticeWindow::Close() {
	closing = true;
	// Released when the closing begins, not when the animation ends.
	ScreenManager::SetModal(false, ScreenManager::Modal::Notice);
	Tween(fade->Object()).Fade(0, Look::slideSeconds);
	Tween(*window).Scale({0, 0, 1}, Look::slideSeconds).Then([this] { Destroy(Object()); });
}
