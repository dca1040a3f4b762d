#pragma once

#include "engine/camera.h"
#include "engine/graphics.h"
#include "engine/render.h"

#include <array>
#include <functional>
#include <span>
#include <vector>

// Four-cornered pieces that are drawn in one go.
struct Quads {
	std::vector<Vertex> vertices;
	std::vector<int> triangles;

	// Lower left, upper left, upper right, lower right.
	void Add(const std::array<Vertex, 4>& corners);
	// So many cells; `at` tells each of their crossings, from the lower left one on.
	void AddGrid(int columns, int rows, const std::function<Vertex(int column, int row)>& at);
	std::shared_ptr<Mesh> ToMesh() const;
};

// Puts what renderers draw where their objects stand, as one camera sees it.
class Painter {
public:
	Painter(Graphics&, const Camera&);

	void Begin(const GameObject&, const ScreenArea& clip);
	// In the object's units. The texture is the renderer's; the material gives all else.
	void Draw(const Material&, const std::shared_ptr<Texture>&, std::span<const Vertex>,
		std::span<const int> triangles);
	// Upright in the object's plane.
	void DrawQuad(const Material&, const std::shared_ptr<Texture>&, Vec2 low, Vec2 high, Rect uv, Colour);
	// Places in the world instead of the object's units.
	void DrawInWorld(const Material&, const std::shared_ptr<Texture>&, std::span<const Vertex>,
		std::span<const int> triangles);

	// The window's pixels to one of the object's units, at its origin.
	float PixelsPerUnit() const;
	// The step that brings a point of the object onto a whole pixel; none if the object is turned.
	Vec2 ToWholePixels(Vec2) const;
	// Where a rectangle of the object lies on the screen.
	ScreenArea OnScreen(const GameObject&, Rect) const;
	Vec3 Right() const { return Vec3(toCamera[0][0], toCamera[1][0], toCamera[2][0]); }
	Vec3 Up() const { return Vec3(toCamera[0][1], toCamera[1][1], toCamera[2][1]); }

private:
	std::span<Vertex> Note(const Material&, const std::shared_ptr<Texture>&, std::span<const Vertex>,
		std::span<const int> triangles);
	Vec2 ToPixels(Vec3 world) const;

	Graphics& graphics;
	const Rect area;
	const Mat4 toCamera, projection;
	Mat4 toWorld{1};
	Ink ink;
};
