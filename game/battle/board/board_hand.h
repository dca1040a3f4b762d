#pragma once

#include "engine/camera.h"
#include "engine/render.h"
#include "game/core/behaviour.h"

class Battle;
class CountdownTimer;

// The player's finger on the board, and the gem in it.
class BoardHand : public BehaviourBase {
public:
	Ref<Sprite> gem, glow;
	Ref<CountdownTimer> timer;

	void Serve(Battle& shown) { battle = &shown; }
	// A finger came down on the board. It takes the gem there as soon as it may.
	void Press();

	void Take(std::string_view face, Colour, Vec2 home);
	Vec2 Drop(); // where the gem is let go
	void StartTimer(float seconds);
	void StopTimer();

	void Update() override;

private:
	void Follow();
	void Lose();
	void TakeUnder(Vec2 place);
	void WalkTo(int cell);
	Vec2 OnBoard(Vec2 place) const, Reach(Vec2 place) const;
	int CellUnder(Vec2 place) const;
	void Carry();

	static constexpr int none = -1;
	Battle* battle = nullptr;
	int finger = none, pressedCell = 0;
	bool hasTaken = false, isCarrying = false;
	Vec2 touched{0}, home{0}, shown{0};
	float carried = 0; // seconds
	float moveTime = 0;
};
