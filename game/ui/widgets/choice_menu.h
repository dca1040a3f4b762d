#pragma once

#include "game/ui/widgets/label_button.h"
#include "game/ui/widgets/slide_panel.h"

struct TimedAction {
	std::string text;
	Fn action;
	bool selected = false;
};

// A short list to choose from, such as sort modes. Back and every screen change close it.
class ChoiceMenu : public BehaviourBase {
public:
	static void Show(std::vector<TimedAction> entries); // asked again while open, it closes
	static bool IsOpen();
	static void Close(Fn done = {});

	Ref<SlidePanel> itemContainer;
	Ref<Sprite> backdrop;
	void Awake() override;

private:
	void Build(std::vector<TimedAction>);

	bool isOpen = false;
};
