#pragma once

#include "engine/camera.h"
#include "game/core/behaviour.h"

// A battle is seen by two cameras: one looks into the enemies' world, above the board; the other sees the
// board's plane, which covers the whole screen and lies before it.
class BattleCameras : public BehaviourBase {
public:
	static constexpr float enemyDistance = 5;

	Ref<Camera> view, board;
	Ref<GameObject> rig;     // carries the view's camera: shake it, ride on it
	Ref<GameObject> world;   // the enemies' world: scenery hangs here
	Ref<GameObject> enemies; // the plane on which they stand

	static BattleCameras& Build(GameObject& root);

	// A plane across the enemies' world that fills the view of a camera at rest. What hangs below it has its
	// place in the design space, however far away that is.
	GameObject& AddPlane(std::string name, float distance);
};
