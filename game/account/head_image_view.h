#pragma once

#include "game/bridge/head_image.h"
#include "game/ui/widgets/busy_dots.h"
#include "game/ui/widgets/label_button.h"

// Draws the publisher's screen on which the player cuts his head image out of a picture, over everything
// else.
class HeadImageView : public BehaviourBase {
public:
	static void Show(HeadImageScreen*); // null: it has gone

	void Update() override;

private:
	void Build(HeadImageScreen&);
	void BuildBands();
	void BuildNotice();
	void Pinch();
	void PlacePicture();
	void PlaceNick();
	void PlaceNotice();

	HeadImageScreen* screen = nullptr;
	Ref<Sprite> picture, nickIcon, noticeIcon;
	Ref<SlicedSprite> noticeBorder, noticeBox;
	Ref<TextLabel> nick, notice;
	Ref<LabelButton> select;
	Ref<BusyDots> busy;
	std::shared_ptr<Texture> texture;
	std::optional<Vec2> finger; // that moves the picture
	bool isDragging = false;
	float spread = 0; // of two fingers
};
