#pragma once

#include "game/ui/framework/card_list_screen_base.h"

// 100001: all that the player owns, and the places that are left. A card's menu leads on to what can be done
// with it. In its selection mode, and as 100005, it only asks whom to power up; so it does as 100007 for one
// who is still learning, whose menu has a single entry.
class CardListScreen : public CardListScreenBase {
public:
	CardListScreen();

	void Initialize() override;
	bool Prepare() override;
	void OnBack() override;
	void OnSideButton1() override; // whom to power up
	void OnSideButton2() override; // sell

	void SetSortMode(SortKey) override;
	std::vector<IconData> BuildCardEntries() override;
	std::vector<TimedAction> BuildSortMenu() override;
	std::string_view Obstacle(const Card&) const override;
	void ConfigureCell(const IconData&, CardCell&) override;
	void OnEntryChosen(const IconData&, CardCell&) override;
	std::vector<PopupMenuItem> BuildCardMenu(const IconData&, CardCell&) override;

private:
	bool IsSelecting() const;
	void EndSelection();
};

void BuildCardListScreen(GameObject& root);
