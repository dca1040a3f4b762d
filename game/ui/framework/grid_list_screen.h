#pragma once

#include "game/ui/framework/screen_base.h"
#include "game/ui/widgets/card_cell.h"
#include "game/ui/widgets/choice_menu.h"
#include "game/ui/widgets/recycling_grid_list.h"

// A screen with a scrolling grid of cards, five in a row.
class GridListScreen : public ScreenBase {
public:
	virtual std::vector<IconData> BuildEntries() = 0;
	virtual void ConfigureCell(const IconData&, CardCell&) = 0;
	virtual void OnCellTapped(const IconData&, CardCell&) = 0;
	virtual std::vector<TimedAction> BuildSortMenu() { return {}; }
	virtual void OnScrolled(float) {}

	void Refresh();                                                // other entries, same offset
	void SetListRect(float x, float y, float width, float height); // y downwards
	void SetSortText(const std::string& order);                    // on the button that opens the sort menu
	float ScrollPosition() const;
	void SetScrollPosition(float);
	std::vector<CardCell*> Cells() const; // those in view
	static bool MakeCellReady();          // for the next list; false: there are enough

	bool Prepare() override;
	void OnHidden() override;
	float TransitionIn() override;
	float TransitionOut() override;

protected:
	std::vector<IconData> entries;
	Ref<RecyclingGridList> list;
	Ref<LabelButton> sortButton;
	Rect listRect{15, 210, 625, 550};

private:
	void Build(float offset);

	float startOffset = 0;
};
