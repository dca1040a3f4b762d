#include "game/ui/widgets/toggles.h"

void ToggleSprite::SetOn(bool on) {
	isOn = on;
	sprite->Show(on ? onSprite : offSprite);
}

void CheckRow::Init(int pictureNumber, std::string title, std::string text) {
	picture->SetKind(pictureNumber);
	titleLabel->SetText(std::move(title));
	textLabel->SetText(std::move(text));
	SetOn(false);
}
