/*
 * Shows a HeadImageScreen, which holds the zoom, offsets, nick and notice, and passes the player's
 * touches back to it. Show puts up one view at a time and takes it down again; Build lays out the
 * picture, the touch area, the bands around the square cut-out and the notice. From then on Update
 * copies the screen's state to the parts in each frame, so nothing here needs to be told of a
 * change. The screen reckons in points and the view in design pixels, so every length that crosses
 * over is multiplied or divided by point.
 */
#include "game/account/head_image_view.h"

#include "engine/engine.h"
#include "engine/texture.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/touch_router.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/placing.h"
#include "game/ui/touch_box.h"

#include <cmath>

namespace {

// The view that is up, if there is one. Show alone sets it.
Ref<HeadImageView> shown;

// Design pixels to one of the screen's points.
constexpr float point = screenSize.x / float(HeadImageScreen::width);
// Height of the strip above and below a centred square as wide as the screen: 640 by 960 would
// give 160.
constexpr float band = (screenSize.y - screenSize.x) / 2;
constexpr float depth = -900; // before the dialogs
constexpr Colour shade{0, 0, 0, 0.6f};

} // namespace

// In points. The drawing's own corners grow or shrink with its scale.
static void RoundCorners(SlicedSprite& frame, float radius) {
	// The corner radius at scale 1. A radius of 10 gives a scale of 0.5 * point, and dividing the
	// size by that scale keeps the frame as large on the screen as before.
	constexpr float drawn = 20;
	const Vec2 shown = frame.size * frame.scale;
	frame.scale = Vec2(std::max(radius, 1.0f) * point / drawn);
	frame.size = shown / frame.scale;
}

void HeadImageView::Show(HeadImageScreen* screen) {
	if (shown) {
		shown->screen = nullptr; // which is no more, while this lasts until the frame ends
		shown->SetActive(false);
		Destroy(shown->Object());
	}
	shown = {};
	GameObject* root = UiCamera::RootTransform();
	if (screen && root) {
		shown = AddPart(*root, "head image", 0, 0, depth).Add<HeadImageView>();
		shown->Build(*screen);
	}
	// Both ways through end here, so taking the view down also lifts the modal state and removes
	// the back handler, which holds a bare pointer to the screen.
	ScreenManager::SetModal(bool(shown));
	ScreenManager::SetBackHandler1(shown ? Fn([screen] { screen->CancelBtnClick(); }) : Fn());
}

void HeadImageView::Build(HeadImageScreen& which) {
	screen = &which;
	screen->SetHeight(screenSize.y / point);
	GameObject& root = Object();
	AddWhite(root, {0, 0, screenSize.x, screenSize.y}, 0, {0, 0, 0, 1});
	picture = AddPart(root, "picture", 0, 0, -1).Add<Sprite>();
	// The offsets place the picture's upper left corner, so zooming by itself grows it to the
	// right and down.
	picture->anchor = Anchor::UpperLeft;

	GameObject& touch = AddPart(root, "touch", 0, 0, -2);
	AddTouchBox(touch, {0, 0, screenSize.x, screenSize.y});
	auto& area = touch.Add<TapButton>();
	area.onTouchDown = [this](Vec2 at) {
		finger = at;
		isDragging = false;
	};
	// Each notch is a factor, not a sum: two notches give 1.21, and the same number back restores
	// the zoom.
	area.onWheel = [this](float notches) { screen->ZoomTo(screen->Zoom() * std::pow(1.1, notches)); };
	Own(TouchRouter::touchMoved.Connect([this](float x, float y) {
		// Moves are reported for the whole display. They count if the finger went down on the area
		// above, and not while two fingers pinch.
		if (!screen || !finger || spread > 0) return;
		// Dragging begins with the first move and not with the touch, so a mere tap never starts
		// it.
		if (!std::exchange(isDragging, true)) screen->BeginDragging();
		const Vec2 step = (Vec2(x, y) - *finger) / point;
		finger = Vec2(x, y);
		screen->MoveBy(step.x, step.y);
	}));
	Own(TouchRouter::touchEnded.Connect([this] { finger.reset(); }));
	BuildBands();
	BuildNotice();
}

