#pragma once

#include "engine/camera.h"
#include "game/core/behaviour.h"

class BattleCameras;

// A plane across the enemies' world. What hangs below it has its place in the design space for a camera at
// rest, however far away the plane is.
class BattleViewFrame : public BehaviourBase {
public:
	void Setup(const BattleCameras&, float depth);
	// Leaves everything where it is seen: only what lies before it, and how much a moving camera shifts it,
	// is another.
	void SetViewDepth(float);
	void AddViewDepth(float more) { SetViewDepth(depth + more); }
	void RestoreInitialFrame() { SetViewDepth(initialDepth); }
	float ViewDepth() const { return depth; }
	// From now on it is right for the camera as that stands and looks now.
	void Refresh();
	// A point of the world so much farther from the camera, or nearer below 0, where it is seen all the same.
	Vec3 PushAlongViewRay(Vec3 point, float distance) const;

private:
	Ref<const Camera> camera;
	Mat4 eye{1}; // from the camera's units to the plane's parent
	float depth = 0, initialDepth = 0;
};

// A battle is seen by two cameras: one looks into the enemies' world, above the board; the other sees the
// board's plane, which covers the whole screen and lies before it.
class BattleCameras : public BehaviourBase {
public:
	Ref<Camera> view, board;
	Ref<GameObject> rig;     // carries the view's camera: shake it, ride on it
	Ref<GameObject> world;   // the enemies' world: scenery hangs here
	Ref<GameObject> enemies; // the plane on which they stand

	static BattleCameras& Build(GameObject& root);

	BattleViewFrame& AddPlane(std::string name, float depth);

	// Where a point of the enemies' world is seen on the board's plane, and back; as far ahead.
	Vec3 ProjectToCamera(Vec3 point) const { return ConvertBetweenCameras(*view, *board, point); }
	Vec3 BoardToView(Vec3 point) const { return ConvertBetweenCameras(*board, *view, point); }
};

// A part of the board's plane that stays with the enemies while their camera rides or shakes: signs, lights
// and shots that belong to them hang here. With a camera at rest it is no different from the rest of the
// plane.
class EnemyLayer : public BehaviourBase {
public:
	Ref<BattleCameras> cameras;

	// Where a place of the layer is seen now.
	Vec2 Seen(Vec2 place) const;
	void LateUpdate() override;
};
