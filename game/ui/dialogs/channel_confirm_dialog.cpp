/*
 * Builds a yes-or-no question with a picture of the logins concerned, and leaves showing it to the
 * caller.
 */
#include "game/ui/dialogs/channel_confirm_dialog.h"

#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/player_texts.h"
#include "game/ui/ui_parts.h"

DialogBuilder ChannelConfirmDialog(std::string_view name, const std::string& from, const std::string& to,
	Fn onYes, const std::string& other) {
	constexpr float aside = 90, size = 92, outOfView = 5000;
	// It waits there until the dialog takes it in.
	GameObject& change = AddPart(*UiCamera::RootTransform(), "logins", 0, outOfView);
	// The collider is 276 wide and reaches 138 to either side, beyond the picture centres at 90.
	change.Add<BoxCollider>().SetSize({3 * size, size, 0});
	const bool isSame = from == to;
	// One login stands alone in the middle; two stand at -90 and 90 with the mirrored sprite
	// between them.
	AddSprite(change, "ui/goods", PlayerTexts::PictureOfLogin(from), isSame ? 0 : -aside, 0);
	if (!isSame) {
		AddSprite(change, Look::common, "back", 0, 0).Object().SetLocalScale({-1, 1, 1});
		AddSprite(change, "ui/goods", PlayerTexts::PictureOfLogin(to), aside, 0);
	}
	DialogBuilder box = DialogPresets::Confirm(
		name, std::move(onYes), {}, {{"stays", PlayerTexts::WhoStays()}, {"login", to}, {"other", other}});
	// AddIcon returns a reference, so without the move the box would be copied.
	return std::move(box.AddIcon(change));
}
