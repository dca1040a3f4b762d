/*
 * Puts buttons on the interface and sends presses, drags and releases through the stage, to check
 * which buttons hear them. Clicks are gathered in clicked, in the order they come. Between two
 * moves of a finger the tests let time run before they look at pressed.
 */
#include "game/ui/framework/touch_router.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/ui_parts.h"
#include "tests/ui/ui_stage.h"

#include <gmock/gmock.h>

namespace {

class Touches : public testing::Test {
protected:
	TapButton& Button(float x, float z = 0) {
		GameObject& object = AddPart(*UiCamera::RootTransform(), "button", x, 400, z);
		object.Add<BoxCollider>().SetSize({100, 100, 0});
		auto& button = object.Add<TapButton>();
		button.onClick = [this, &button] { clicked.push_back(&button); };
		return button;
	}

	UiStage stage;
	std::vector<TapButton*> clicked;
};

using testing::ElementsAre;
using testing::IsEmpty;

} // namespace

TEST_F(Touches, ServeTheNearestButton) {
	TapButton& back = Button(300);
	// In the same place, but a lower z is nearer, so this one is served first.
	TapButton& front = Button(300, -10);
	stage.Tap({300, 400});
	EXPECT_THAT(clicked, ElementsAre(&front));

	clicked.clear();
	front.passThrough = true;
	stage.Tap({300, 400});
	EXPECT_THAT(clicked, ElementsAre(&front, &back));

	clicked.clear();
	// With the front one off the tap could still fall to the back one, so the empty list shows
	// that switched off input reaches neither.
	front.enabled = false;
	TouchRouter::SetInputEnabled(false);
	stage.Tap({300, 400});
	TouchRouter::SetInputEnabled(true);
	EXPECT_THAT(clicked, IsEmpty());
}

TEST_F(Touches, ClickOnlyWhereTheFingerWentDownAndUp) {
	TapButton& button = Button(300);
	stage.Press({300, 400});
	stage.Run(0.1f);
	EXPECT_TRUE(button.pressed);
	stage.Drag({500, 400});
	stage.Run(0.1f);
	EXPECT_FALSE(button.pressed);
	// Inside the box again, which is 100 wide: having left it on the way doesn't spoil the click.
	stage.Drag({310, 400});
	stage.Run(0.1f);
	EXPECT_TRUE(button.pressed);
	stage.Release({310, 400});
	stage.Run(0.1f);
	EXPECT_THAT(clicked, ElementsAre(&button));

	stage.Press({300, 400});
	stage.Run(0.1f);
	stage.Drag({500, 400});
	stage.Release({500, 400});
	stage.Run(0.1f);
	EXPECT_FALSE(button.pressed);
	EXPECT_EQ(clicked.size(), 1u);
}

TEST_F(Touches, LongPressDoesNotClickAsWell) {
	TapButton& button = Button(300);
	int held = 0;
	button.onLongPress = [&] { ++held; };
	stage.Press({300, 400});
	stage.Run(0.8f);
	stage.Drag({310, 400});
	stage.Run(0.1f);
	EXPECT_FALSE(button.pressed) << "nothing more will come of it";
	stage.Release({310, 400});
	stage.Run(0.1f);
	EXPECT_EQ(held, 1);
	EXPECT_THAT(clicked, IsEmpty());
}
