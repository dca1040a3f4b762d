/*
 * Checks how cameras turn world points into screen points and back, for orthographic and
 * perspective views, a partial viewport and a turned camera. Screen points are pixels from the
 * lower left, with the distance ahead of the camera as z. Each case in the table is converted both
 * ways and then met by a ray, so the three conversions have to agree with one another.
 */
#include "tests/engine/engine_test.h"

using Cameras = EngineTest;

TEST_F(Cameras, PointsGoToTheScreenAndBack) {
	auto& interface = GameObject::Create("interface").Add<Camera>();
	interface.Object().SetPosition({0, 0, -4000});
	interface.SetOrthographicFromCorner(screenSize);
	interface.nearPlane = -1000;
	interface.farPlane = 10000;
	auto& board = GameObject::Create("board").Add<Camera>();
	board.Object().SetPosition({2, -3, -125});
	board.SetOrthographic(3);
	// A disabled camera still has to convert points.
	board.SetEnabled(false);
	auto& view = GameObject::Create("view").Add<Camera>();
	view.Object().SetPosition({-10, 10, 0});
	view.viewport = {0, 5 / 9.0f, 1, 4 / 9.0f};
	view.SetPerspective(60);
	const float reach = 10 * std::tan(glm::radians(30.0f)); // half of what it sees ten units ahead

	// The board sees 3 units above and below its centre, which makes 960 / 6 = 160 pixels a unit.
	// World x = 0 is 2 units left of its centre, so it lands on 320 - 2 × 160 = 0.
	const struct {
		const Camera& camera;
		Vec3 world, screen;
	} cases[] = {
		{interface, {0, 0, 0}, {0, 960, 4000}},
		{interface, {320, -480, -4500}, {320, 480, -500}},
		{interface, {640, -960, 0}, {640, 0, 4000}},
		{board, {0, 0, 0}, {0, 960, 125}},
		{board, {2, -3, -120}, {320, 480, 5}},
		{board, {4, -6, 0}, {640, 0, 125}},
		{view, {-10, 10, 10}, {320, 960 * 7 / 9.0f, 10}},
		{view, {-10, 10 + reach, 10}, {320, 960, 10}},
		{view, {-10 - reach * 1.5f, 10 - reach, 10}, {0, 960 * 5 / 9.0f, 10}},
	};
	for (const auto& [camera, world, screen] : cases) {
		ExpectNear(camera.WorldToScreen(world), screen, 1e-2f);
		ExpectNear(camera.ScreenToWorld(screen), world, 1e-2f);
		const Ray ray = camera.RayAt(screen);
		// The point of the ray nearest to the world point; the formula holds for a direction of
		// length 1.
		const Vec3 met = ray.origin + ray.direction * glm::dot(world - ray.origin, ray.direction);
		ExpectNear(met, world, 2e-2f);
	}
	ExpectNear(
		ConvertBetweenCameras(view, board, {-10, 10, 10}), {2, -3 + 960 * 5 / 18.0f / 160, -115}, 1e-3f);
	// The viewport is 640 by 426.67 pixels, so the width seen is 1.5 times the height of 2 ×
	// reach.
	ExpectNear({view.SeenAt(10), 0}, {3 * reach, 2 * reach, 0}, 1e-3f);
	ExpectNear({interface.SeenAt(10), 0}, {640, 960, 0}, 1e-3f);
	ExpectNear(view.ScreenToViewport({320, 960, 7}), {0.5f, 1, 7});
	ExpectNear(view.ViewportToScreen({0, 0, 7}), {0, 960 * 5 / 9.0f, 7}, 1e-3f);
}

TEST_F(Cameras, TurnedOnesLookAlongTheirZ) {
	auto& camera = GameObject::Create("camera").Add<Camera>();
	camera.SetPerspective(90);
	camera.Object().SetPosition({5, 0, 0});
	camera.Object().LookAt({0, 0, 0});
	ExpectNear(camera.WorldToScreen({0, 0, 0}), {320, 480, 5}, 1e-2f);
	// From there, what lies farther along z is on the right.
	EXPECT_GT(camera.WorldToScreen({0, 0, 1}).x, 320);
	EXPECT_GT(camera.WorldToScreen({0, 1, 0}).y, 480);
}
