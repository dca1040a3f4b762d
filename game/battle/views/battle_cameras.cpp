#include "game/battle/views/battle_cameras.h"

#include "game/battle/views/battle_layout.h"

#include <cmath>

namespace {

constexpr Vec3 rigPlace{-10, 10, 3.2845f}, viewAngles{10, 0, 0};
constexpr float viewDegrees = 60, viewHeight = BattleLayout::boardTop;
constexpr float boardCameraDepth = -1000;

} // namespace

BattleCameras& BattleCameras::Build(GameObject& root) {
	auto& cameras = root.Add<BattleCameras>();

	GameObject& world = GameObject::Create("enemies' world", root);
	world.SetLayer(Layer::View);
	cameras.world = world;
	cameras.rig = GameObject::Create("rig", world);
	cameras.rig->SetLocalPosition(rigPlace);
	cameras.view = GameObject::Create("camera", cameras.rig).Add<Camera>();
	cameras.view->Object().SetLocalAngles(viewAngles);
	cameras.view->SetPerspective(viewDegrees);
	const float share = viewHeight / screenSize.y;
	cameras.view->viewport = {0, 1 - share, 1, share};
	cameras.view->layers = {Layer::View};
	cameras.enemies = cameras.AddPlane("enemies", enemyDistance);

	cameras.board = GameObject::Create("board camera", root).Add<Camera>();
	cameras.board->Object().SetLocalPosition({0, 0, boardCameraDepth});
	cameras.board->SetOrthographicFromCorner(screenSize);
	cameras.board->farPlane = 3000;
	cameras.board->layers = {Layer::Board, Layer::BoardTouch};
	cameras.board->order = 1;
	return cameras;
}

GameObject& BattleCameras::AddPlane(std::string name, float distance) {
	const Quat turn = FromAngles(viewAngles);
	const float pixel = 2 * distance * std::tan(glm::radians(viewDegrees / 2)) / viewHeight;
	const Vec3 corner{-screenSize.x / 2 * pixel, viewHeight / 2 * pixel, distance};
	GameObject& plane = GameObject::Create(std::move(name), world);
	plane.Attach(world, rigPlace + turn * corner, Vec3(pixel));
	plane.SetLocalAngles(viewAngles);
	return plane;
}
