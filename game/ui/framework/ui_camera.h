#pragma once

#include "engine/behaviour_base.h"
#include "engine/camera.h"
#include "game/ui/framework/tap_button.h"

class StatusBar;
class StatusHeader;

// The interface camera and what hangs on it: status bar above, menu buttons below, the shade between screens
// and dialogs. Every operation is safe while none exists.
class UiCamera : public BehaviourBase {
public:
	enum MenuButton { Home, Team, Cards, Shop, Social, Others };

	static UiCamera* Instance();
	static Camera* GetCamera();
	static GameObject* RootTransform(); // anchor of overlay views: the upper left corner of the view
	static StatusBar* GetStatusBar();
	static StatusHeader* GetStatusHeader();
	static void SetEnabled(bool);
	static void SetDepthBack(), SetDepthFront();

	// In view means: the bar has slid in and the six buttons work.
	static bool IsHeaderShown();
	static float ShowHeader(), HideHeader(); // seconds
	static float ShowStatusBar();            // for results, which count in it: the menu stays away
	static void OpenBoth(), CloseBoth(), OpenPanelC(), ClosePanelC(), ClosePanelD(), ClosePanels();
	static void SetFade(bool menuShown); // five of the menu buttons

	static bool IsShadeShown(); // while it is, no button takes touches
	static void SetShadeShown(bool);
	static void FadeShadeIn(Fn done = {}), FadeShadeOut(Fn done = {});

	static void ShowTabHighlight(int index), ClearTabHighlight();
	static void GoToScreen(int id, bool force = false);
	static void RegisterListeners(); // again after GameServer::Reset
	static void RefreshHeader();

	Ref<Camera> camera;
	Ref<GameObject> root, header;
	Ref<StatusBar> statusBar;
	Ref<StatusHeader> statusHeader;
	std::vector<Ref<TapButton>> menuButtons;
	Ref<Sprite> fadeOverlay, shadeOverlay;

	void Awake() override;
	void Start() override;
	Coroutine ShowHeaderAndWait(), HideHeaderAndWait();

private:
	void SetMenuEnabled(bool);
	void FadeMenu(bool shown);

	Connection refreshed;
	bool headerShown = false, menuShown = false, shadeShown = false;
};
