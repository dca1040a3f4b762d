#pragma once

#include "game/ui/ui_parts.h"

// Where things go and how large they are. Areas are an upper left corner and a size in the parent's units, x
// to the right and y DOWNWARDS; depths are kept.

// The point of an area that an anchor stands for.
Vec2 PointIn(const Rect& area, Anchor);
// The middle of what it shows comes to the middle of the area.
void FitToArea(Sprite&, const Rect& area, Fit = Fit::Inside);
// The anchor tells where in the area the text stands, and the area how wide it may be.
TextLabel& AddLabel(GameObject& parent, std::string_view key, const Rect& area, float z, TextStyle = {});

// Gives things of one parent their x, side by side, each as wide as it is now; hidden ones take no room. The
// anchor tells whether the row begins, ends or has its middle at this x. Returns its width.
float PlaceInRow(const std::vector<Renderer*>&, float x, float gap, Anchor = Anchor::Centre);
// Words and numbers of their own styles beside each other; the anchor tells where in the area the row stands.
struct RowText {
	std::string text; // may come later, if it is the last one
	TextStyle style;
};
std::vector<Ref<TextLabel>> AddLabelRow(GameObject& parent, const std::vector<RowText>&, const Rect& area,
	float z, float gap, Anchor = Anchor::Centre);

// Equal cells on a plane, such as a board's. Columns and rows count from the upper left corner and may be
// fractions.
struct CellGrid {
	Vec2 corner{0}, cell{1};

	Rect AreaOf(const Rect& cells) const;
	Vec2 CentreOf(const Rect& cells) const { return PointIn(AreaOf(cells), Anchor::Centre); }
	void FitToCells(Sprite&, const Rect& cells, Fit = Fit::Inside) const;
};
