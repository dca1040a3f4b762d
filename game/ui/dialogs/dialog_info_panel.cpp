/*
 * Makes a framed panel with a name and a wrapping text, parked at y 5000 until a dialog takes it
 * in. Create leaves both labels empty; Setup fills them and may be called again to replace the
 * texts.
 */
#include "game/ui/dialogs/dialog_info_panel.h"

#include "game/ui/framework/ui_camera.h"
#include "game/ui/ui_parts.h"

DialogInfoPanel& DialogInfoPanel::Create() {
	constexpr float width = 480, height = 200, room = 440;
	GameObject& root = AddPart(*UiCamera::RootTransform(), "info", 0, 5000);
	auto& panel = root.Add<DialogInfoPanel>();
	AddFrame(root, "cell", {-width / 2, -height / 2, width, height});
	panel.nameLabel = AddLabel(root, "", 0, 26 - height / 2, -2, {.colour = Look::accent, .width = room});
	panel.textLabel = AddLabel(root, "", 0, 18, -2, {.size = Look::small + 2, .width = room, .wraps = true});
	return panel;
}

void DialogInfoPanel::Setup(std::string name, std::string text) {
	nameLabel->SetText(std::move(name));
	textLabel->SetText(std::move(text));
}
