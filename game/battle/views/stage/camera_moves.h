#pragma once

#include "game/battle/views/battle_cameras.h"

// What moves the camera of the enemies' world. Whoever stands on the board's plane stays where he is.
class CameraMoves : public BehaviourBase {
public:
	Ref<BattleCameras> cameras;

	void Shake(float reach); // in units of that world
	// To the next wave, step by step.
	void Walk(float seconds, bool hurries);
	// Looks up at an enemy from below and draws back from it.
	void Ride(float seconds);
};
