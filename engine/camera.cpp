/*
 * Converts points between the world, the camera's viewport and the screen. WorldToScreen goes
 * through ToCamera and Projection and keeps the distance ahead as z; ScreenToWorld needs that z to
 * find the way back. RayAt, SeenAt and ConvertBetweenCameras build on these, and all of them
 * follow the object's present place and the viewport.
 */
#include "engine/camera.h"

#include <glm/gtc/matrix_transform.hpp>

void Camera::SetOrthographic(float halfHeight) {
	kind = Kind::Orthographic;
	size = {0, 2 * halfHeight};
}

void Camera::SetOrthographicFromCorner(Vec2 seen) {
	kind = Kind::FromCorner;
	size = seen;
}

void Camera::SetPerspective(float angle) {
	kind = Kind::Perspective;
	degrees = angle;
}

Rect Camera::Area() const {
	return {viewport.x * screenSize.x, viewport.y * screenSize.y, viewport.width * screenSize.x,
		viewport.height * screenSize.y};
}

Mat4 Camera::ToCamera() const {
	// Undoes the object's place first, then its rotation. Its scale plays no part.
	return glm::mat4_cast(glm::conjugate(Object().Rotation())) *
		   glm::translate(Mat4(1), -Object().Position());
}

Mat4 Camera::Projection() const {
	const Rect area = Area();
	const float shape = area.width / area.height;
	if (kind == Kind::Perspective) return glm::perspective(glm::radians(degrees), shape, nearPlane, farPlane);
	// The camera sits at the upper left, so what it sees runs from 0 to the right and from 0 down
	// to -size.y.
	if (kind == Kind::FromCorner) return glm::ortho(0.0f, size.x, -size.y, 0.0f, nearPlane, farPlane);
	const float halfHeight = size.y / 2, halfWidth = halfHeight * shape;
	return glm::ortho(-halfWidth, halfWidth, -halfHeight, halfHeight, nearPlane, farPlane);
}

Vec3 Camera::WorldToScreen(Vec3 point) const {
	const glm::vec4 seen = ToCamera() * glm::vec4(point, 1);
	const glm::vec4 projected = Projection() * seen;
	// The projection gives -1 to 1 after the division, and this makes it 0 to 1. The z isn't the
	// projected depth but the distance before projection.
	const Vec2 share = Vec2(projected) / projected.w / 2.0f + 0.5f;
	return ViewportToScreen({share, seen.z});
}

Vec3 Camera::ScreenToWorld(Vec3 point) const {
	const Vec3 share = ScreenToViewport(point);
	const Mat4 projection = Projection();
	// What WorldToScreen divided by.
	const float w = projection[2][3] * point.z + projection[3][3];
	const Vec2 projected = (Vec2(share) * 2.0f - 1.0f) * w;
	// Takes back the projection's shift and scale for x and y alone; z is known already.
	const Vec2 seen{(projected.x - projection[3][0]) / projection[0][0],
		(projected.y - projection[3][1]) / projection[1][1]};
	return glm::inverse(ToCamera()) * glm::vec4(seen, point.z, 1);
}

Vec3 Camera::ScreenToViewport(Vec3 point) const {
	const Rect area = Area();
	return {(point.x - area.x) / area.width, (point.y - area.y) / area.height, point.z};
}

Vec3 Camera::ViewportToScreen(Vec3 point) const {
	const Rect area = Area();
	return {area.x + point.x * area.width, area.y + point.y * area.height, point.z};
}

Ray Camera::RayAt(Vec2 screen) const {
	// Two points under the same place of the screen, one unit apart in depth, give the direction
	// for each kind of camera.
	const Vec3 from = ScreenToWorld({screen, nearPlane});
	return {from, glm::normalize(ScreenToWorld({screen, nearPlane + 1}) - from)};
}

Vec2 Camera::SeenAt(float distance) const {
	const Mat4 projection = Projection();
	const float w = projection[2][3] * distance + projection[3][3];
	// The view is 2w wide and high once projected. With a half height of 3, w is 1 and the scale
	// 1/3, so 6 units are seen.
	return Vec2(2 * w) / Vec2(projection[0][0], projection[1][1]);
}

Vec3 ConvertBetweenCameras(const Camera& source, const Camera& target, Vec3 point) {
	return target.ScreenToWorld(source.WorldToScreen(point));
}
