#pragma once

#include "game/ui/framework/grid_list_screen.h"

#include <set>

// 100012: sells cards. A touch chooses one, or takes it back.
class CardSelectScreen : public GridListScreen {
public:
	Ref<TextLabel> sum;

	bool Prepare() override;
	std::vector<IconData> BuildEntries() override;
	void ConfigureCell(const IconData&, CardCell&) override;
	void OnCellTapped(const IconData&, CardCell&) override;
	std::vector<TimedAction> BuildSortMenu() override;
	void OnSideButton2() override;

private:
	std::vector<CardPtr> Chosen() const;
	void ShowSum();

	std::set<int> chosen; // uids
};

void BuildCardSelectScreen(GameObject& root);
