#pragma once

#include "engine/render.h"

#include <map>
#include <string>
#include <string_view>

// Named pictures on one texture. All that show one of them share its material.
class Atlas {
public:
	struct Cell {
		Rect uv;
		Vec2 size;           // in design pixels
		glm::vec4 slices{0}; // left, top, right, bottom: what a sliced sprite keeps
	};

	// The list has a line "name x y width height zoom left top right bottom" for each picture, in pixels of
	// the texture from its upper left corner; the last four are design pixels.
	Atlas(std::shared_ptr<Texture>, std::string_view list);

	// Null, and logged once, if there is none of this name.
	const Cell* Find(std::string_view name) const;
	const std::shared_ptr<Texture>& Page() const { return material->texture; }
	const std::shared_ptr<Material>& SharedMaterial() const { return material; }
	// For particles and meshes, whose texture it fills.
	std::shared_ptr<Material> Cut(std::string_view name, Shader = Shader::Sprite) const;

private:
	std::map<std::string, Cell, std::less<>> cells;
	std::shared_ptr<Material> material;
};
