#pragma once

#include "game/ui/framework/screen_base.h"
#include "game/ui/widgets/label_button.h"
#include "game/ui/widgets/menu_row.h"
#include "game/ui/widgets/recycling_grid_list.h"

// A screen with a scrolling list of rows. OnEnter or Prepare of the screen calls BuildList.
class MenuListScreen : public ScreenBase {
public:
	Prefab rowPrefab = "ui/row";

	void BuildList(
		std::vector<RowPointer> rows, float startOffset = 0, std::function<void(float)> onScrolled = {});
	void SetHeader(bool visible, std::string text = {}, Fn onTap = {});
	void SetListRect(float x, float y, float width, float height);
	virtual void OnListItemSelected(MenuRow&) = 0; // before the row's own handler
	float ScrollPosition() const;

	float TransitionIn() override;
	float TransitionOut() override;

protected:
	Coroutine BlockBriefly(Ref<MenuRow>); // a second tap within a second does nothing
	std::vector<RowPointer> rows;
	Ref<RecyclingGridList> list;
	Ref<LabelButton> headerButton;
	Rect listRect{15, 260, 625, 490};
};
