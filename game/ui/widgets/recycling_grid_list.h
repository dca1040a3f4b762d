#pragma once

#include "engine/resources.h"
#include "game/ui/framework/tap_button.h"
#include "game/ui/widgets/drag_scroller.h"

// One object of a list; the list binds it to another entry when it has left the view.
class PooledListItem : public BehaviourBase {
public:
	int index = -1;
	void Park(); // keeps the object for the next list
};

// A scrolling list or grid that has one row more than fits, however many entries there are.
class RecyclingGridList : public BehaviourBase {
public:
	struct Data {
		int count = 0;
		std::function<void(GameObject& item, int index)> bind; // shows entry `index` in `item`
	};
	using Items = std::vector<Ref<GameObject>>;

	static RecyclingGridList& Create(GameObject& parent, std::function<void(float)> onScrolled = {});

	// x, y downwards, width, height. Set before Build.
	Rect viewRect{15, 210, 625, 550}, areaRect{15, 100, 610, 780};

	void Build(Data, Prefab item, int columns, float scroll = 0, Items saved = {});
	void SetData(Data); // other entries, same place
	void ResetScroll(float position);
	void Refresh(); // moves the rows that have left the view to the other end
	void Rebind();  // shows the same entries anew
	void BindRows(int first);
	void OnScrolled();
	Items DetachItems(); // the list must not be used afterwards
	const Items& Pool() const { return pool; }
	float Position() const;

	Ref<GameObject> viewport, area, content; // set by the builder

	void Awake() override;
	void Update() override;

	static void PlaceInRect(GameObject&, Rect, float depth);

private:
	void Bind(int row), PlaceRow(int row, int dataRow);
	int DataRows() const;
	float Step() const { return itemSize.y + gap; }

	Data data;
	Prefab itemPrefab;
	std::function<void(float)> scrolled;
	std::unique_ptr<DragScroller> scroller;
	Items pool;
	Vec2 itemSize{}, areaSize{};
	float gap = 0;
	int columns = 1, poolRows = 0, topRow = 0, firstRow = 0;
};
