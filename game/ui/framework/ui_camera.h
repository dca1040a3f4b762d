#pragma once

#include "engine/camera.h"
#include "engine/render.h"
#include "game/core/behaviour.h"

#include <array>

class LabelButton;
class StatusBar;
class StatusHeader;
class TapButton;

// The interface camera and what hangs on it: the status bar above the screens, the menu below, the shade.
// Every operation is safe while there is none.
class UiCamera : public BehaviourBase {
public:
	static UiCamera* Instance();
	static Camera* GetCamera();
	static GameObject* RootTransform(); // the view's upper left corner, for what lies over the screens
	static StatusBar* GetStatusBar();
	static void SetEnabled(bool);
	static void SetDepthBack(), SetDepthFront(); // of the header

	// The status bar and the menu. Open: they have slid in, and the menu buttons work. Seconds.
	static float OpenBoth(), CloseBoth();
	static bool IsHeaderShown();
	static float ShowStatusBar();        // for results, which count in it themselves; seconds
	static void SetFade(bool menuShown); // all menu buttons but the last

	static bool IsShadeShown(); // while it is, no button takes touches
	static void SetShadeShown(bool);

	static void ShowTabHighlight(int index), ClearTabHighlight();
	static void GoToScreen(int id, bool force = false); // as a menu button does
	static void RefreshHeader();                        // shows the player's values

	static constexpr int menuSize = 6;

	Ref<Camera> camera;
	Ref<GameObject> root, backdrop, header;
	Ref<GameObject> menuGroup; // five buttons that come and go
	Ref<StatusBar> statusBar;
	Ref<StatusHeader> statusHeader;
	std::array<Ref<TapButton>, menuSize> menuButtons;
	Ref<Sprite> shadeOverlay;

	void Awake() override;
	void Start() override;
	void Update() override;

private:
	void SetOpen(bool);
	void SetHeaderDepth(float z);

	bool headerShown = false, menuShown = true, shadeShown = false, refreshSuspended = false;
};
