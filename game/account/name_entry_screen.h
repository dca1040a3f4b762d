#pragma once

#include "game/ui/framework/screen_base.h"
#include "game/ui/widgets/label_button.h"
#include "game/ui/widgets/slide_panel.h"
#include "game/ui/widgets/text_field.h"

// 110003: what a new player wants to be called.
class NameEntryScreen : public ScreenBase {
public:
	Ref<TextField> name;
	Ref<TextLabel> hint;
	Ref<SlidePanel> question, buttons;
	Ref<LabelButton> wayBack; // for those who have a player already

	void OnEnter() override;
	float TransitionIn() override;
	void OnShown() override;
	float TransitionOut() override;
	void OnBack() override;

	void DrawName();
	void Confirm();

private:
	void SetName(std::string);
	void SetupTitleBar() override;
	Fn WriteOn();
};

void BuildNameEntryScreen(GameObject& root);
