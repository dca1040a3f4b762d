#pragma once

#include "game/ui/framework/tap_button.h"

#include <functional>
#include <vector>

// Things that turn on a ring, seen a little from above. One that is touched, or hit by the ring's owner,
// flares up, and he decides what becomes of it.
class OrbitRing : public BehaviourBase {
public:
	static OrbitRing& Create(GameObject& parent, Vec3 middle, Vec2 reach); // y downwards

	Vec2 reach{0};     // from its middle to its edge
	float speed = 100; // degrees a second
	std::function<void(int, GameObject&)> onHit;

	// It comes from there, and spreads to its own of so many places.
	void Join(GameObject& item, int place, int places, Vec2 from = {}, float seconds = 0.45f);
	void Hit(int index);                                    // once
	void Release(int index) { items[index].isFree = true; } // it goes its own way from then on
	void Finish(); // fades out with all that is left on it, and is gone
	int Count() const { return int(items.size()); }
	GameObject& ItemAt(int index) const { return *items[index].object; }

	void Update() override;

private:
	struct Item {
		Ref<GameObject> object;
		Vec2 from;
		float goal, angle = 0; // degrees
		float distance = 0;    // 1: on the ring
		bool isHit = false, isFree = false;
	};
	void Place(Item&);

	std::vector<Item> items;
	float turn = 0;
};
