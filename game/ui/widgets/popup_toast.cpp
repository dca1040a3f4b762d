/*
 * Shows two kinds of passing message, a toast and a strip below the header, with at most one of
 * each at a time. The static Show methods destroy the one before, build the parts and start a
 * coroutine that brings the message in, waits and destroys it. Both return an empty reference when
 * there is no interface root, so a caller has to check before using it.
 */
#include "game/ui/widgets/popup_toast.h"

#include "engine/tween.h"
#include "game/ui/framework/screen_base.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/touch_box.h"
#include "game/ui/ui_parts.h"

namespace {

Ref<PopupToast> toast;
Ref<HeaderBanner> banner;

constexpr float width = 560, readingSeconds = 2.2f, rise = 64, depth = -700;

// A long text gets smaller, for it is gone before anybody could ask for its end.
void AddWhole(GameObject& parent, float x, float room, Anchor anchor, std::string text) {
	TextLabel& label = AddLabel(parent, "", x, 0, -2, {.size = Look::small + 2, .anchor = anchor});
	label.fitScaleWidth = room;
	label.SetText(std::move(text));
}

} // namespace

Ref<PopupToast> PopupToast::Show(std::string text) {
	constexpr float y = 90, height = 44, across = 620;
	GameObject* root = UiCamera::RootTransform();
	if (!root) return {};
	if (toast) Destroy(toast->Object());
	// Starts 64 below its place and rises: from 154 below the top to 90.
	GameObject& object = AddPart(*root, "toast", screenSize.x / 2, y + rise, depth);
	AddFrame(object, "dialog", {-across / 2, -height / 2, across, height});
	AddWhole(object, 0, width - 48, Anchor::Centre, std::move(text));
	AddTouchBox(object, {-across / 2, -height / 2, across, height});
	object.Add<TapButton>().onClick = [&object] { Destroy(object); };
	toast = object.Add<PopupToast>();
	// Hidden until AnimateIn has let a frame go by and begins to fade it in from 0.3.
	toast->SetAlpha(0);
	toast->StartCoroutine(toast->AnimateIn());
	return toast;
}

Coroutine PopupToast::AnimateIn() {
	co_await NextFrame();
	Tween(Object()).Value(0.3f, 1, Look::slideSeconds, [this](float alpha) { SetAlpha(alpha); });
	Tween(Object()).MoveY(Object().LocalPosition().y + rise, Look::slideSeconds);
	// The time runs from the start of the slide, so the 2.2 seconds include the way in.
	co_await Seconds(readingSeconds);
	Tween(Object()).Value(1, 0, Look::slideSeconds, [this](float alpha) { SetAlpha(alpha); }).Then([this] {
		Destroy(Object());
	});
}

void PopupToast::SetAlpha(float alpha) {
	// Goes through the whole tree, as frame and text have renderers of their own.
	for (Renderer* part : Object().GetInTree<Renderer>()) TintOf(*part).a = alpha;
}

Ref<HeaderBanner> HeaderBanner::Show(std::string sprite, std::string text) {
	GameObject* root = UiCamera::RootTransform();
	if (!root) return {};
	if (banner) Destroy(banner->Object());
	banner = AddPart(*root, "header banner", screenSize.x / 2, 91, depth).Add<HeaderBanner>();
	banner->StartCoroutine(banner->Run(std::move(sprite), std::move(text)));
	return banner;
}

// `banner` is not cleared by hand when a strip has gone; the test relies on the reference being
// empty once its object is destroyed.
bool HeaderBanner::IsFree() { return !banner && UiCamera::IsHeaderShown(); }

// Without a header a show goes on there, which it would hide.
void HeaderBanner::Update() {
	// Before `isOut` the strip may not exist yet, or is still waiting out its delay, and must stay
	// hidden.
	if (isOut) strip->SetActive(UiCamera::IsHeaderShown());
}

Coroutine HeaderBanner::Run(std::string sprite, std::string text) {
	// Between the header and the title, where it hides the map's line of news.
	constexpr float startSeconds = 0.7f, away = 1000, low = 36, across = screenSize.x + 16;
	// The strip is a child so that it can be switched off alone, while Update and this coroutine
	// go on in the parent.
	strip = AddPart(Object(), "strip");
	AddFrame(*strip, "dialog", {-across / 2, -low / 2, across, low});
	// The icon's middle is at -248; the text begins at -220 and shrinks to fit 456, up to 236.
	AddSprite(*strip, Look::common, sprite, 32 - width / 2, 0, -2).scale = Vec2(0.8f);
	AddWhole(*strip, 60 - width / 2, width - 104, Anchor::Left, std::move(text));
	strip->SetActive(false);
	co_await Seconds(startSeconds);
	isOut = true;
	// Time counts just while the strip can be seen: if the header is gone for 5 seconds, none of
	// the 2.2 are used up.
	for (float read = 0; read < readingSeconds; read += strip->IsActive() ? Time().Delta() : 0)
		co_await NextFrame();
	Tween(Object()).MoveX(Object().LocalPosition().x + away, 1).Ease(Ease::InOutExpo).Then([this] {
		Destroy(Object());
	});
}
