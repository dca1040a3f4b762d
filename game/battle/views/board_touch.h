#pragma once

#include "engine/camera.h"
#include "engine/signal.h"
#include "game/core/behaviour.h"

// What can be touched in a battle, beside a box collider: an enemy, a member, a button.
class BoardButton : public BehaviourBase {
public:
	Fn pressed;  // the finger came down on it …
	Fn tapped;   // … and was lifted from it, unless it was held
	Fn held;     // … or has rested there for half a second
	Fn released; // the finger is gone, wherever it was lifted, or is on another one
};

// Where a finger was, and when.
struct TouchRecord {
	Vec2 place{0};
	double time = 0;
};

// Hands a single finger's touches to the nearest button under it. While something lies over the battle it has
// nobody to serve.
class BoardTouchDispatcher : public BehaviourBase {
public:
	Ref<Camera> camera;

	void Update() override;
	// A menu or a message box has the player's fingers.
	static bool IsCovered();

private:
	BoardButton* FindButton(Vec2 screen) const;
	void MoveOnto(const Ref<BoardButton>&);
	void Rest(Vec2 place);
	void LetGo();

	Ref<BoardButton> pressedButton; // where the finger came down …
	Ref<BoardButton> touchedButton; // … and where it counts as being now
	Ref<BoardButton> explained;     // the last one that was held
	TouchRecord rest;               // since when it hasn't moved
	bool isServed = false;          // until something else takes the finger
	bool mayTap = true;             // not with the second half of a double click that has closed a box
	double coveredAt = -1;
};
