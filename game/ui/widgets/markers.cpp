/*
 * Makes arrows for turning something, and steps a marker through the frames of its strip.
 */
#include "game/ui/widgets/markers.h"

#include "game/ui/effects/texture_columns.h"
#include "game/ui/ui_parts.h"

FrameMarker& FrameMarker::Create(GameObject& parent, Vec2 middle, float aside, Side side, Fn onClick) {
	constexpr float size = 0.7f;
	GameObject& object = AddPart(parent, "marker", middle.x + aside * float(side), middle.y);
	object.Add<BoxCollider>().SetSize({56, 70, 0});
	auto& marker = object.Add<FrameMarker>();
	marker.onClick = std::move(onClick);
	GameObject& arrow = AddSprite(object, Look::common, "back", 0, 0).Object();
	// The negative width mirrors the arrow for the right side.
	arrow.SetLocalScale({-size * float(side), size, 1});
	return marker;
}

void MaterialMarker::Show(int next) {
	// With 2 frames, 2 becomes 0 again; `frames` must not be 0.
	frame = next % frames;
	ShowColumn(*strip, frame, frames);
}

void MaterialMarker::Press() {
	// Comes first, so Frame() is already the new one when TapButton::Press runs.
	Show(frame + 1);
	TapButton::Press();
}
