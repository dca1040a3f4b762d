#pragma once

#include "game/ui/widgets/label_button.h"
#include "game/ui/widgets/slide_panel.h"

struct TimedAction {
	std::string text;
	Fn action;
	float delay = 0;
};

// The list of sort modes and other short choices. Closed by back and by every screen change.
class ChoiceMenu : public BehaviourBase {
public:
	static void Show(std::vector<TimedAction> entries); // closes it when it is open
	static bool IsOpen();
	static void Close(Fn done = {});

	Ref<SlidePanel> itemContainer;
	Ref<Sprite> backdrop;
	void Awake() override;

private:
	void Build(std::vector<TimedAction>);

	bool isOpen = false;
};
