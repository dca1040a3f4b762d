/*
 * Darkens the face while it is pressed; the usual colour is held until Release, so a second Press
 * can't darken it twice.
 */
#include "game/ui/widgets/tint_button.h"

void TintButton::Press() {
	const auto faces = Object().GetInTree<Sprite>();
	if (!sprite && !faces.empty()) sprite = *faces.front();
	if (sprite && !normalColor) {
		normalColor = sprite->colour;
		sprite->colour *= pressedColor;
	}
	TapButton::Press();
}

void TintButton::Release() {
	if (sprite && normalColor) sprite->colour = *normalColor;
	normalColor.reset();
	TapButton::Release();
}
