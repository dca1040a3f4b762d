/*
 * Builds a recycling grid over the screen's entries and binds each cell to the entry at its index.
 * New entries go through Build, which makes a new list at a given offset. Cells outlive their list
 * in kept, which all such screens share: a list gives them up when it is replaced or hidden, and
 * the next one takes them over.
 */
#include "game/ui/framework/grid_list_screen.h"

#include "game/core/game_text.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"

namespace {

constexpr int columns = 5;

RecyclingGridList::Items kept; // cells of the last list, for the next

// Behind the cells, and a little larger than what is seen of them.
void LayGround(RecyclingGridList& list) {
	// With the default list area, from 210 down over 550, the frame begins at 205 and is 560 high.
	constexpr float margin = 8, above = 5, depth = 30;
	const Rect& seen = list.viewRect;
	AddFrame(list.Object(), "panel",
		{margin, seen.y - above, screenSize.x - 2 * margin, seen.height + 2 * above}, depth)
		.colour.a = 0.7f;
}

} // namespace

bool GridListScreen::MakeCellReady() {
	constexpr std::size_t enough = 40;
	// Cells destroyed meanwhile must not count towards the 40.
	std::erase_if(kept, [](const Ref<GameObject>& cell) { return !cell; });
	if (kept.size() >= enough) return false;
	GameObject& cell = Prefab("ui/card_cell").Spawn();
	cell.Add<PooledListItem>().Park();
	kept.push_back(cell);
	return true;
}

bool GridListScreen::Prepare() {
	Build(startOffset);
	return ScreenBase::Prepare();
}

void GridListScreen::Build(float offset) {
	// Filled before the list is built, as bind reads them by index.
	entries = BuildEntries();
	if (list) {
		// Taken out before their list is destroyed, to be used again below.
		kept = list->DetachItems();
		Destroy(list->Object());
	}
	std::erase_if(kept, [](const Ref<GameObject>& cell) { return !cell; });

	list = RecyclingGridList::Create(Object(), [this](float y) { OnScrolled(y); });
	list->viewRect = listRect;
	LayGround(*list);
	const auto bind = [this](GameObject& object, int index) {
		CardCell& cell = *object.Get<CardCell>();
		cell.SetData(entries[index]);
		ConfigureCell(entries[index], cell);
		cell.onClick = [this, index, &cell] {
			// If the touch was used to bring the cell into view, the card isn't opened by it.
			if (!list->BringIntoView(cell.Object())) OnCellTapped(entries[index], cell);
		};
	};
	list->Build({int(entries.size()), bind}, "ui/card_cell", columns, offset, std::exchange(kept, {}));
}

void GridListScreen::Refresh() { Build(ScrollPosition()); }

void GridListScreen::SetListRect(float x, float y, float width, float height) {
	listRect = {x, y, width, height};
}

void GridListScreen::SetSortText(const std::string& order) {
	if (!sortButton) {
		sortButton = AddButton(Object(), "", {395, 175, 230, 52}, -20, ButtonStyle::Quiet, [this] {
			SoundManager::Se().Play(SoundId::Confirm);
			ChoiceMenu::Show(BuildSortMenu());
		});
	}
	sortButton->SetLabel(GameText::Format("sort_button", {{"order", order}}));
}

// Until there is a list, the offset it will start with is given.
float GridListScreen::ScrollPosition() const { return list ? list->Position() : startOffset; }

void GridListScreen::SetScrollPosition(float offset) {
	startOffset = offset;
	if (list) list->ResetScroll(offset);
}

std::vector<CardCell*> GridListScreen::Cells() const {
	auto cells = list ? list->content->GetInTree<CardCell>() : std::vector<CardCell*>();
	std::erase_if(cells, [](const CardCell* cell) { return !cell->Object().IsActive(); });
	return cells;
}

void GridListScreen::OnHidden() {
	if (list) kept = list->DetachItems();
}

float GridListScreen::TransitionIn() {
	if (list) list->SlideIn();
	return ScreenBase::TransitionIn();
}

float GridListScreen::TransitionOut() {
	if (list) list->SlideOut();
	return ScreenBase::TransitionOut();
}
