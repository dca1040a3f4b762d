/*
 * Builds the two cameras of a battle and fits planes to what the first one sees. Build makes the
 * world, the rig and the view's camera before it calls AddPlane, which hangs its plane below that
 * world and measures it with that camera. A frame keeps the camera's pose from its last Refresh,
 * so a camera that moves afterwards sees the plane shift. EnemyLayer goes the other way: it
 * measures where the enemies' plane is seen now, and moves and scales its own object on the board
 * to match.
 */
#include "game/battle/views/battle_cameras.h"

#include "game/battle/views/battle_layout.h"

namespace {

constexpr Vec3 rigPlace{-10, 10, 3.2845f}, viewAngles{10, 0, 0};
constexpr float viewDegrees = 60, viewHeight = BattleLayout::boardTop;
constexpr float boardCameraDepth = -1000;
constexpr float enemyDepth = 5;

} // namespace

void BattleViewFrame::Setup(const BattleCameras& cameras, float ahead) {
	camera = cameras.view;
	initialDepth = depth = ahead;
	Object().Attach(cameras.world);
	Refresh();
}

// `eye` leads from the camera's space through the world into the parent's, so the camera must be
// set and the plane attached before this, as Setup does.
void BattleViewFrame::Refresh() {
	Object().SetRotation(camera->Object().Rotation());
	eye = glm::inverse(Object().Parent()->ToWorld()) * camera->Object().ToWorld();
	SetViewDepth(depth);
}

void BattleViewFrame::SetViewDepth(float ahead) {
	depth = ahead;
	const Vec2 seen = camera->SeenAt(depth);
	// The origin goes to the upper left corner of what is seen at this depth, and viewHeight units
	// fill its height: if 10 are seen and viewHeight were 400, a unit would be 0.025 long.
	Object().SetLocalPosition(eye * glm::vec4(-seen.x / 2, seen.y / 2, depth, 1));
	Object().SetLocalScale(Vec3(seen.y / viewHeight));
}

// The point must not be where the camera is, or there is no direction to normalize.
Vec3 BattleViewFrame::PushAlongViewRay(Vec3 point, float distance) const {
	return point + distance * glm::normalize(point - camera->Object().Position());
}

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
	// The viewport counts from the lower edge, so a share of 0.4 would start at 0.6 and reach the
	// top.
	const float share = viewHeight / screenSize.y;
	cameras.view->viewport = {0, 1 - share, 1, share};
	cameras.view->layers = {Layer::View};
	cameras.enemies = cameras.AddPlane("enemies", enemyDepth).Object();

	cameras.board = GameObject::Create("board camera", root).Add<Camera>();
	cameras.board->Object().SetLocalPosition({0, 0, boardCameraDepth});
	cameras.board->SetOrthographicFromCorner(screenSize);
	// From -1000 this reaches z = 2000, well behind the ground at 900.
	cameras.board->farPlane = 3000;
	cameras.board->layers = {Layer::Board, Layer::BoardTouch};
	cameras.board->order = 1;
	return cameras;
}

BattleViewFrame& BattleCameras::AddPlane(std::string name, float depth) {
	auto& plane = GameObject::Create(std::move(name), world).Add<BattleViewFrame>();
	plane.Setup(*this, depth);
	return plane;
}

Vec2 EnemyLayer::Seen(Vec2 place) const {
	const Vec3 inView = cameras->enemies->ToWorld() * glm::vec4(place.x, -place.y, 0, 1);
	const Vec3 onBoard = cameras->ProjectToCamera(inView);
	return {onBoard.x, -onBoard.y};
}

void EnemyLayer::LateUpdate() {
	constexpr float still = 0.01f; // pixels
	const Vec2 corner = Seen({0, 0}), end = Seen({screenSize.x, 0});
	const Vec2 size = end - corner;
	// Rounding in the projections would leave tiny offsets. Within a hundredth of a pixel the
	// place is set to exactly 0 and the scale to 1, which also lets the comparison below end the
	// work.
	const bool isAtRest = glm::length(corner) < still && glm::distance(size, {screenSize.x, 0}) < still;
	const float scale = isAtRest ? 1 : size.x / screenSize.x;
	const Vec3 place{isAtRest ? 0 : corner.x, isAtRest ? 0 : -corner.y, 0};
	if (Object().LocalPosition() == place && Object().LocalScale().x == scale) return;
	Object().SetLocalPosition(place);
	Object().SetLocalScale({scale, scale, 1});
}
