/*
 * Shows on and off states as pictures, check boxes and rows with a switch. ToggleSprite holds the
 * state of a check box; its SetOn changes state and picture alone, so sound and onChanged come
 * only from the handlers set here.
 */
#include "game/ui/widgets/toggles.h"

#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"

void ToggleSprite::SetOn(bool on) {
	isOn = on;
	sprite->Show(on ? onSprite : offSprite);
}

void ToggleSprite::Follow(Signal<>& on, Signal<>& off) {
	Own(on.Connect([this] { SetOn(true); }));
	Own(off.Connect([this] { SetOn(false); }));
}

void CheckBox::Start() {
	onClick = [this] {
		// Flipped first, so that the sound and the callback below get the new state.
		SetOn(!IsOn());
		SoundManager::Se().Play(IsOn() ? SoundId::OptionOn : SoundId::OptionOff);
		if (onChanged) onChanged(IsOn());
	};
}

void CheckRow::Init(std::string_view pictureName, std::string title, std::string text, bool on) {
	picture->Show(std::string(pictureName));
	titleLabel->SetText(std::move(title));
	textLabel->SetText(std::move(text));
	slide->SetOn(on);
	// Makes the handler for one direction, with its state fixed in it.
	const auto change = [this](bool next) {
		return [this, next] {
			SoundManager::Se().Play(next ? SoundId::OptionOn : SoundId::OptionOff);
			if (onChanged) onChanged(next);
		};
	};
	slide->Setup(change(true), change(false));
	onClick = [this] { slide->Flip(); };
}

CheckBox& AddCheckBox(GameObject& parent, std::string_view key, float x, float y, float z, float width) {
	constexpr float height = 52;
	GameObject& object = AddPart(parent, std::string(key), x, y, z);
	object.Add<BoxCollider>().SetSize({width, height, 0});
	auto& check = object.Add<CheckBox>();
	// For a width of 440 the box is centred at -190, and the caption runs from -154 to 214.
	Sprite& box = AddSprite(object, Look::common, "check_off", -width / 2 + 30, 0, -1);
	check.toggle = box.Object().Add<ToggleSprite>();
	check.toggle->sprite = box;
	check.caption = AddLabel(
		object, key, -width / 2 + 66, 0, -1, {.anchor = Anchor::Left, .width = width - 72, .wraps = true});
	return check;
}
