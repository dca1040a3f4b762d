/*
 * Turns areas and anchors into positions for sprites, labels and rows. Areas measure y downwards
 * and objects upwards, so the sign changes where a position is set. CellGrid turns cells into such
 * an area and leaves the rest to FitToArea.
 */
#include "game/ui/placing.h"

Vec2 PointIn(const Rect& area, Anchor anchor) {
	// Anchors count row by row in threes: Centre is 4, so column 1 and row 1, half the width and
	// half the height.
	const int column = int(anchor) % 3, row = int(anchor) / 3;
	return {area.x + area.width * float(column) / 2, area.y + area.height * float(row) / 2};
}

void FitToArea(Sprite& sprite, const Rect& area, Fit fit) {
	sprite.FitTo({area.width, area.height}, fit);
	GameObject& object = sprite.Object();
	const Vec2 middle = PointIn(area, Anchor::Centre);
	// A sprite's middle may lie off its origin; this offset is taken away after fitting, when the
	// scale is final.
	const Vec3 shown = sprite.LocalBounds().centre * object.LocalScale();
	object.SetLocalPosition({middle.x - shown.x, -middle.y - shown.y, object.LocalPosition().z});
}

TextLabel& AddLabel(GameObject& parent, std::string_view key, const Rect& area, float z, TextStyle style) {
	const Vec2 place = PointIn(area, style.anchor);
	// The area decides the width, whatever the style said.
	style.width = area.width;
	return AddLabel(parent, key, place.x, place.y, z, style);
}

float PlaceInRow(const std::vector<Renderer*>& things, float x, float gap, Anchor anchor) {
	const auto widthOf = [](const Renderer& thing) {
		return thing.LocalBounds().size.x * thing.Object().LocalScale().x;
	};
	// Starts one gap short, as each thing adds one: widths 40 and 20 with gap 8 give -8 + 48 + 28
	// = 68. With nothing active the result is -gap.
	float width = -gap;
	for (const Renderer* thing : things)
		if (thing->Object().IsActive()) width += widthOf(*thing) + gap;
	float left = x + CornerFor(anchor, {width, 0}).x;
	for (const Renderer* thing : things) {
		GameObject& object = thing->Object();
		if (!object.IsActive()) continue;
		const Vec3 place = object.LocalPosition();
		const float middle = thing->LocalBounds().centre.x * object.LocalScale().x;
		// Takes off the scaled offset of the middle, so things with different anchors still stand
		// edge to edge.
		object.SetLocalPosition({left + widthOf(*thing) / 2 - middle, place.y, place.z});
		left += widthOf(*thing) + gap;
	}
	return width;
}

std::vector<Ref<TextLabel>> AddLabelRow(GameObject& parent, const std::vector<RowText>& texts,
	const Rect& area, float z, float gap, Anchor anchor) {
	const Vec2 place = PointIn(area, anchor);
	std::vector<Ref<TextLabel>> labels;
	std::vector<Renderer*> row;
	for (const auto& [text, style] : texts) {
		TextLabel& label = AddLabel(parent, "", place.x, place.y, z, style);
		// The text must be in before PlaceInRow measures the label.
		label.SetText(text);
		labels.push_back(label);
		row.push_back(&label.Mesh());
	}
	PlaceInRow(row, place.x, gap, anchor);
	return labels;
}

Rect CellGrid::AreaOf(const Rect& cells) const {
	// With corner (10, 20) and cells of 50, the cells {1.5, 0, 1, 2} become {85, 20, 50, 100}.
	const Vec2 at = corner + Vec2(cells.x, cells.y) * cell;
	return {at.x, at.y, cells.width * cell.x, cells.height * cell.y};
}

void CellGrid::FitToCells(Sprite& sprite, const Rect& cells, Fit fit) const {
	FitToArea(sprite, AreaOf(cells), fit);
}
