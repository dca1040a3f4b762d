/*
 * Moves a target with the finger and lets it run on after release. Drag sets the position and
 * notes the speed; the steps of the two kinds slow that speed and, once the finger is up, move the
 * target by it and by a pull towards its resting place. Init must come first, as nothing moves
 * without a target.
 */
#include "game/ui/widgets/drag_scroller.h"

#include "game/ui/widgets/scroll_indicator.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float deadZone = 2;

// Shares per frame: of the speed that stays, with a finger down, and of the way back that is made.
constexpr float holdDecay = 0.6f, decay = 0.92f, pagedDecay = 0.85f;
constexpr float spring = 0.4f, pagedSpring = 0.5f;
constexpr float fastestPaged = 420;

} // namespace

void FingerScroller::Init(Ref<GameObject> object, float content, float view, Fn tell) {
	target = object;
	contentLength = content;
	viewLength = view;
	onMoved.push_back(std::move(tell));
	dragStart = lastTouch = velocity = {};
}

void FingerScroller::BeginDrag(Vec2 touch) {
	if (!target) return;
	isMoving = isDragging = true;
	moved = false;
	dragStart = lastTouch = touch;
	startPosition = Position();
}

void FingerScroller::Drag(Vec2 touch) {
	if (!isDragging || !target) return;
	const float way = touch[axis] - dragStart[axis];
	// Measured from where the finger came down, so small trembling leaves a tap a tap.
	if (std::abs(way) < deadZone) return;
	moved = true;
	// Positions count upwards: a finger that moves up by 30 has a way of -30 and raises the
	// content by 30.
	SetPosition(startPosition + (axis == X ? way : -way)); // touches count downwards
	velocity = (touch - lastTouch) * gain;
	lastTouch = touch;
}

void FingerScroller::EndDrag() { isDragging = false; }

void FingerScroller::SetPosition(float position) {
	Vec3 place = target->LocalPosition();
	// Keeps the content on whole units.
	place[axis] = std::trunc(position);
	target->SetLocalPosition(place);
	for (const Fn& tell : onMoved) {
		if (tell) tell();
	}
}

void FingerScroller::Stop() {
	ResetVelocity();
	SetMoving(false);
}

void FingerScroller::ResetVelocity() { velocity = {}; }

void FingerScroller::SetMoving(bool on) {
	isMoving = on;
	// EndDrag leaves `moved` alone, so a drag can still be told from a tap after the finger is up.
	if (!on) moved = false;
}

// Up and down

void DragScroller::ScrollBy(float distance) {
	if (!target || IsDragging()) return;
	SetMoving(true);
	// Step slows before it moves, so a speed v covers v * 0.92 / 0.08 = 11.5 v in all: a distance
	// of 115 needs a speed of 10.
	velocity.y -= distance * (1 - decay) / decay; // runs out after `distance`
}

void DragScroller::Step(bool snap) {
	if (!target || (!IsMoving() && !snap)) return;
	const float y = Position(), limit = Limit();
	if (snap) return SetPosition(std::clamp(y, 0.0f, limit));
	if (IsDragging()) {
		// Drag does the moving. Slowing here lets a finger that rests before it lifts leave hardly
		// any speed: after five frames about 8 percent.
		velocity *= holdDecay;
		return;
	}
	velocity *= decay;
	float pull = 0;
	if (y < 0)
		pull = -y * spring;
	else if (y > limit)
		pull = (limit - y) * spring;
	else if (std::abs(velocity.x) < 0.1f && std::abs(velocity.y) < 0.1f)
		SetMoving(false);
	SetPosition(y - velocity.y + pull);
}

void DragScroller::SetPosition(float y) {
	// Beyond either end half of the way counts, so the finger feels resistance. From y -50 at rest
	// the spring leads to -30, and this makes it -15.
	if (viewLength < contentLength) {
		if (y < 0)
			y /= 2;
		else if (const float limit = Limit(); y > limit)
			y = limit + (y - limit) / 2;
	}
	ScrollIndicator::Scroll(y);
	FingerScroller::SetPosition(y);
}

// Content of 900 in a view of 600 can go up to 300; content that fits gives 0.
float DragScroller::Limit() const { return std::max(contentLength, viewLength) - viewLength; }

// Page by page

void PagedDragScroller::Step(float pageX) {
	if (!target || !IsMoving()) return;
	if (IsDragging()) {
		pageAtRelease.reset();
		velocity *= holdDecay;
		velocity.x = std::clamp(velocity.x, -fastestPaged, fastestPaged);
		return;
	}
	if (!pageAtRelease) pageAtRelease = pageX;
	// Once the owner names another page than at release, the flick has done its work; the pull
	// alone goes on, so that it doesn't overshoot.
	if (pageX != *pageAtRelease) velocity.x = 0;
	velocity *= pagedDecay;
	const float pull = (pageX - Position()) * pagedSpring;
	// A pull below 1 means less than 2 units to go, and the rest is made in one step.
	if (std::abs(pull) >= 1) return SetPosition(Position() + velocity.x + pull);
	Stop();
	SetPosition(pageX);
}
