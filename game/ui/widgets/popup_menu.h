#pragma once

#include "game/ui/widgets/card_cell.h"
#include "game/ui/widgets/label_button.h"

#include <array>

struct PopupMenuItem {
	std::string text;
	Fn action;
	bool closesMenu = true;
	bool disabled = false;
};

// The card that a menu is about, in a few numbers.
class PopupCardPanel : public BehaviourBase {
public:
	void Show(CardPtr);

	Ref<CardIcon> icon;
	Ref<TextLabel> nameLabel, levelLabel, boostLabel;
	std::array<Ref<TextLabel>, 3> statLabels;
};

struct PopupTitle {
	PopupTitle(const char* text = "") : text(text) {}
	PopupTitle(std::string text, int number = 0, int owner = 0)
		: text(std::move(text)), number(number), owner(owner) {}

	std::string text;
	int number = 0; // its place in the list
	int owner = 0;  // the player whom it names; to the own one belongs the sign of his login
};

// What can be done with a card or something else that was touched: a row for each, and one that only closes.
class PopupMenu : public BehaviourBase {
public:
	// Without a title or card that part is left out.
	static void Show(PopupTitle title, CardPtr, std::vector<PopupMenuItem>, std::string cancelText = {});
	static bool IsOpen();
	static CardPtr ShownCard(); // of whom it tells, if it does
	static bool IsBusy();       // opening or closing
	static void Close();

	Ref<Sprite> dim;
	Ref<GameObject> window, rows; // the window's middle lies in the screen's
	Ref<SlicedSprite> frame;
	Ref<TextLabel> titleLabel, numberLabel;
	Ref<Sprite> loginMark;
	Ref<PopupCardPanel> cardPanel;

private:
	void Open(PopupTitle title, CardPtr, std::vector<PopupMenuItem>);
	void FadeAway();

	bool isOpen = false, busy = false;
};

void BuildPopupMenu(GameObject& root);
