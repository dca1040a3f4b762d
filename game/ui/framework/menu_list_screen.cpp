/*
 * Builds a scrolling list from row records, binds each row to its record and handles the taps. The
 * list reports its position to ListPlaces as it scrolls, so BuildListInPlace can begin where an
 * earlier one was left. Select runs the screen's hook and then the record's own handler.
 */
#include "game/ui/framework/menu_list_screen.h"

#include "game/core/game_text.h"
#include "game/ui/framework/list_places.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"

void MenuListScreen::BuildListInPlace(std::vector<RowPointer> records) {
	BuildList(std::move(records), ListPlaces::Of(screenId));
}

void MenuListScreen::BuildList(std::vector<RowPointer> records, float startOffset) {
	// Stored first, since bind looks them up by index.
	rows = std::move(records);
	if (list) Destroy(list->Object());
	list = RecyclingGridList::Create(
		Object(), [id = screenId](float position) { ListPlaces::Of(id) = position; });
	list->viewRect = listRect;
	const auto bind = [this](GameObject& object, int index) {
		MenuRow& row = *object.Get<MenuRow>();
		row.Show(rows[index]);
		row.onClick = [this, &row] { Select(row); };
	};
	list->Build({int(rows.size()), bind}, rowPrefab, columns, startOffset);
}

void MenuListScreen::Select(MenuRow& row) {
	// Taken before the hook, which may rebuild the list or give the row another record.
	const RowPointer record = row.Record();
	StartCoroutine(BlockBriefly(row));
	OnListItemSelected(row);
	if (record->onTap) record->onTap();
}

Coroutine MenuListScreen::BlockBriefly(Ref<MenuRow> row) {
	row->enabled = false;
	co_await Seconds(1);
	// Within the second the row may have been destroyed with its list.
	if (row) row->enabled = true;
}

void MenuListScreen::SetHeader(bool visible, std::string text, Fn onTap) {
	if (!headerButton) {
		headerButton = AddButton(Object(), "", {15, 190, 610, 56}, -20, ButtonStyle::Quiet);
	}
	headerButton->SetActive(visible);
	headerButton->SetLabel(std::move(text));
	headerButton->onClick = std::move(onTap);
}

void MenuListScreen::SetListRect(float x, float y, float width, float height) {
	listRect = {x, y, width, height};
}

float MenuListScreen::ScrollPosition() const { return list ? list->Position() : 0; }

float MenuListScreen::TransitionIn() {
	if (list) list->SlideIn();
	return ScreenBase::TransitionIn();
}

float MenuListScreen::TransitionOut() {
	if (list) list->SlideOut();
	return ScreenBase::TransitionOut();
}
