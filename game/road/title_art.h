#pragma once

#include "game/core/behaviour.h"
#include "game/ui/widgets/text_label.h"

// The picture behind the start of the game and the title screen.
class TitleArt : public BehaviourBase {
public:
	static void Show();
	static void SetStatus(std::string text); // what the game is doing; empty: nothing

	Ref<TextLabel> status;
	void Update() override; // leaves with the title

private:
	void ShowVariant(); // what a season's build adds

	Ref<GameObject> variant;
};

void RegisterTitleArt();
