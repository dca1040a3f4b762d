#pragma once

#include "game/ui/framework/tap_button.h"

// An arrow at the left or right end of something that it turns.
class FrameMarker : public TapButton {
public:
	enum Side { Left = -1, Right = 1 };
	// `aside` is how far it stands from the middle.
	static FrameMarker& Create(GameObject& parent, Vec2 middle, float aside, Side, Fn onClick);

private:
	GameObject* PressedPart() override { return &Object(); }
};

// Shows one of the frames that its strip has side by side. Each touch chooses the next, and after the last
// comes the first.
class MaterialMarker : public TapButton {
public:
	Ref<Renderer> strip;
	int frames = 2;

	void Show(int frame);
	int Frame() const { return frame; }
	void Press() override;

private:
	int frame = 0;
};
