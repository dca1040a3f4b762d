/*
 * Builds one mesh with a coloured vertex for each crossing and hangs it under the parent.
 */
#include "game/ui/effects/colour_grid.h"

#include "engine/painter.h"
#include "game/ui/ui_parts.h"

MeshRenderer& AddColourGrid(GameObject& parent, const std::vector<float>& columns,
	const std::vector<float>& rows, float z, const std::function<Colour(Vec2)>& colourAt) {
	Quads cells;
	cells.AddGrid(int(columns.size()) - 1, int(rows.size()) - 1, [&](int column, int row) {
		// The last line comes first and y is turned over for the vertex: rows {0, 10, 30} give
		// -30, -10 and 0, while `colourAt` still gets 30, 10 and 0.
		const Vec2 place{columns[column], rows[rows.size() - 1 - row]};
		return Vertex{{place.x, -place.y, 0}, {}, colourAt(place)};
	});
	auto& grid = AddPart(parent, "colours", 0, 0, z).Add<MeshRenderer>();
	grid.mesh = cells.ToMesh();
	grid.OwnMaterial().shader = Shader::Colours;
	return grid;
}
