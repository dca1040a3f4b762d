#include "game/ui/effects/colour_grid.h"

#include "game/ui/ui_parts.h"

MeshRenderer& AddColourGrid(GameObject& parent, const std::vector<float>& columns,
	const std::vector<float>& rows, float z, const std::function<Colour(Vec2)>& colourAt) {
	std::vector<Vec3> corners;
	std::vector<Colour> colours;
	for (const float y : rows) {
		for (const float x : columns) {
			corners.push_back({x, -y, 0});
			colours.push_back(colourAt({x, y}));
		}
	}
	const int next = int(columns.size()); // from a corner to the one below it
	std::vector<int> triangles;
	for (int corner = 0; corner + next + 1 < int(corners.size()); ++corner) {
		if ((corner + 1) % next == 0) continue;
		for (const int step : {0, 1, next + 1, 0, next + 1, next}) triangles.push_back(corner + step);
	}
	auto& grid = AddPart(parent, "colours", 0, 0, z).Add<MeshRenderer>();
	grid.mesh = std::make_shared<Mesh>();
	grid.mesh->SetVertices(std::move(corners));
	grid.mesh->SetColours(std::move(colours));
	grid.mesh->SetTriangles(std::move(triangles));
	grid.OwnMaterial().shader = Shader::Colours;
	return grid;
}
