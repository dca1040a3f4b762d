#include "game/ui/placing.h"

Vec2 PointIn(const Rect& area, Anchor anchor) {
	const int column = int(anchor) % 3, row = int(anchor) / 3;
	return {area.x + area.width * float(column) / 2, area.y + area.height * float(row) / 2};
}

void FitToArea(Sprite& sprite, const Rect& area, Fit fit) {
	sprite.FitTo({area.width, area.height}, fit);
	GameObject& object = sprite.Object();
	const Vec2 middle = PointIn(area, Anchor::Centre);
	const Vec3 shown = sprite.LocalBounds().centre * object.LocalScale();
	object.SetLocalPosition({middle.x - shown.x, -middle.y - shown.y, object.LocalPosition().z});
}

TextLabel& AddLabel(GameObject& parent, std::string_view key, const Rect& area, float z, TextStyle style) {
	const Vec2 place = PointIn(area, style.anchor);
	style.width = area.width;
	return AddLabel(parent, key, place.x, place.y, z, style);
}

Rect CellGrid::AreaOf(const Rect& cells) const {
	const Vec2 at = corner + Vec2(cells.x, cells.y) * cell;
	return {at.x, at.y, cells.width * cell.x, cells.height * cell.y};
}

void CellGrid::FitToCells(Sprite& sprite, const Rect& cells, Fit fit) const {
	FitToArea(sprite, AreaOf(cells), fit);
}
