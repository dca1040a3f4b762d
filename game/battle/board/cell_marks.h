#pragma once

#include "engine/render.h"

class Battle;
struct Quads;

// Outlines of the cells that an enemy wants cleared before it can be hurt, in its colour.
class CellMarks : public Renderer {
public:
	void Serve(Battle& shown) { battle = &shown; }

	void Update() override;
	void Paint(Painter&) const override;

private:
	struct Figure {
		std::vector<int> cells;
		Colour colour;
	};
	Vec2 CentreOf(int cell) const;
	void AddOutline(Quads&, const std::vector<int>& cells, float width, Colour, bool shines) const;

	Battle* battle = nullptr;
	std::vector<Figure> figures;
};
