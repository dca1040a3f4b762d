#pragma once

#include "game/ui/framework/screen_base.h"
#include "game/ui/widgets/label_button.h"
#include "game/ui/widgets/slide_panel.h"

// 110002: which of three monsters comes along from the start.
class AccountKindScreen : public ScreenBase {
public:
	std::array<Ref<SlidePanel>, 3> kindButtons;
	Ref<TextSlidePanel> hint;

	void OnEnter() override;
	float TransitionIn() override;
	float TransitionOut() override;
};

// 110004: the chosen one from near. Taking it makes the player.
class AccountKindConfirmScreen : public ScreenBase {
public:
	Ref<SlidePanel> panel;
	Ref<Sprite> picture;
	Ref<TextLabel> name, text;
	Ref<GameObject> starParent;

	void OnEnter() override;
	float TransitionIn() override;
	float TransitionOut() override;
	static void Submit();

private:
	void BuildStars();
};

void BuildAccountKindScreen(GameObject& root);
void BuildAccountKindConfirmScreen(GameObject& root);
