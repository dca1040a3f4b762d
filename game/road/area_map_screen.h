#pragma once

#include "game/net/game_catalogue.h"
#include "game/ui/framework/screen_base.h"
#include "game/ui/widgets/animated_badge.h"

// An area on the map.
class AreaNode : public TapButton {
public:
	int area = 0;
	Ref<Sprite> face, newMark, clearedMark, lock, lamp; // the last one is lit at night
	Ref<TextLabel> name;
	Ref<SlicedSprite> tag; // behind the name

	void Show(const Area&);
	void SetSelected(bool);
	void ShowName(bool);
	void FadeIn(), FadeOut();

private:
	void KeepNameInside();
};

class AreaMapScreen;

// The lantern of the events' area: it swings, and shines while that area is chosen.
class AreaAnchorAnimator : public BehaviourBase {
public:
	Ref<Sprite> sprite, badgeSprite; // the latter lies over it and shines
	Ref<GameObject> follower;        // its light on the land
	Ref<AreaMapScreen> linkedScreen;

	void Start() override;

private:
	Coroutine PlayFrame();
};

// 10001: home. The first touch of an area chooses it and tells about it, the second enters it.
class AreaMapScreen : public ScreenBase {
public:
	Ref<Sprite> ground;
	Ref<GameObject> plate, plateTip; // about the area under the finger, to which it points
	Ref<SlicedSprite> plateFrame;
	Ref<TextLabel> plateText;
	std::vector<Ref<AreaNode>> nodes;
	Ref<AnimatedBadge> messenger;
	Ref<GameObject> lantern; // lit while there are events
	Ref<GameObject> dayOnly, nightOnly;

	bool Prepare() override;
	void OnEnter() override;
	float TransitionIn() override;
	void OnShown() override;
	void OnBack() override;
	float TransitionOut() override;
	void OnHidden() override;

	int SelectedArea() const { return selected; }
	void AskMessenger(); // what the bird brings

	static bool IsNight(int hour);

private:
	void Touch(AreaNode&), Click(AreaNode&);
	void ShowPlate(const AreaNode&);
	void HidePlate();
	void Enter(int area);
	void GuideFirstStep(); // into the first battle

	static constexpr int nowhere = -1;
	int selected = nowhere, selectedBefore = nowhere; // the area chosen, and before the finger came down
	Vec2 touched{};
	Routine reading; // the plate, until it goes
};

void BuildAreaMapScreen(GameObject& root);
