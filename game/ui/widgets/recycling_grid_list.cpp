/*
 * Scrolls through a long list with a small pool of items. Build measures an item, fills the pool
 * and calls ResetScroll; after that each movement of the scroller leads to Refresh, which binds
 * rows that have newly come into reach. Row r uses slot r % poolRows, and `shownRows` remembers
 * which row a slot holds. DetachItems parks the pool and returns it, so that a later Build can
 * take it as `saved`. There is no scroller when everything fits, hence the checks for it.
 */
#include "game/ui/widgets/recycling_grid_list.h"

#include "game/ui/framework/touch_router.h"
#include "game/ui/game_util.h"
#include "game/ui/widgets/scroll_indicator.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float tapTolerance = 10; // a finger or mouse that moves less still taps
constexpr float wheelRows = 1;
constexpr float rowDelay = 0.03f; // rows follow each other

Ref<PooledListItem> holder; // of parked items

} // namespace

void PooledListItem::Park() {
	if (!holder) holder = GameUtil::CreateSingleton<PooledListItem>("list items");
	holder->SetActive(false); // nothing there is seen or touched
	// No longer stands for an entry.
	index = -1;
	Object().Attach(holder->Object());
}

RecyclingGridList& RecyclingGridList::Create(GameObject& parent, std::function<void(float)> onScrolled) {
	auto& list = Prefab("ui/list").Spawn<RecyclingGridList>(parent);
	list.scrolled = std::move(onScrolled);
	return list;
}

void RecyclingGridList::Awake() {
	touchArea->onTouchDown = [this](Vec2 at) { BeginDrag(at); };
	touchArea->onWheel = [this](float notches) {
		if (scroller) scroller->ScrollBy(-notches * wheelRows * Step());
	};
	Own(TouchRouter::touchMoved.Connect([this](float x, float y) { Drag({x, y}); }));
	Own(TouchRouter::touchEnded.Connect([this] {
		if (scroller) scroller->EndDrag();
	}));
}

void RecyclingGridList::Update() {
	if (scroller) scroller->Update();
}

void RecyclingGridList::BeginDrag(Vec2 at) {
	dragStart = at;
	if (scroller) scroller->BeginDrag(at);
}

void RecyclingGridList::Drag(Vec2 at) {
	// Touches anywhere on the screen arrive here; just those that began in the list go further.
	if (!scroller || !scroller->IsDragging()) return;
	// Past the tolerance of 10 the touch is a scroll, and the buttons under the finger must not
	// take it for a tap.
	if (std::abs(at.y - dragStart.y) > tapTolerance) TouchRouter::ClearDownList();
	scroller->Drag(at);
}

void RecyclingGridList::PlaceInRect(GameObject& object, Rect rect, float depth) {
	object.SetLocalPosition({rect.x, -rect.y, depth});
	// Objects hang from their upper left corner, but a collider is given by its middle.
	object.Get<BoxCollider>()->SetSize({rect.width, rect.height, 0}, {rect.width / 2, -rect.height / 2, 0});
}

void RecyclingGridList::Build(Data entries, Prefab item, int columnCount, float scroll, Items saved) {
	data = std::move(entries);
	columns = columnCount;
	PlaceInRect(*viewport, viewRect, 0);
	PlaceInRect(touchArea->Object(), viewRect, -40);
	viewport->Get<ClipArea>()->area = {0, -viewRect.height, viewRect.width, viewRect.height};

	// One item has to exist to be measured. Saved items have to come from the same prefab, as the
	// first sets the size for the rest.
	if (saved.empty()) saved.push_back(item.Spawn(*content));
	itemSize = Vec2(saved.front()->Get<BoxCollider>()->WorldBounds().size);
	// 600 wide with 3 columns of 180 gives a gap of 20, half of which lies at either edge.
	gap = areaRect.width / columns - itemSize.x;
	const float shown = viewRect.height / Step(), whole = std::floor(shown);
	// A cut row shows that there are more.
	if (columns == 1 && DataRows() > shown && shown - whole < 0.2f)
		rowSpread = std::round(viewRect.height / (whole - 0.35f) - Step());
	// One more than fits, since a list stopped between two rows shows a piece of both: 600 / 100
	// gives 7.
	poolRows = int(std::ceil(areaRect.height / Step())) + 1;

	pool = std::move(saved);
	const std::size_t size = std::size_t(poolRows * columns);
	while (pool.size() > size) {
		Destroy(pool.back());
		pool.pop_back();
	}
	while (pool.size() < size) pool.push_back(item.Spawn(*content));
	for (const Ref<GameObject>& object : pool) {
		// Saved items come from the parking object and have to be brought back.
		object->Attach(content);
		if (!object->Get<PooledListItem>()) object->Add<PooledListItem>();
		for (TapButton* button : object->GetInTree<TapButton>()) button->needsStillFinger = true;
	}
	ResetScroll(scroll);
}

