#pragma once

#include "engine/object.h"

#include <optional>

// Moves a content with the finger along one axis. Touches come in the design space; the owner gives it a step
// once a frame.
class FingerScroller {
public:
	void Init(Ref<GameObject> target, float contentLength, float viewLength, Fn onMoved);
	void BeginDrag(Vec2), Drag(Vec2), EndDrag();
	void Stop(), ResetVelocity();
	void SetMoving(bool);
	bool IsMoving() const { return isMoving; }
	bool IsDragging() const { return isDragging; }
	bool Moved() const { return moved; } // a drag, not a tap

protected:
	enum Axis { X, Y };
	FingerScroller(Axis axis, float gain) : axis(axis), gain(gain) {}
	virtual ~FingerScroller() = default;
	virtual void SetPosition(float);
	float Position() const { return target->LocalPosition()[axis]; }

	Ref<GameObject> target;
	float contentLength = 0, viewLength = 0;
	Vec2 velocity{};

private:
	const Axis axis;
	const float gain; // from the finger's way to the content's speed
	std::vector<Fn> onMoved;
	Vec2 dragStart{}, lastTouch{};
	float startPosition = 0;
	bool isMoving = false, isDragging = false, moved = false;
};

// Scrolls a tall content: it runs on, and springs back at both ends.
class DragScroller : public FingerScroller {
public:
	DragScroller() : FingerScroller(Y, 1.5f) {}
	void Update() { Step(false); }
	void SettleInBounds() { Step(true); } // at once
	void ScrollBy(float distance);        // a wheel: runs on like a flick

private:
	void Step(bool snap);
	void SetPosition(float y) override;
	float Limit() const;
};

// Scrolls sideways and eases to the page that its owner names each frame.
class PagedDragScroller : public FingerScroller {
public:
	PagedDragScroller() : FingerScroller(X, 4) {}
	void Step(float pageX);

private:
	std::optional<float> pageAtRelease;
};
