/*
 * Reads a list of pictures into cells by name, all on one texture and one material. Find looks a
 * cell up, and Cut makes a separate material that shows nothing but that cell.
 */
#include "engine/atlas.h"

#include "engine/texture.h"
#include "platform/log.h"

#include <glm/gtc/matrix_transform.hpp>

#include <sstream>

Atlas::Atlas(std::shared_ptr<Texture> texture, std::string_view list)
	: material(std::make_shared<Material>()) {
	const Vec2 whole{texture->Width(), texture->Height()};
	material->texture = std::move(texture);
	std::istringstream lines{std::string(list)};
	for (std::string line; std::getline(lines, line);) {
		std::istringstream words(line);
		std::string name;
		Vec2 corner, size;
		float zoom = 0;
		glm::vec4 slices;
		words >> name >> corner.x >> corner.y >> size.x >> size.y >> zoom >> slices.x >> slices.y >>
			slices.z >> slices.w;
		// Empty, incomplete and commented lines are passed over, and so is a zoom that can't
		// divide.
		if (!words || name[0] == '#' || zoom <= 0) continue;
		// The list counts from the top, uv from the bottom: y 10 and height 20 on a texture 100
		// high give a lower edge of 0.7.
		const Rect uv{
			corner.x / whole.x, 1 - (corner.y + size.y) / whole.y, size.x / whole.x, size.y / whole.y};
		cells[name] = {uv, size / zoom, slices};
	}
}

const Atlas::Cell* Atlas::Find(std::string_view name) const {
	const auto found = cells.find(name);
	if (found != cells.end()) return &found->second;
	// An empty one stands in for an atlas whose absence is known.
	if (!cells.empty()) LogOnce("There is no picture " + std::string(name));
	return nullptr;
}

std::shared_ptr<Material> Atlas::Cut(std::string_view name, Shader shader) const {
	// A copy, so the shared material keeps its shader and uv. If the name is unknown, the copy
	// keeps them for the whole texture.
	auto cut = std::make_shared<Material>(*material);
	cut->shader = shader;
	if (const auto cell = Find(name)) {
		cut->uv = glm::translate(Mat4(1), {cell->uv.x, cell->uv.y, 0});
		cut->uv = glm::scale(cut->uv, {cell->uv.width, cell->uv.height, 1});
	}
	return cut;
}