void RecyclingGridList::ResetScroll(float position) {
	const float length = Step() * DataRows();
	// No row is -1, so Refresh binds every slot anew, even if the position has not changed.
	shownRows.assign(poolRows, -1);
	scroller = std::make_unique<DragScroller>();
	scroller->Init(content, length, viewRect.height, [this] { Refresh(); });
	content->SetLocalPosition({0, position, 0});
	Refresh();
	scroller->SettleInBounds();
	// A list that fits is not to be dragged, so the scroller goes once it has settled the
	// position.
	if (length <= viewRect.height) scroller.reset();
	ScrollIndicator::Attach(*viewport, length);
}

bool RecyclingGridList::BringIntoView(const GameObject& item) {
	const float top = -item.LocalPosition().y - Position(), middle = top + itemSize.y / 2;
	// An item counts as seen if its middle is. Otherwise the list moves just far enough: with a
	// view of 600, an item of 100 at 700 needs 200.
	if (!scroller || (middle >= 0 && middle <= viewRect.height)) return false;
	scroller->ScrollBy(middle < 0 ? top : top + itemSize.y - viewRect.height);
	return true;
}

void RecyclingGridList::Refresh() {
	const int last = std::max(DataRows() - poolRows, 0);
	// Held within the data while the list is pulled past its ends. With 20 rows and 7 in the pool,
	// `first` ends at 13.
	const int first = std::clamp(int(std::floor(Position() / Step())), 0, last);
	for (int row = first; row < first + poolRows; ++row) {
		// When `first` goes from 4 to 5, row 11 is the one newcomer and takes slot 4, which row 4
		// has left.
		if (shownRows[row % poolRows] != row) ShowRow(row);
	}
	if (scrolled) scrolled(Position());
}

void RecyclingGridList::ShowRow(int row) {
	shownRows[row % poolRows] = row;
	for (int column = 0; column < columns; ++column) {
		GameObject& object = *pool[row % poolRows * columns + column];
		const int index = row * columns + column;
		// The last row may be incomplete, and a short list leaves whole rows of the pool unused;
		// such items are hidden.
		const bool filled = index < data.count;
		object.SetLocalPosition({column * (itemSize.x + gap) + gap / 2, -row * Step(), 0});
		object.Get<PooledListItem>()->index = filled ? index : -1;
		object.SetActive(filled);
		if (filled) data.bind(object, index);
	}
}

void RecyclingGridList::SlideIn() {
	int i = 0;
	// Whole-number division gives the items of a row the same delay: with 3 columns, items 3 to 5
	// wait 0.03 seconds.
	for (ListEntry* entry : content->GetInTree<ListEntry>()) entry->SlideIn(rowDelay * (i++ / columns));
}

void RecyclingGridList::SlideOut() {
	for (ListEntry* entry : content->GetInTree<ListEntry>()) entry->SlideOut();
}

RecyclingGridList::Items RecyclingGridList::DetachItems() {
	// Goes first, as its callback is Refresh, which needs the pool. The list is empty afterwards
	// until the next Build.
	scroller.reset();
	for (const Ref<GameObject>& object : pool) object->Get<PooledListItem>()->Park();
	return std::exchange(pool, {});
}
