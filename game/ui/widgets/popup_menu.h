#pragma once

#include "game/ui/widgets/card_cell.h"
#include "game/ui/widgets/label_button.h"

#include <array>

struct PopupMenuItem {
	std::string text;
	Fn action;
	bool closesMenu = true;
};

// The card that a menu is about, in a few numbers.
class PopupCardPanel : public BehaviourBase {
public:
	void Show(CardPtr);

	Ref<CardIcon> icon;
	Ref<TextLabel> nameLabel, levelLabel, boostLabel;
	std::array<Ref<TextLabel>, 3> statLabels;
};

// What can be done with a card or something else that was touched: a row for each, and one that only closes.
class PopupMenu : public BehaviourBase {
public:
	// Without a title or card that part is left out.
	static void Show(std::string title, CardPtr, std::vector<PopupMenuItem>, std::string cancelText = {});
	static bool IsOpen();
	static bool IsBusy(); // opening or closing
	static void Close();

	Ref<Sprite> dim;
	Ref<GameObject> window, rows; // the window's middle lies in the screen's
	Ref<SlicedSprite> frame;
	Ref<TextLabel> titleLabel;
	Ref<PopupCardPanel> cardPanel;

private:
	void Open(std::string title, CardPtr, std::vector<PopupMenuItem>);
	void FadeAway();

	bool isOpen = false, busy = false;
};

void BuildPopupMenu(GameObject& root);
