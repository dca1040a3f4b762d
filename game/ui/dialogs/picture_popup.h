#pragma once

#include "game/core/behaviour.h"
#include "game/ui/widgets/label_button.h"

class Texture;

// A text to read in peace, with a faint picture behind it. A touch anywhere closes it.
class PicturePopup : public BehaviourBase {
public:
	static PicturePopup& Show(std::string text, std::shared_ptr<Texture> picture = {}, Fn onClosed = {});
	void Close();

	// Set by the builder.
	Ref<GameObject> panel;
	Ref<SlicedSprite> frame;
	Ref<Sprite> dim, picture;
	Ref<TextLabel> label;
	Ref<LabelButton> button;

private:
	void Open();

	Fn onClosed;
	bool closing = false;
};

void BuildPicturePopup(GameObject& root);
