#pragma once

#include "game/core/behaviour.h"

#include <vector>

// Pages at one place, of which one is seen. Turned, it leaves to one side while the next comes from the
// other; after the last comes the first.
class PageFlipper : public BehaviourBase {
public:
	void Add(GameObject& page); // the first one is seen
	void Show(int page, bool turns = true);
	void Step(int by) { Show(current + by); }
	// By itself, until somebody turns it with Step or Show.
	void TurnEvery(float seconds);
	int Current() const { return current; }
	std::size_t Count() const { return pages.size(); }

	float reach = 320; // how far aside they go

	Fn onTurned; // the page has begun to change

private:
	struct Page {
		Ref<GameObject> object;
		Vec3 place, scale;
	};
	void Turn(int page, bool turns);

	std::vector<Page> pages;
	int current = 0;
	Routine turning;
};
