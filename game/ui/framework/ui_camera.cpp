/*
 * Keeps the one interface camera that the static functions work through, and ties the menu buttons
 * to their screens. Awake registers the instance before Start uses those functions; without an
 * instance they do nothing or return null, false or 0. SetOpen holds the state that opening,
 * closing and refreshing share: whether the header is shown decides if values count up or are
 * simply set. A refresh notice from the server leads to RefreshHeader, which fills the bar from
 * the player's profile.
 */
#include "game/ui/framework/ui_camera.h"

#include "engine/tween.h"
#include "game/core/local_settings.h"
#include "game/core/sort_key.h"
#include "game/net/game_server.h"
#include "game/net/progress_step.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/touch_router.h"
#include "game/ui/look.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/widgets/status_header.h"

namespace {

Ref<UiCamera> instance;

constexpr int selectionMode = int(SortKey::CanLevelUp); // of the card box; it ends with the screen
// In the order of menuButtons: the same index picks button and screen.
constexpr std::array<int, UiCamera::menuSize> menuScreens{ScreenId::AreaMap, ScreenId::Team,
	ScreenId::CardList, ScreenId::Shop, ScreenId::OtherMenu, ScreenId::OthersMenu};
constexpr float menuHeight = 130, statusBarSeconds = 0.5f;

} // namespace

void UiCamera::Awake() { instance = this; }

void UiCamera::Start() {
	ClearTabHighlight();
	SetDepthBack();
	statusBar->Init();
	statusBar->HideNow();
	statusHeader->HideNow();
	SetOpen(false);
	for (int i = 0; i < menuSize; ++i) {
		menuButtons[i]->outlastsScreens = true;
		menuButtons[i]->onClick = [id = menuScreens[i]] {
			LocalSettings& settings = LocalSettings::Instance();
			// The selection ends here: the usual order comes back, and the change is forced, since
			// the card list may already be the current screen and would otherwise be left as it
			// is.
			const bool selecting = id == ScreenId::CardList && settings.cardSort == selectionMode;
			if (selecting) settings.cardSort = settings.cardSortNormal.Get();
			const int step = ProgressStep::Get();
			// From growing up to, but not including, drawing, the card button leads to the first
			// choice instead.
			const bool isLearning = step >= ProgressStep::growing && step < ProgressStep::drawing;
			GoToScreen(id == ScreenId::CardList && isLearning ? ScreenId::FirstChoice : id, selecting);
		};
		// The last button gets no highlight.
		if (i == menuSize - 1) break;
		menuButtons[i]->onTouchDown = [i](Vec2) { ShowTabHighlight(i); };
	}
	Own(TouchRouter::touchEnded.Connect([] { ClearTabHighlight(); }));
	Own(GameServer::RefreshNotice().Connect([] { RefreshHeader(); }));
	RefreshHeader();
}

// The battle shows through the interface, which then only carries dialogs.
void UiCamera::Update() {
	const bool inBattle = GameServer::Player().inBattle;
	backdrop->SetActive(!inBattle);
	header->SetActive(!inBattle);
}

UiCamera* UiCamera::Instance() { return instance.Get(); }

Camera* UiCamera::GetCamera() { return instance ? instance->camera.Get() : nullptr; }

GameObject* UiCamera::RootTransform() { return instance ? instance->root.Get() : nullptr; }

StatusBar* UiCamera::GetStatusBar() { return instance ? instance->statusBar.Get() : nullptr; }

void UiCamera::SetEnabled(bool on) {
	if (instance) instance->camera->SetEnabled(on);
}

void UiCamera::SetDepthBack() {
	if (instance) instance->SetHeaderDepth(5010);
}

void UiCamera::SetDepthFront() {
	if (instance) instance->SetHeaderDepth(5000);
}

void UiCamera::SetHeaderDepth(float z) {
	const Vec3 place = header->LocalPosition();
	header->SetLocalPosition({place.x, place.y, z});
}

// Header and menu

void UiCamera::SetOpen(bool on) {
	headerShown = on;
	refreshSuspended = false;
	for (const Ref<TapButton>& button : menuButtons) button->enabled = on;
}

float UiCamera::OpenBoth() {
	if (!instance) return 0;
	// Must come before the refresh, which would return while suspended and would set the values at
	// once instead of counting to them.
	instance->SetOpen(true);
	RefreshHeader();
	instance->statusHeader->SlideIn();
	return instance->statusBar->SlideIn();
}

