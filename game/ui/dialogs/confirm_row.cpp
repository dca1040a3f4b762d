/*
 * Makes a quiet button for a dialog's choices, parked at y 5000 under the camera's root so that it
 * isn't seen early.
 */
#include "game/ui/dialogs/confirm_row.h"

#include "game/ui/framework/ui_camera.h"
#include "game/ui/ui_parts.h"

LabelButton& ConfirmRow::Create(std::string text, Vec2 size, int fontSize) {
	constexpr float outOfView = 5000;
	LabelButton& row =
		AddButton(*UiCamera::RootTransform(), "", {0, outOfView, size.x, size.y}, 0, ButtonStyle::Quiet);
	row.label->Mesh().fontSize = fontSize;
	row.SetLabel(std::move(text));
	return row;
}
