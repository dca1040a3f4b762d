/*
 * Keeps a list of marks circling around a centre and brings it in line with the list it is given.
 * Show compares by index, so a mark should keep its position between calls. Update moves the marks
 * towards their places, while Close and Break empty the list first and let the old pictures leave
 * on their own.
 */
#include "game/battle/views/stage/wish_ring.h"

#include "engine/geometry.h"
#include "engine/tween.h"
#include "game/ui/effects/shards.h"
#include "game/ui/effects/sparks.h"
#include "game/ui/ui_parts.h"

constexpr float degreesASecond = 30;
constexpr Breakage flight{
	.cut = {2, 2, 0.4f}, .push = {4, 9}, .rise = {1, 5}, .gravity = 900, .spin = 690, .seconds = 0.6f};

void WishRing::Show(const std::vector<Mark>& marks) {
	// Closing empties places, so the first loop has nothing to compare and the second adds all
	// marks anew. It also keeps marks[i] within range.
	if (marks.size() < places.size()) Close();
	for (std::size_t i = 0; i < places.size(); ++i)
		if (marks[i] != places[i].mark) Change(places[i], marks[i]);
	for (std::size_t i = places.size(); i < marks.size(); ++i)
		places.push_back({marks[i], Add(marks[i], {0, 0})});
}

Ref<Sprite> WishRing::Add(const Mark& mark, Vec2 place) {
	Sprite& picture = AddSprite(Object(), mark.atlas, mark.picture, place.x, -place.y, 0);
	// The width follows the radius within limits: 60 gives 25.2.
	picture.FitTo({std::clamp(0.42f * radius, 21.0f, 30.0f), 0});
	picture.colour = mark.colour;
	return picture;
}

void WishRing::Change(Place& place, const Mark& mark) {
	const Vec3 at = place.picture->Object().LocalPosition();
	// A mere change of colour swaps the picture quietly, without shards, sparks or punch.
	const bool isAnother = place.mark.picture != mark.picture;
	if (isAnother && place.picture->Object().IsActiveInTree()) {
		shards->Break(*place.picture, flight);
		ThrowSparks(Object(), {at.x, -at.y, -1}, 6, 150, mark.colour);
	}
	// Only after the shards have been made from the old picture.
	Destroy(place.picture->Object());
	place = {mark, Add(mark, at)};
	if (isAnother) Tween(place.picture->Object()).Punch(1.8f, 0.35f);
}

void WishRing::Close() {
	constexpr float seconds = 0.2f;
	// With the list already empty, Update no longer pulls these marks outwards while they move in.
	for (const Place& place : std::exchange(places, {})) {
		GameObject& mark = place.picture->Object();
		Tween(mark).MoveLocal({0, 0, mark.LocalPosition().z}, seconds).Ease(Ease::InCubic);
		Destroy(mark, seconds);
	}
}

void WishRing::Break() {
	for (const Place& place : std::exchange(places, {})) {
		GameObject& mark = place.picture->Object();
		if (mark.IsActiveInTree()) shards->Break(*place.picture, flight);
		Destroy(mark);
	}
}

void WishRing::Update() {
	constexpr float pace = 7; // at which a mark comes to its place, a second
	angle += degreesASecond * Time().Delta();
	// At 60 frames a second a mark covers about 0.117 of its remaining way per frame; the limit of
	// 1 keeps it from overshooting after a long frame.
	const float share = std::min(pace * Time().Delta(), 1.0f);
	for (std::size_t i = 0; i < places.size(); ++i) {
		// Spacing depends on the count, so when one is added the others glide to make room.
		const Vec2 goal = radius * Geometry::DirectionOf(angle + 360 * float(i) / float(places.size()));
		GameObject& mark = places[i].picture->Object();
		const Vec3 at = mark.LocalPosition();
		mark.SetLocalPosition({glm::mix(Vec2(at), goal, share), at.z});
	}
}
