/*
 * Moves items round an ellipse and reports hits on them. Join adds an item, Update turns the ring
 * and draws the items towards their own angles, and Hit leads from a touch or an owner's call to
 * onHit. An index stays valid as long as the ring, for items are not taken out of the list, even
 * after Release.
 */
#include "game/ui/widgets/orbit_ring.h"

#include "engine/tween.h"
#include "game/ui/effects/effect_table.h"
#include "game/ui/effects/group_fader.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <cmath>

OrbitRing& OrbitRing::Create(GameObject& parent, Vec3 middle, Vec2 reach) {
	auto& ring = AddPart(parent, "ring", middle.x, middle.y, middle.z).Add<OrbitRing>();
	ring.reach = reach;
	return ring;
}

void OrbitRing::Join(GameObject& item, int place, int places, Vec2 from, float seconds) {
	const int index = Count();
	// Place 1 of 4 aims for 90 degrees; `places` must not be 0.
	items.push_back({.object = item, .from = from, .goal = 360.0f * float(place) / float(places)});
	if (!item.Get<BoxCollider>()) item.Add<BoxCollider>();
	auto* button = item.Get<TapButton>();
	if (!button) button = &item.Add<TapButton>();
	button->onTouchDown = [this, index](
							  Vec2) { Hit(index); }; // it may be elsewhere when the finger is lifted
	// Holds the index and no reference, since a later Join may move the items in memory.
	const auto come = [this, index](float share) { items[index].distance = share; };
	Tween(item).Value(0, 1, seconds, come).Ease(Ease::OutBack);
	Place(items[index]);
}

void OrbitRing::Hit(int index) {
	Item& item = items[index];
	if (std::exchange(item.isHit, true)) return;
	item.object->Get<BoxCollider>()->SetEnabled(false);
	const Vec3 place = item.object->LocalPosition();
	PlayEffect("flash", Object(), {place.x, -place.y, place.z - 1}, Look::accent, 0.35f);
	if (onHit) onHit(index, *item.object);
}

void OrbitRing::Finish() { GroupFader::FadeAway(Object(), 0.5f); }

void OrbitRing::Update() {
	// A frame of 0.02 seconds covers 6 percent of the way left; the limit of 1 below keeps a long
	// frame from overshooting.
	constexpr float spreading = 3; // a second
	const float seconds = Time().Delta();
	turn += speed * seconds;
	for (Item& item : items) {
		if (item.isFree) continue;
		// The shorter way round.
		item.angle += std::remainder(item.goal - item.angle, 360.0f) * std::min(spreading * seconds, 1.0f);
		Place(item);
	}
}

void OrbitRing::Place(Item& item) {
	// Angle 0 is the near point, low on the ring, with scale 1 and depth -10; at 180 degrees they
	// are 0.68 and 10.
	const float angle = glm::radians(item.angle + turn), nearness = std::cos(angle);
	const Vec2 place = glm::mix(item.from, reach * Vec2(std::sin(angle), nearness), item.distance);
	item.object->SetLocalPosition({place.x, -place.y, -10 * nearness});
	item.object->SetLocalScale(Vec3((0.84f + 0.16f * nearness) * std::max(0.3f, item.distance)));
}
