#pragma once

#include "game/ui/framework/grid_list_screen.h"
#include "game/ui/widgets/counter_bar.h"
#include "game/ui/widgets/filter_panel.h"

// 30003: every monster there is, by its number. Those that the player owns can be read about.
class MonsterBookScreen : public GridListScreen {
public:
	Ref<CounterBar> found;

	static void Open(int element); // its pages alone; 0: all
	bool Prepare() override;
	void OnHidden() override;
	std::vector<IconData> BuildEntries() override;
	void ConfigureCell(const IconData&, CardCell&) override;
	void OnCellTapped(const IconData&, CardCell&) override;
	std::vector<TimedAction> BuildSortMenu() override;

private:
	Ref<FilterPanel> filter;
};

void BuildMonsterBookScreen(GameObject& root);
