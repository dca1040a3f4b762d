#pragma once

#include "engine/object.h"

#include <vector>

// What the game always sees, whatever the window.
inline constexpr Vec2 screenSize{640, 960};

struct Ray {
	Vec3 origin, direction;
};

// Screen points count from the lower left; their z is the distance ahead. Points convert for disabled cameras
// too.
class Camera : public Component {
public:
	Rect viewport; // shares of the screen
	int order = 0;
	std::vector<Layer> layers; // none named: all
	float nearPlane = 0.1f, farPlane = 1000;

	// The camera's place is the middle of what it sees.
	void SetOrthographic(float halfHeight);
	// The camera's place is the upper left corner of what it sees.
	void SetOrthographicFromCorner(Vec2 size);
	void SetPerspective(float degrees);
	bool IsPerspective() const { return kind == Kind::Perspective; }

	Vec3 WorldToScreen(Vec3) const;
	Vec3 ScreenToWorld(Vec3) const;
	Vec3 ScreenToViewport(Vec3) const;
	Vec3 ViewportToScreen(Vec3) const;
	Ray RayAt(Vec2 screen) const;
	// The width and height that it sees so far ahead, in units of the world.
	Vec2 SeenAt(float distance) const;

	// The viewport in design pixels.
	Rect Area() const;
	// From the world to what the camera sees: x right, y up, z ahead.
	Mat4 ToCamera() const;
	Mat4 Projection() const;

private:
	enum class Kind { Orthographic, FromCorner, Perspective } kind = Kind::Orthographic;
	Vec2 size{0, 6}; // of what it sees; 0 follows the viewport's shape
	float degrees = 60;
};

// Where the other camera sees a point at the same place of the screen, as far ahead as the first one does.
Vec3 ConvertBetweenCameras(const Camera& source, const Camera& target, Vec3);

// Cuts drawing and touches of its object and all below it to an area in the object's units.
class ClipArea : public Component {
public:
	Rect area;
};