// After ShowStatusBar the header counts as closed, so this returns 0 and leaves the bar where it
// is.
float UiCamera::CloseBoth() {
	if (!IsHeaderShown()) return 0;
	instance->SetOpen(false);
	instance->statusHeader->SlideOut();
	return instance->statusBar->SlideOut();
}

bool UiCamera::IsHeaderShown() { return instance && instance->headerShown; }

float UiCamera::ShowStatusBar() {
	if (!instance) return 0;
	// An open header already has its bar in view, so only the other part has to go. This is asked
	// before SetOpen(false) changes the answer.
	if (instance->headerShown)
		instance->statusHeader->SlideOut();
	else
		instance->statusBar->SlideIn();
	instance->SetOpen(false);
	// After SetOpen, which clears it. From here on RefreshHeader leaves the bar alone until the
	// next SetOpen.
	instance->refreshSuspended = true;
	return statusBarSeconds;
}

void UiCamera::SetFade(bool shown) {
	// Asking again for the same state must not start the slide anew.
	if (!instance || instance->menuShown == shown) return;
	instance->menuShown = shown;
	GameObject& group = *instance->menuGroup;
	StopTweens(group);
	// Also when hiding: the group has to be active to be seen sliding down by its 130, and is
	// turned off only at the end.
	group.SetActive(true);
	Tween(group).MoveY(shown ? 0 : -menuHeight, Look::slideSeconds).Ease(Ease::OutCubic).Then([shown] {
		instance->menuGroup->SetActive(shown);
	});
}

// Clears first, so at most one tab is lit. An index out of range just leaves all dark.
void UiCamera::ShowTabHighlight(int index) {
	ClearTabHighlight();
	if (!instance) return;
	auto& highlights = instance->statusHeader->tabHighlights;
	if (index >= 0 && index < int(highlights.size())) highlights[index]->SetEnabled(true);
}

void UiCamera::ClearTabHighlight() {
	if (!instance) return;
	for (const Ref<Renderer>& highlight : instance->statusHeader->tabHighlights) highlight->SetEnabled(false);
}

void UiCamera::GoToScreen(int id, bool force) {
	SoundManager::Se().Play(SoundId::Confirm);
	const int current = ScreenManager::CurrentScreenKind();
	// Without force, nothing happens while there is no screen or when the wanted one is already
	// up; the sound has played all the same.
	if (!force && (current == 0 || current == id)) return;
	// Going from the confirmation to the team is still part of preparing the battle, so it alone
	// does not begin a new way. Set before ChangeScreen.
	const bool choosesForBattle = id == ScreenId::Team && current == ScreenId::TeamConfirm;
	ScreenManager::beginsWay = !choosesForBattle;
	GameServer::Player().returnAction = {}; // he has other plans now
	ScreenManager::ChangeScreen(id);
}

void UiCamera::RefreshHeader() {
	const auto profile = GameServer::Player().profile;
	// Without a profile there is nothing to show yet.
	if (!instance || instance->refreshSuspended || !profile) return;
	StatusBar& bar = *instance->statusBar;
	bar.SetPlayerName(profile->name);
	bar.SetLevel(profile->level);
	bar.SetExperience(profile->ExperienceIntoLevel(), profile->ExperienceForLevel());
	bar.SetPortrait(profile->FeaturedCard());
	if (instance->headerShown) {
		bar.CountCoinsTo(profile->user.coins);
		bar.CountTo(profile->Diamonds());
	} else { // nobody sees them change
		bar.ShowCoins(profile->user.coins);
		bar.SetCountNow(profile->Diamonds());
	}
	instance->statusHeader->ShowPlayerValues();
	instance->statusHeader->RestartTimer();
}

// Shade

bool UiCamera::IsShadeShown() { return instance && instance->shadeShown; }

void UiCamera::SetShadeShown(bool on) {
	if (!instance) return;
	instance->shadeShown = on;
	GameObject& overlay = instance->shadeOverlay->Object();
	// A tween still running would go on changing what is set here at once.
	StopTweens(overlay);
	instance->shadeOverlay->colour.a = on ? 1 : 0;
	overlay.SetActive(on);
}
