/*
 * Gives a screen its shared parts and its default ways in, back and out. Initialize borrows the
 * parts it uses from the manager, Prepare attaches them to this screen and sets them up, and the
 * transitions slide them. As the same parts serve one screen after another, the setup of a side
 * button writes text, side and handler anew. The transitions return the time they take, 0.2
 * seconds.
 */
#include "game/ui/framework/screen_base.h"

#include "game/core/event_hub.h"
#include "game/core/game_text.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/sound/sound_manager.h"

namespace {

constexpr float transitionSeconds = 0.2f;

// A part already set is kept; one that isn't used is let go, even if the builder set it.
template <class Part> void Lend(Ref<Part>& own, bool uses, const Ref<Part>& shared) {
	if (!uses)
		own = {};
	else if (!own)
		own = shared;
}

void SetupSideButton(
	SideButton& part, GameObject& screen, std::string text, bool left, bool main, Fn onClick) {
	part.Object().Attach(screen, {0, -775, -20});
	part.Configure(std::move(text), left);
	part.button->SetSelected(main);
	// The handlers passed in go by the manager and hold no pointer to the screen.
	part.button->onClick = [onClick = std::move(onClick)] {
		SoundManager::Se().Play(SoundId::Confirm);
		onClick();
	};
}

} // namespace

void ScreenBase::Initialize() {
	const ScreenManager& manager = ScreenManager::Instance();
	Lend(titleBar, usesTitleBar, manager.titleBar);
	Lend(infoBar, usesInfoBar, manager.infoBar);
	Lend(sideButton2, usesSideButton2, manager.sideButton2);
	Lend(sideButton1, usesSideButton1, manager.sideButton1);
}

bool ScreenBase::Prepare() {
	SetupParts();
	return true;
}

void ScreenBase::SetupParts() {
	if (titleBar) SetupTitleBar();
	if (infoBar) SetupInfoBar();
	if (sideButton2) SetupSideButton2();
	if (sideButton1) SetupSideButton1();
}

void ScreenBase::SetupTitleBar() {
	titleBar->Object().Attach(Object(), {640, -115, 50});
	titleBar->SetTitle(titleKey);
	titleBar->ShowNormal();
}

void ScreenBase::SetupInfoBar() {
	infoBar->Object().Attach(Object(), {0, -75, -180});
	infoBar->Setup();
}

void ScreenBase::SetupSideButton1() {
	// Without a key the button keeps the label it has.
	std::string text = sideKey1.empty() ? GetSideButton1Label() : GameText::Get(sideKey1);
	SetupSideButton(*sideButton1, Object(), std::move(text), true, mainSideButton == 1,
		[] { ScreenManager::RaiseSideButton1(); });
}

void ScreenBase::SetupSideButton2() {
	std::string text = sideKey2.empty() ? GetSideButton2Label() : GameText::Get(sideKey2);
	SetupSideButton(*sideButton2, Object(), std::move(text), false, mainSideButton == 2,
		[] { ScreenManager::RaiseSideButton2(); });
}

float ScreenBase::TransitionIn() {
	for (const Ref<SharedPart>& part : Parts()) {
		// Parts this screen doesn't use are empty here.
		if (!part) continue;
		part->SetActive(true);
		part->SlideIn();
	}
	// Raised as the slide begins, not at its end.
	EventHub::screenShown.Raise(*this, screenId);
	return transitionSeconds;
}

void ScreenBase::OnBack() {
	if (backScreen == 0) return;
	SoundManager::Se().Play(SoundId::Back);
	const int asker = ScreenManager::CameFrom();
	// If 7 led here, back leads to 7; with 0 and a backScreen of 3 it leads to 3 and sets
	// beginsWay.
	ScreenManager::beginsWay = asker == 0; // else it would lead back here
	ScreenManager::ChangeScreen(asker != 0 ? asker : backScreen);
}

float ScreenBase::TransitionOut() {
	for (const Ref<SharedPart>& part : Parts()) {
		if (part) part->SlideOut();
	}
	return transitionSeconds;
}

std::array<Ref<SharedPart>, 4> ScreenBase::Parts() const {
	return {titleBar, infoBar, sideButton1, sideButton2};
}

void ScreenBase::InvokeClosed() {
	// With a handler, clearing the wait flag is left to it.
	if (onClosed)
		onClosed();
	else
		ScreenManager::SetWaiting(false);
}

void ScreenBase::SetSideButton1Value(int value) {
	// 0 and below count as none.
	if (sideButton1) sideButton1->button->SetDisabled(value <= 0);
}

void ScreenBase::SetSideButton2Value(int value) {
	if (sideButton2) sideButton2->button->SetDisabled(value <= 0);
}

std::string ScreenBase::GetSideButton1Label() const { return sideButton1 ? sideButton1->Label() : ""; }

std::string ScreenBase::GetSideButton2Label() const { return sideButton2 ? sideButton2->Label() : ""; }
