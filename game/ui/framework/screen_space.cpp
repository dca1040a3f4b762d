/*
 * Converts between screen points and the design space, and finds the objects under a point. Both
 * conversions flip y, because the viewport grows upwards and the design space downwards, and both
 * give (0, 0) without a camera.
 */
#include "game/ui/framework/screen_space.h"

#include "game/ui/framework/ui_camera.h"

#include <algorithm>

// Viewport (0.5, 0.25) becomes (320, 720). A point outside lands on the edge, so callers can't
// tell it from one that lies exactly there.
Vec2 ScreenSpace::ScreenToDesign(Vec2 screen) {
	const Camera* camera = UiCamera::GetCamera();
	if (!camera) return {};
	const Vec3 view = camera->ScreenToViewport(Vec3(screen, 0));
	return glm::clamp(Vec2(view.x, 1 - view.y) * screenSize, Vec2(0), screenSize);
}

Vec2 ScreenSpace::DesignToScreen(Vec2 design) {
	const Camera* camera = UiCamera::GetCamera();
	if (!camera) return {};
	const Vec2 view = design / screenSize;
	return Vec2(camera->ViewportToScreen(Vec3(view.x, 1 - view.y, 0)));
}

GameObject* ScreenSpace::PickObject(const Camera& camera, Vec2 screen, std::vector<Layer> layers) {
	const auto hits = Pick(camera.RayAt(screen), std::move(layers));
	return hits.empty() ? nullptr : &hits.front().collider->Object();
}

// Objects at the same z keep the order in which the ray found them.
std::vector<GameObject*> ScreenSpace::PickAll(const Camera& camera, Vec2 screen, std::vector<Layer> layers) {
	std::vector<GameObject*> objects;
	for (const Picked& hit : Pick(camera.RayAt(screen), std::move(layers))) {
		objects.push_back(&hit.collider->Object());
	}
	std::ranges::stable_sort(objects, {}, [](const GameObject* object) { return object->Position().z; });
	return objects;
}

// The right and lower edges don't belong to the rectangle, so of two that adjoin only one contains
// a point on their border.
bool ScreenSpace::RectContains(const Rect& rect, Vec2 point) {
	return point.x >= rect.x && point.x < rect.x + rect.width && point.y >= rect.y &&
		   point.y < rect.y + rect.height;
}
