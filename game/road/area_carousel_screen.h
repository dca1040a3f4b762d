#pragma once

#include "game/net/game_catalogue.h"
#include "game/ui/framework/screen_base.h"
#include "game/ui/widgets/drag_scroller.h"

// A stall of the fair: what it looks like, how long it is open, and how far the player has come there.
class EventCard : public TapButton {
public:
	Ref<GameObject> body, view;
	Ref<TextLabel> name, time, progress;
	Ref<Sprite> newMark, lock;

	void Show(EventZonePtr);

	EventZonePtr zone;

private:
	GameObject* PressedPart() override { return body.Get(); }
};

// 10008: the event zones side by side. The player draws them along, and enters the one in the middle.
class AreaCarouselScreen : public ScreenBase {
public:
	static constexpr float itemWidth = 420, gap = 55, edgeMargin = 82.5f, step = itemWidth + gap;

	Ref<GameObject> content;
	Ref<TapButton> touchArea;
	Ref<TextLabel> none;

	void OnEnter() override;
	float TransitionIn() override;
	void OnShown() override;
	void OnSideButton2() override;
	float TransitionOut() override;
	void Update() override;

	int Index() const { return index; }
	static int IndexAt(float x, bool movingForward, int count); // under the middle

private:
	void Follow();
	void Centre(int);
	void Choose(int);

	std::vector<Ref<EventCard>> cards;
	std::vector<Ref<Sprite>> dots;
	PagedDragScroller scroller;
	float previousX = 0;
	int index = 0;
};

void BuildAreaCarouselScreen(GameObject& root);
