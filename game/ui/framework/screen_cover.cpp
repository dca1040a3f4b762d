/*
 * Fades two layers, each reached through static methods that work on the one instance its Awake
 * has stored. The cover hides and uncovers the view; the shade darkens it while a screen or a
 * notice stands in front. The shade goes from Show or Confirm to Hide, which starts the fade, and
 * then to End, which sets the camera back and runs the handler.
 */
#include "game/ui/framework/screen_cover.h"

#include "engine/engine.h"
#include "engine/tween.h"
#include "game/core/game_text.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/look.h"

namespace {

Ref<ScreenCover> cover;
Ref<ScreenShade> shade;

constexpr float shadeAlpha = 0.85f, behindBox = 0.6f; // which darkens what is behind it, too

void Run(const Fn& fn) {
	if (fn) fn();
}

} // namespace

void ScreenCover::Awake() {
	cover = this;
	SetActive(false);
}

void ScreenCover::SetActive(bool on) {
	if (!cover) return;
	// A fade still running would go on changing the alpha that is set next.
	StopTweens(cover->Object());
	cover->sprite->colour.a = 1;
	cover->Object().SetActive(on);
}

void ScreenCover::FadeIn(Fn done) {
	// Without a cover the caller's next step still runs, at once.
	if (!cover) return Run(done);
	SetActive(true);
	cover->sprite->colour.a = 0;
	Tween(cover->Object()).Fade(1, Look::slideSeconds).Then(std::move(done));
}

void ScreenCover::FadeOut(Fn done) {
	if (!cover || !cover->Object().IsActive()) return Run(done);
	StopTweens(cover->Object());
	Tween(cover->Object()).Fade(0, Look::slideSeconds).Then([done = std::move(done)] {
		SetActive(false);
		Run(done);
	});
}

void ScreenCover::WhenShown(Fn done) { ScreenManager::Instance().After(0, std::move(done)); }

void ScreenCover::Hold(Fn done) { WhenShown(std::move(done)); }

void ScreenShade::Awake() {
	shade = this;
	CachedRenderer()->SetEnabled(false);
}

bool ScreenShade::IsShown() { return shade && shade->shown; }

void ScreenShade::Show(Fn onClosed, int screen) {
	if (!shade) return;
	// Ends the fade-out now, so that the former handler runs before the new one takes its place.
	if (shade->hiding) shade->End();
	shade->shown = true;
	shade->onClosed = std::move(onClosed);
	UiCamera::CloseBoth();
	UiCamera::SetDepthBack();
	UiCamera::SetEnabled(true);
	UiCamera::SetShadeShown(false);
	shade->Fade(shadeAlpha, {});
	ScreenManager::ChangeScreen(screen);
}

void ScreenShade::Hide() {
	// The flag lets a second call pass by while the fade runs.
	if (!IsShown() || std::exchange(shade->hiding, true)) return;
	ScreenManager::LeaveScreen();
	shade->Fade(0, [] { shade->End(); });
}

void ScreenShade::Close(Fn onHidden) {
	if (!IsShown() || shade->hiding) return;
	// Replaces the handler that Show or Confirm was given.
	shade->onClosed = std::move(onHidden);
	Hide();
}

void ScreenShade::End() {
	shown = hiding = false;
	CachedRenderer()->SetEnabled(false);
	if (!ScreenManager::IsModal()) { // else a question has come up meanwhile
		UiCamera::SetEnabled(false);
		UiCamera::SetShadeShown(true);
	}
	UiCamera::SetDepthFront();
	// Emptied before it runs, so a handler that calls Show can set its own successor.
	Run(std::exchange(onClosed, {})); // last: it may open a dialog, which needs the camera
}

void ScreenShade::Confirm(DialogBuilder box, Fn onHidden) {
	if (!shade) return;
	shade->shown = true;
	shade->onClosed = std::move(onHidden);
	shade->Fade(behindBox, {});
	box.AddButton(GameText::Get("button_ok"), Hide);
	DialogBuilder::Show(std::move(box));
}

void ScreenShade::Drop() {
	if (!shade) return;
	StopTweens(shade->Object());
	shade->shown = shade->hiding = false;
	// Dropped without being run, unlike in End.
	shade->onClosed = {};
	shade->CachedRenderer()->SetEnabled(false);
	UiCamera::SetDepthFront();
}

void ScreenShade::Fade(float to, Fn done) {
	StopTweens(Object());
	CachedRenderer()->SetEnabled(true);
	Tween(Object()).Fade(to, Look::slideSeconds).Then(std::move(done));
}
