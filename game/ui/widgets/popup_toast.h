#pragma once

#include "game/core/behaviour.h"

#include <string>

// A line above the title that tells what has just happened and goes by itself. A new one takes the place of
// the old.
class PopupToast : public BehaviourBase {
public:
	static Ref<PopupToast> Show(std::string text);

private:
	Coroutine AnimateIn();
	void SetAlpha(float);
};

// News that come while the player does something else: a strip below the header that slides away.
class HeaderBanner : public BehaviourBase {
public:
	static Ref<HeaderBanner> Show(std::string sprite, std::string text); // a sprite of ui/common
	static bool IsFree(); // there is a header, and nothing runs there

	void Update() override;

private:
	Coroutine Run(std::string sprite, std::string text);

	Ref<GameObject> strip;
	bool isOut = false;
};
