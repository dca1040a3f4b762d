#pragma once

#include "engine/render.h"

class Battle;
class EnemyInstance;
struct Quads;

// Outlines of the cells that an enemy wants cleared before it can be hurt, in its colour and with its face. A
// light runs round each.
class CellMarks : public Renderer {
public:
	void Serve(Battle& shown) { battle = &shown; }

	void Update() override;
	void Paint(Painter&) const override;

private:
	struct Figure {
		const EnemyInstance* enemy;
		std::vector<int> cells;
		Colour colour;
		float age = 0;
		Ref<GameObject> face;
	};
	Vec2 CentreOf(int cell) const;
	void AddOutline(Quads&, const std::vector<int>& cells, float width, Colour, bool shines) const;
	Colour Lit(Colour, const std::vector<int>& cells, Vec2 place) const;
	void Follow(Figure&, std::vector<int> cells);
	Ref<GameObject> AddFace(const EnemyInstance&, int cell);

	Battle* battle = nullptr;
	std::vector<Figure> figures;
};
