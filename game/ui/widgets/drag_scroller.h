#pragma once

#include "engine/object.h"

// Scrolls a tall content with the finger: follows it, runs on, springs back at both ends. Touches come in the
// design space; the owner calls Update once a frame.
class DragScroller {
public:
	void Init(Ref<GameObject> target, float contentLength, float viewLength, Fn onMoved);
	void BeginDrag(Vec2), Drag(Vec2), EndDrag();
	void Update() { Step(false); }
	void SettleInBounds() { Step(true); } // at once
	void ScrollBy(float distance);        // a wheel: runs on like a flick
	void Stop();
	void SetMoving(bool);
	bool IsMoving() const { return isMoving; }
	bool IsDragging() const { return isDragging; }
	bool Moved() const { return moved; } // a drag, not a tap

private:
	static constexpr float deadZone = 2, decay = 0.92f, gain = 1.5f, spring = 0.4f;

	void Step(bool snap);
	void SetPosition(float y);
	float Limit() const;

	Ref<GameObject> target;
	std::vector<Fn> onMoved;
	float contentLength = 0, viewLength = 0;
	Vec2 dragStart{}, lastTouch{}, velocity{};
	float startY = 0;
	bool isMoving = false, isDragging = false, moved = false;
};

// Scrolls sideways and eases to the page that its owner names each frame.
class PagedDragScroller {
public:
	void Init(Ref<GameObject> target, float contentLength, float viewLength, Fn onMoved);
	void BeginDrag(Vec2), Drag(Vec2), EndDrag();
	void Step(float pageX);
	void Stop(), ResetVelocity();
	void SetMoving(bool);
	bool IsMoving() const { return isMoving; }
	bool IsSettling() const { return isSettling; }
	bool Moved() const { return moved; }

private:
	static constexpr float deadZone = 2, decay = 0.85f, gain = 4, spring = 0.5f, fastest = 420;

	void SetPosition(float x);

	Ref<GameObject> target;
	std::vector<Fn> onMoved;
	Vec2 dragStart{}, lastTouch{}, velocity{};
	float startX = 0, pageTarget = 0;
	int frameCounter = 0;
	bool isMoving = false, isSettling = false, isDragging = false, moved = false;
};
