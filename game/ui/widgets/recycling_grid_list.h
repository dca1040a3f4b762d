#pragma once

#include "engine/engine.h"
#include "game/ui/widgets/drag_scroller.h"
#include "game/ui/widgets/list_entry.h"

// On every object of a list: which entry it shows.
class PooledListItem : public BehaviourBase {
public:
	int index = -1;
	void Park(); // keeps the object for the next list
};

// A scrolling list or grid. It has one row of objects more than fits, however many entries there are, and
// binds a row that leaves the view to the entries that come into it.
class RecyclingGridList : public BehaviourBase {
public:
	struct Data {
		int count = 0;
		std::function<void(GameObject& item, int index)> bind; // shows entry `index` in `item`
	};
	using Items = std::vector<Ref<GameObject>>;

	static RecyclingGridList& Create(GameObject& parent, std::function<void(float)> onScrolled = {});

	// x, y downwards, width, height; set before Build. The objects fill the area, the view shows a part of
	// it.
	Rect viewRect{15, 210, 625, 550}, areaRect{15, 100, 610, 780};

	// Items saved from an earlier list of the same size are used again.
	void Build(Data, Prefab item, int columns, float scroll = 0, Items saved = {});
	void ResetScroll(float position);
	bool BringIntoView(const GameObject& item); // false: at least half of it is there
	Items DetachItems();                        // the list must not be used afterwards
	void SlideIn(), SlideOut();
	const Items& Pool() const { return pool; }
	float Position() const { return content->LocalPosition().y; }

	Ref<GameObject> viewport, content;
	Ref<TapButton> touchArea;

	void Awake() override;
	void Update() override;

	static void PlaceInRect(GameObject&, Rect, float depth);

private:
	void Refresh();
	void ShowRow(int row);
	void BeginDrag(Vec2), Drag(Vec2);
	int DataRows() const { return (data.count + columns - 1) / columns; }
	float Step() const { return itemSize.y + gap + rowSpread; }

	Data data;
	std::function<void(float)> scrolled;
	std::unique_ptr<DragScroller> scroller;
	Items pool;
	Vec2 itemSize{}, dragStart{};
	float gap = 0, rowSpread = 0;
	int columns = 1, poolRows = 0;
	std::vector<int> shownRows; // which row of entries each row of objects shows; −1: none
};
