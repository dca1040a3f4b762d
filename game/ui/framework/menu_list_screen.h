#pragma once

#include "game/ui/framework/screen_base.h"
#include "game/ui/widgets/menu_row.h"
#include "game/ui/widgets/recycling_grid_list.h"

// A screen with a scrolling list of rows, built by BuildList in its Prepare or OnEnter.
class MenuListScreen : public ScreenBase {
public:
	Prefab rowPrefab = "ui/row";
	int columns = 1;

	void BuildList(std::vector<RowPointer> rows, float startOffset = 0);
	void BuildListInPlace(std::vector<RowPointer> rows);                // where the player left it
	void SetHeader(bool visible, std::string text = {}, Fn onTap = {}); // a button above the list
	void SetListRect(float x, float y, float width, float height);      // y downwards
	float ScrollPosition() const;
	virtual void OnListItemSelected(MenuRow&) = 0; // before the row's own handler

	float TransitionIn() override;
	float TransitionOut() override;

protected:
	std::vector<RowPointer> rows;
	Ref<RecyclingGridList> list;
	Ref<LabelButton> headerButton;
	Rect listRect{15, 260, 625, 490};

private:
	void Select(MenuRow&);
	Coroutine BlockBriefly(Ref<MenuRow>); // a second tap within a second does nothing
};
