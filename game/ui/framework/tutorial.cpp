/*
 * Shows a learner what to do with two helpers: a hand that repeats a touch or a drag, and a dark
 * mask that leaves one place light. There is at most one of each, since making a new one first
 * destroys the old. Both animate from a clock that their Update advances.
 */
#include "game/ui/framework/tutorial.h"

#include "engine/engine.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <cmath>

namespace {

// Of the hand.
constexpr float comeTime = 0.35f, takeTime = 0.45f, stepTime = 0.2f, holdTime = 0.3f, restTime = 0.55f;
// The first leads from the fingertip to the hand's position, the second is added in proportion to
// how far the hand is lifted.
constexpr Vec2 fingerToHand{10, 48}, lifted{16, 30};

Ref<GuideMask> mask;

} // namespace

// The hand

GuidePointer& GuidePointer::Create(GameObject& parent, std::vector<Vec2> way, float z) {
	Hide();
	auto& pointer = Prefab("ui/pointer").Spawn<GuidePointer>(parent, {0, 0, z});
	pointer.Object().SetLayer(parent.GetLayer());
	pointer.way = std::move(way);
	pointer.tip = pointer.way.front();
	// Unseen until the first Update has placed it.
	pointer.hand->colour.a = 0;
	current = pointer;
	return pointer;
}

// The way gets a single point, so Drags() is false. There must be at least one place; the first
// alone decides whether the hand comes from above, also for those that follow.
GuidePointer& GuidePointer::Touch(GameObject& parent, std::vector<Vec2> places, float z, bool fromAbove) {
	const Vec2 place = places.front();
	GuidePointer& pointer = Create(parent, {place}, z);
	pointer.choices = std::move(places);
	pointer.isFromAbove = fromAbove || place.y > screenSize.y - 2 * fingerToHand.y; // at the lower edge, too
	return pointer;
}

GuidePointer& GuidePointer::Drag(GameObject& parent, std::vector<Vec2> way, float z) {
	return Create(parent, std::move(way), z);
}

void GuidePointer::Hide() {
	if (current) Destroy(current->Object());
	current = {};
}

// The tip's y grows downwards and the object's upwards, hence the sign changes on the way in and
// out.
Vec2 GuidePointer::Tip() const {
	const Vec3 place = Object().ToWorld() * glm::vec4(tip.x, -tip.y, 0, 1);
	return {place.x, -place.y};
}

// It comes down, takes what it is to drag, goes its way, stays a moment and is lifted.
void GuidePointer::Update() {
	const float last = float(way.size() - 1);
	// For a drag over three points: set off at 0.35 + 0.45 = 0.8, leave at 0.8 + 0.4 + 0.3 = 1.5,
	// begin again at 2.05 seconds.
	const float setOff = comeTime + (Drags() ? takeTime : 0), leave = setOff + stepTime * last + holdTime;
	clock += Time().Delta();
	if (clock >= leave + restTime) {
		clock = 0;
		if (!choices.empty()) {
			std::ranges::rotate(choices, choices.begin() + 1);
			way.front() = choices.front();
		}
	}
	// Counted in points: 0.3 seconds after setting off it is 1.5, halfway from the second point to
	// the third. The clamp holds the hand at both ends.
	const float along = std::clamp((clock - setOff) / stepTime, 0.0f, last);
	const std::size_t from = std::min(std::size_t(along), way.size() - 1),
					  to = std::min(from + 1, way.size() - 1);
	tip = glm::mix(way[from], way[to], along - float(from));

	// Doubled, so the hand is fully lifted after half the rest and stays so for the other half.
	const float leaves = std::min(2 * std::clamp((clock - leave) / restTime, 0.0f, 1.0f), 1.0f);
	const float lift = std::max(1 - std::min(clock / comeTime, 1.0f), leaves);
	isDown = lift == 0;
	hand->Object().SetLocalAngles({0, 0, isFromAbove ? 180.0f : 0});
	const float side =
		isFromAbove && tip.x < 2 * fingerToHand.y ? -1 : 1; // the screen's left edge cuts nothing
	const Vec2 place = tip + (fingerToHand + lifted * lift) * (isFromAbove ? Vec2(-side, -1) : Vec2(1));
	hand->Object().SetLocalPosition({place.x, -place.y, 0});
	hand->Object().SetLocalScale(Vec3(side, 1, 1) * (isDown ? 0.92f : 1));
	// A dragging hand vanishes before it jumps back to the start; a touching one only pales to
	// 0.75.
	hand->colour.a = Drags() ? 1 - leaves : 1 - 0.25f * lift;
}

// The mask

void GuideMask::Show(GameObject& parent, Rect window, float z, GuideLight light) {
	Hide();
	if (light == GuideLight::Everywhere) return;
	constexpr Colour dark{0.03f, 0.02f, 0.1f, 0.6f};
	constexpr float around = 0.2f; // of the thing's size, for a round light
	const bool isRound = light == GuideLight::Round;
	if (isRound) {
		const Vec2 more = glm::round(Vec2(window.width, window.height) * around);
		window = {
			window.x - more.x, window.y - more.y, window.width + 2 * more.x, window.height + 2 * more.y};
	}
	mask = AddPart(parent, "guide mask", 0, 0, z).Add<GuideMask>();
	GameObject& root = mask->Object();
	const float right = window.x + window.width, bottom = window.y + window.height;
	// The side strips are only as high as the window, so no two strips overlap and darken a place
	// twice.
	for (const Rect& part :
		{Rect{0, 0, screenSize.x, window.y}, {0, bottom, screenSize.x, screenSize.y - bottom},
			{0, window.y, window.x, window.height}, {right, window.y, screenSize.x - right, window.height}}) {
		if (part.width > 0 && part.height > 0) AddWhite(root, part, 0, dark);
	}
	if (isRound) {
		Sprite& edge = AddSprite(root, Look::common, "light", window.x, window.y, 0, Anchor::UpperLeft);
		edge.FitTo({window.width, window.height}, Fit::Stretch);
		edge.colour = dark;
		return;
	}
	AddFrame(root, "guide_corners", window).colour = dark;
	mask->edge = AddFrame(root, "guide_edge", window, -1);
	mask->edge->colour = Look::accent;
}

void GuideMask::Hide() {
	if (mask) Destroy(mask->Object());
	mask = {};
}

void GuideMask::Update() {
	clock += Time().Delta();
	// Swings between 0.3 and 1. A round light has no edge to pulse.
	if (edge) edge->colour.a = 0.65f + 0.35f * std::sin(5 * clock);
}