void HeadImageView::BuildBands() {
	GameObject& root = Object();
	const float side = screenSize.x, foot = band + side, line = point, bar = 55 * point;
	AddWhite(root, {0, 0, side, band}, -3, shade);
	AddWhite(root, {0, foot, side, band}, -3, shade);
	for (const Rect& edge : {Rect{0, band, side, line}, Rect{0, foot - line, side, line},
			 Rect{0, band, line, side}, Rect{side - line, band, line, side}})
		AddWhite(root, edge, -4, {1, 1, 1, 1});

	const float middle = screenSize.y - bar / 2;
	GameObject& head = AddPart(root, "nick", side / 2, band / 2, -5);
	nickIcon = AddSprite(head, Look::common, "badge_person", 0, 0);
	nick = AddLabel(head, "", 0, 0, 0, {.size = 36, .anchor = Anchor::Left, .width = side - 100});
	AddLabel(root, "", side / 2, middle, -5, {.size = 28}).SetText("移动和缩放");
	LabelButton& cancel = AddButton(
		root, "", {20, middle - 38, 150, 76}, -5, ButtonStyle::Quiet, [this] { screen->CancelBtnClick(); });
	cancel.SetLabel("取消");
	select = AddButton(root, "", {side - 170, middle - 38, 150, 76}, -5, ButtonStyle::Main,
		[this] { screen->SelectBtnClick(); });

	busy = BusyDots::Create(root, screenSize / 2.0f, -5);
}

void HeadImageView::BuildNotice() {
	constexpr Vec2 size{280 * point, 45 * point};
	GameObject& box = AddPart(Object(), "notice", screenSize.x / 2, screenSize.y / 2, -8);
	noticeBorder = AddFrame(
		box, "soft", {-size.x / 2 - point, -size.y / 2 - point, size.x + 2 * point, size.y + 2 * point}, 1);
	noticeBox = AddFrame(box, "soft", {-size.x / 2, -size.y / 2, size.x, size.y});
	noticeIcon = AddSprite(box, Look::common, "badge_done", 0, 0, -1);
	notice = AddLabel(box, "", 0, 0, -1, {.size = 28, .anchor = Anchor::Left, .width = size.x - 80});
}

void HeadImageView::Update() {
	// A view that has been replaced may still live until the end of the frame, without a screen to
	// ask.
	if (!screen) return;
	Pinch();
	PlacePicture();
	PlaceNick();
	PlaceNotice();
	busy->isBusy = screen->IsBusy();
	select->SetLabel(screen->SelectTitle());
	select->SetDisabled(!screen->CanSelect() || !screen->Picture());
}

void HeadImageView::Pinch() {
	const auto touches = Engine::Get().input.Touches();
	const float before = spread;
	spread = touches.size() < 2 ? 0 : glm::distance(touches[0].position, touches[1].position);
	// Needs a distance from the frame before, so the first frame with two fingers just records it.
	// Going from 100 to 150 multiplies the zoom by 1.5.
	if (before > 0 && spread > 0) screen->ZoomTo(screen->Zoom() * spread / before);
}

void HeadImageView::PlacePicture() {
	if (!screen->Picture()) return;
	if (!texture) {
		// Made once from the first picture that is there, then kept for the life of the view.
		texture = std::make_shared<Texture>(*screen->Picture());
		picture->Show(texture);
	}
	const Vec2 natural = picture->Size() / picture->scale;
	// Dividing by the natural size makes one texture pixel cover Zoom() points, whatever size the
	// sprite gives the texture. 800 pixels shown at a natural 400 with zoom 0.5 get a scale of 1 *
	// point, and so are 400 points wide.
	picture->scale = Vec2(texture->Width(), texture->Height()) / natural * float(screen->Zoom()) * point;
	picture->Object().SetLocalPosition(
		{-screen->OffsetX() * point, screen->OffsetY() * point, picture->Object().LocalPosition().z});
}

void HeadImageView::PlaceNick() {
	nickIcon->Object().SetActive(!screen->Nick().empty());
	// The row is laid out anew just when the name differs.
	if (nick->Text() == screen->Nick()) return;
	nick->SetText(screen->Nick());
	PlaceInRow({nickIcon.Get(), &nick->Mesh()}, 0, 7);
}

void HeadImageView::PlaceNotice() {
	const HeadImageNotice* told = screen->Notice();
	const float opacity = told ? told->CurrentOpacity() : 0;
	noticeBox->Object().Parent()->SetActive(opacity > 0);
	if (opacity <= 0) return;
	noticeBox->colour = {0, 0, 0, opacity};
	const auto& border = told->borderColor;
	// The border has an opacity of its own and fades in step with the box: at 0.4 on the way to
	// 0.8 it has half of it.
	noticeBorder->colour = {border[0], border[1], border[2], border[3] * opacity / told->destinationOpacity};
	// The border reaches one point further out on each side, so its radius is one larger to keep
	// the corners parallel.
	RoundCorners(*noticeBorder, told->roundness + 1);
	RoundCorners(*noticeBox, told->roundness);
	noticeIcon->Object().SetActive(told->image != NotifyImage::None);
	noticeIcon->Show(told->image == NotifyImage::Success ? "badge_done" : "badge_failed");
	if (notice->Text() != told->text) notice->SetText(told->text);
	PlaceInRow({noticeIcon.Get(), &notice->Mesh()}, 0, 8);
}
