#include "game/ui/widgets/drag_scroller.h"

#include "game/ui/widgets/scroll_indicator.h"

#include <algorithm>
#include <cmath>

// Shares per frame.
constexpr float holdDecay = 0.6f;

// Up and down

void DragScroller::Init(Ref<GameObject> object, float content, float view, Fn moved) {
	target = object;
	contentLength = content;
	viewLength = view;
	onMoved.push_back(std::move(moved));
	dragStart = lastTouch = velocity = {};
}

void DragScroller::BeginDrag(Vec2 touch) {
	if (!target) return;
	isMoving = isDragging = true;
	moved = false;
	dragStart = lastTouch = touch;
	startY = target->LocalPosition().y;
}

void DragScroller::Drag(Vec2 touch) {
	if (!isDragging || !target) return;
	const float way = dragStart.y - touch.y;
	if (std::abs(way) < deadZone) return;
	moved = true;
	SetPosition(startY + way);
	velocity = (touch - lastTouch) * gain;
	lastTouch = touch;
}

void DragScroller::EndDrag() { isDragging = false; }

void DragScroller::ScrollBy(float distance) {
	if (!target || isDragging) return;
	isMoving = true;
	velocity.y -= distance * (1 - decay) / decay; // runs out after `distance`
}

void DragScroller::Step(bool snap) {
	if (!target || (!isMoving && !snap)) return;
	const float y = target->LocalPosition().y, limit = Limit();
	if (snap) return SetPosition(std::clamp(y, 0.0f, limit));
	if (isDragging) {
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
	if (viewLength < contentLength) {
		const float limit = contentLength - viewLength;
		if (y < 0)
			y /= 2;
		else if (y > limit)
			y = limit + (y - limit) / 2;
	}
	const Vec3 place = target->LocalPosition();
	target->SetLocalPosition({place.x, std::trunc(y), place.z});
	ScrollIndicator::Scroll(y);
	for (const Fn& tell : onMoved) {
		if (tell) tell();
	}
}

float DragScroller::Limit() const { return std::max(contentLength, viewLength) - viewLength; }

void DragScroller::Stop() {
	velocity = {};
	SetMoving(false);
}

void DragScroller::SetMoving(bool on) {
	isMoving = on;
	if (!on) moved = false;
}

// Page by page

void PagedDragScroller::Init(Ref<GameObject> object, float, float, Fn moved) {
	target = object;
	onMoved.push_back(std::move(moved));
	dragStart = lastTouch = velocity = {};
}

void PagedDragScroller::BeginDrag(Vec2 touch) {
	if (!target) return;
	isMoving = isDragging = true;
	moved = false;
	dragStart = lastTouch = touch;
	startX = target->LocalPosition().x;
}

void PagedDragScroller::Drag(Vec2 touch) {
	if (!isDragging || !target) return;
	const float way = dragStart.x - touch.x;
	if (std::abs(way) < deadZone) return;
	moved = true;
	SetPosition(startX - way);
	velocity = (touch - lastTouch) * gain;
	lastTouch = touch;
}

void PagedDragScroller::EndDrag() { isDragging = false; }

void PagedDragScroller::Step(float pageX) {
	if (!target || !isMoving) return;
	if (isDragging) {
		pageTarget = 0;
		frameCounter = 0;
		velocity *= holdDecay;
		velocity.x = std::clamp(velocity.x, -fastest, fastest);
		return;
	}
	isSettling = true;
	if (frameCounter == 0) {
		pageTarget = pageX;
		frameCounter = 1;
	} else if (pageX != pageTarget) {
		velocity.x = 0;
		++frameCounter;
	}
	velocity *= decay;
	const float x = target->LocalPosition().x;
	const float pull = (pageX - x) * spring;
	if (std::abs(pull) >= 1) return SetPosition(x + velocity.x + pull);
	Stop();
	isSettling = false;
	SetPosition(pageX);
}

void PagedDragScroller::SetPosition(float x) {
	const Vec3 place = target->LocalPosition();
	target->SetLocalPosition({std::trunc(x), place.y, place.z});
	for (const Fn& tell : onMoved) {
		if (tell) tell();
	}
}

void PagedDragScroller::Stop() {
	ResetVelocity();
	SetMoving(false);
}

void PagedDragScroller::ResetVelocity() { velocity = {}; }

void PagedDragScroller::SetMoving(bool on) {
	isMoving = on;
	if (!on) moved = false;
}
