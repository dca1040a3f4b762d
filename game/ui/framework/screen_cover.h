#pragma once

#include "engine/render.h"
#include "game/core/behaviour.h"
#include "game/ui/dialogs/dialog_builder.h"
#include "game/ui/framework/screen_id.h"

// Full-screen black above all but dialogs. A battle's end puts it up, the next screen fades it out.
class ScreenCover : public BehaviourBase {
public:
	static void SetActive(bool);
	static void FadeIn(Fn done = {}), FadeOut(Fn done = {});
	static void WhenShown(Fn), Hold(Fn); // both run in the next frame, cover or not

	Ref<Sprite> sprite;
	void Awake() override;
};

// Darkens the battle behind the in-battle menu, screen 150010, or another screen that it needs.
class ScreenShade : public BehaviourBase {
public:
	static bool IsShown(); // until the last of it has gone
	// `onClosed` runs when Hide has faded the shade out.
	static void Show(Fn onClosed, int screen = ScreenId::Pause);
	// A box over the battle whose only button takes the shade away, too.
	static void Confirm(DialogBuilder, Fn onHidden);
	static void Hide();             // holds the battle until it has faded; nothing unless shown
	static void Close(Fn onHidden); // hides it, then runs that in place of `onClosed`
	static void Drop();             // at once: there is no battle left to go back to

	void Awake() override;

private:
	void Fade(float to, Fn done);
	void End();

	Fn onClosed;
	bool shown = false, hiding = false;
};
