#pragma once

#include "engine/render.h"
#include "game/core/behaviour.h"

#include <string>

// What somebody outside the game wants the player to know.
struct NoticeRecord {
	std::string title, message, buttonCaption;
	Fn onButton;
};

// Shows a notice above everything else. A new one takes the place of the old, whose button is never pressed.
class NoticeWindow : public BehaviourBase {
public:
	static void Show(NoticeRecord);
	static NoticeWindow* Current();
	void Press(); // its button

private:
	void Open(), Close();

	Fn onButton;
	Ref<Sprite> fade;
	Ref<GameObject> window;
	bool closing = false;
};
