#include "engine/camera.h"

void Camera::SetOrthographic(float) {}
void Camera::SetOrthographicFromCorner(Vec2) {}
void Camera::SetPerspective(float) {}
Vec3 Camera::WorldToScreen(Vec3 point) const { return point; }
Vec3 Camera::ScreenToWorld(Vec3 point) const { return point; }
Vec3 Camera::ScreenToViewport(Vec3 point) const { return point; }
Vec3 Camera::ViewportToScreen(Vec3 point) const { return point; }
Ray Camera::RayAt(Vec2 screen) const { return {{screen, 0}, {0, 0, 1}}; }
