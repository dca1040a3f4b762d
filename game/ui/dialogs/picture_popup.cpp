/*
 * Shows a text in a panel sized to fit it, with an optional faint picture and a close button.
 * BuildPicturePopup makes and wires the parts, while Show spawns the prefab, fills it and sets the
 * final sizes before Open animates it. The button, the dimmed background and the back handler all
 * lead to Close, which runs once and calls onClosed after the window has been destroyed.
 */
#include "game/ui/dialogs/picture_popup.h"

#include "engine/prefab.h"
#include "engine/texture.h"
#include "engine/tween.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/touch_router.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"

namespace {

constexpr float width = 560, margin = 45, buttonHeight = 70;
constexpr float openSeconds = 0.2f, fadeOutSeconds = 0.3f, dimness = 0.8f;
constexpr float pictureSide = 420, pictureAlpha = 0.08f;

} // namespace

PicturePopup& PicturePopup::Show(std::string text, std::shared_ptr<Texture> texture, Fn onClosed) {
	auto& popup = Prefab("ui/picture_popup").Spawn<PicturePopup>();
	ScreenManager::AttachToRoot(popup);
	popup.onClosed = std::move(onClosed);
	popup.label->SetText(std::move(text));

	// The text has to be set before this, for all that follows depends on its height. A text 100
	// high gives a panel of 45 + 100 + 45 + 70 + 45 = 305, centred on 0.
	const float textHeight = popup.label->Mesh().WorldBounds().size.y;
	const float height = margin + textHeight + margin + buttonHeight + margin;
	popup.frame->size = {width, height};
	popup.frame->Object().SetLocalPosition({-width / 2, height / 2, 0});
	popup.label->Object().SetLocalPosition({-width / 2 + margin, height / 2 - margin, -20});
	popup.button->Object().SetLocalPosition({0, -height / 2 + margin + buttonHeight / 2, -20});
	popup.picture->SetEnabled(bool(texture));
	if (texture) {
		// Read before the texture is moved away in the next line.
		const Vec2 size(texture->Width(), texture->Height());
		popup.picture->Show(std::move(texture));
		// Fits the longer side into 420 or the panel's height without margins, whichever is less.
		// In a panel 305 high that is 215, so a texture of 860 by 430 gets the scale 0.25.
		popup.picture->scale = Vec2(std::min(pictureSide, height - 2 * margin) / std::max(size.x, size.y));
	}
	popup.Open();
	return popup;
}

void PicturePopup::Open() {
	TouchRouter::Rest(TouchRouter::doubleClick);
	// Holds a Ref and tests it, so the handler does nothing if the popup is gone.
	ScreenManager::SetBackHandler2([self = Ref(this)] {
		if (self) self->Close();
	});
	dim->colour.a = 0;
	Tween(dim->Object()).Fade(dimness, openSeconds).Ease(Ease::Linear);
	panel->SetLocalScale({0, 0, 1});
	Tween(*panel).Scale(Vec3(1), openSeconds);
}

void PicturePopup::Close() {
	// A second tap during the fade would otherwise schedule the end again.
	if (std::exchange(closing, true)) return;
	SoundManager::Se().Play(SoundId::Back);
	ScreenManager::SetBackHandler2({});
	TouchRouter::Rest(TouchRouter::doubleClick);
	dim->Object().Get<BoxCollider>()->SetEnabled(false); // what it uncovers answers while it fades
	Tween(dim->Object()).Fade(0, fadeOutSeconds).Ease(Ease::Linear);
	// Closing may begin before the opening has finished, and both would set the scale.
	StopTweens(*panel);
	Tween(*panel).Scale(Vec3(0, 0, 1), openSeconds);
	// Waits for the fade, which takes longer than the shrinking.
	After(fadeOutSeconds, [this] {
		// Taken out of the popup first, so that it can still be called after Destroy.
		const Fn done = std::exchange(onClosed, {});
		Destroy(Object());
		if (done) done();
	});
}

void BuildPicturePopup(GameObject& root) {
	root.SetLayer(Layer::Interface);
	auto& popup = root.Add<PicturePopup>();
	popup.dim = AddWhite(root, {0, 0, screenSize.x, screenSize.y}, 60, {0, 0, 0, 0});
	popup.dim->Object().Add<BoxCollider>();
	popup.dim->Object().Add<TapButton>().onClick = [&popup] { popup.Close(); };

	GameObject& panel = AddPart(root, "panel", screenSize.x / 2, screenSize.y / 2);
	popup.panel = panel;
	// The height here is provisional, like the positions of label and button; Show sets them once
	// the text is known.
	popup.frame = AddFrame(panel, "dialog", {0, 0, width, 100});
	popup.picture = AddSprite(panel, Look::common, "star", 0, 0, -10);
	popup.picture->colour = {1, 1, 1, pictureAlpha};
	popup.label = AddLabel(
		panel, "", 0, 0, -20, {.anchor = Anchor::UpperLeft, .width = width - 2 * margin, .wraps = true});
	popup.button = AddButton(panel, "button_close", {-120, 0, 240, buttonHeight}, -20, ButtonStyle::Main,
		[&popup] { popup.Close(); });
}
