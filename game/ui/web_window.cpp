#include "game/ui/web_window.h"

#include "engine/engine.h"
#include "engine/filled_area.h"
#include "engine/painter.h"
#include "engine/texture.h"
#include "game/core/game_text.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/touch_router.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/touch_box.h"
#include "game/ui/ui_parts.h"

namespace {

constexpr float depth = -4200; // before every dialog
constexpr float point = 2;     // design pixels to one of the page's
constexpr float bar = 44 * point;
constexpr Rect page{0, bar, screenSize.x, screenSize.y - bar};

constexpr float stillPixels = 12; // a finger that moves less has touched, not dragged
constexpr float notchPixels = 120;
constexpr float slowing = 0.93f, wheelSlowing = 0.75f; // what is left of the speed a frame later

std::vector<Ref<WebWindow>> open; // the last is in front

} // namespace

// As large as its part of the window, pixel by pixel, so that text stays sharp.
class WebPicture : public Renderer {
public:
	std::shared_ptr<Texture> texture;
	mutable Vec2 pixels{page.width, page.height}; // that it takes
	mutable float scale = 1;                      // of them to a design pixel

	Bounds LocalBounds() const override {
		return {{page.width / 2, -page.height / 2, 0}, {page.width, page.height, 0}};
	}
	void Paint(Painter& painter) const override {
		Vec2 low{0, -page.height}, high{page.width, 0};
		low += painter.ToWholePixels(low);
		high += painter.ToWholePixels(high);
		scale = painter.PixelsPerUnit();
		pixels = glm::round((high - low) * scale);
		if (texture) painter.DrawQuad(*SharedMaterial(), texture, low, high, {}, Colour(1));
	}
};

void WebWindow::Show(std::shared_ptr<WebSurface> surface) {
	GameObject* root = UiCamera::RootTransform();
	if (!root) return;
	std::erase_if(open, [](const Ref<WebWindow>& window) { return !window; });
	auto& window = AddPart(*root, "web page", 0, 0, depth - 20 * float(open.size())).Add<WebWindow>();
	window.surface = std::move(surface);
	window.Build();
	open.push_back(window);
	ScreenManager::SetModal(true, ScreenManager::Modal::WebPage);
}

void WebWindow::Build() {
	Object().Add<FilledArea>().area = {0, -screenSize.y, screenSize.x, screenSize.y};
	BuildPage();
	BuildBar();
	BuildTrouble();
	busy = BusyDots::Create(Object(), {screenSize.x / 2, screenSize.y / 2}, -6, Look::onAccent);
	Slide();
}

void WebWindow::BuildBar() {
	AddWhite(Object(), {0, 0, screenSize.x, bar}, -4, Look::ground);
	AddWhite(Object(), {0, bar - 2, screenSize.x, 2}, -5, Look::groundLow);
	title = AddLabel(Object(), "", screenSize.x / 2, bar / 2, -5, {.size = 30, .width = screenSize.x - 340});
	button = AddButton(
		Object(), "", {12, 12, 140, bar - 24}, -5, ButtonStyle::Quiet, [this] { surface->PressButton(); });
}

void WebWindow::BuildPage() {
	AddWhite(Object(), {0, 0, screenSize.x, screenSize.y}, 0, {1, 1, 1, 1});
	GameObject& part = AddPart(Object(), "page", page.x, page.y, -1);
	picture = part.Add<WebPicture>();
	AddTouchBox(part, {0, 0, page.width, page.height});
	auto& area = part.Add<TapButton>();
	area.onTouchDown = [this](Vec2 at) { Touch(at); };
	area.onWheel = [this](float notches) {
		speed.y = notches * notchPixels * (1 - wheelSlowing) + (isWheel ? speed.y : 0);
		isWheel = true;
	};
	Own(TouchRouter::touchMoved.Connect([this](float x, float y) { Drag({x, y}); }));
	Own(TouchRouter::touchEnded.Connect([this] { Lift(); }));
}

void WebWindow::BuildTrouble() {
	constexpr Vec2 size{560, 220};
	trouble = AddPart(Object(), "trouble", (screenSize.x - size.x) / 2, (screenSize.y - size.y) / 2, -8);
	AddFrame(*trouble, "panel", {0, 0, size.x, size.y});
	troubleText = AddLabel(*trouble, "", size.x / 2, size.y / 2, -1, {.width = size.x - 60, .wraps = true});
	AddTouchBox(*trouble, {0, 0, size.x, size.y});
	trouble->Add<TapButton>().onClick = [this] { seenTrouble = surface->trouble; };
	trouble->SetActive(false);
}

void WebWindow::Update() {
	if (surface->isGone) {
		keys.reset();
		SetActive(false);
		std::erase_if(open, [this](const Ref<WebWindow>& window) { return !window || &*window == this; });
		if (open.empty()) ScreenManager::SetModal(false, ScreenManager::Modal::WebPage);
		return Destroy(Object());
	}
	Slide();
	if (title->Text() != surface->title) title->SetText(surface->title);
	if (button->label->Text() != surface->button) button->SetLabel(surface->button);
	busy->isBusy = surface->isLoading;
	ShowTrouble();
	TakeKeys();
	Glide();
	TakePicture();
}

void WebWindow::Slide() {
	const Vec3 before = Object().LocalPosition();
	Object().SetLocalPosition({float(surface->x) * screenSize.x, before.y, before.z});
}

void WebWindow::ShowTrouble() {
	const std::string& what = surface->trouble;
	if (what != seenTrouble) seenTrouble.clear();
	trouble->SetActive(!what.empty() && what != seenTrouble);
	if (!what.empty()) troubleText->SetText(GameText::Get("page_" + what));
}

void WebWindow::TakePicture() {
	if (asked != picture->pixels) {
		asked = picture->pixels;
		surface->Resize(int(asked.x), int(asked.y), picture->scale * point);
	}
	surface->Take([this](const WebSurface::Picture& shown) {
		std::shared_ptr<Texture>& texture = picture->texture;
		if (!texture || texture->Width() != shown.width || texture->Height() != shown.height)
			texture = std::make_shared<Texture>(shown.width, shown.height);
		texture->WriteRows(shown.top, shown.bottom, shown.pixels);
	});
}

// Typing

void WebWindow::TakeKeys() {
	const bool isInFront = !open.empty() && open.back() && &*open.back() == this;
	if (!isInFront || (keys && !keys->done)) return;
	keys = Engine::Get().input.Open({.takeStroke = [self = Ref(this)](const KeyStroke& stroke) {
		if (self) self->OnStroke(stroke);
	}});
}

void WebWindow::OnStroke(const KeyStroke& stroke) {
	if (stroke.key == "Escape") return surface->PressButton();
	if (!stroke.text.empty()) surface->Type(stroke.text);
	if (!stroke.key.empty()) surface->Press({stroke.key, stroke.shift, stroke.control});
}

// Touching

Vec2 WebWindow::OnPage(Vec2 at) const { return (at - Vec2(page.x, page.y)) * picture->scale; }

void WebWindow::Touch(Vec2 at) {
	finger = start = at;
	isDragged = isWheel = false;
	speed = {};
}

void WebWindow::Drag(Vec2 at) {
	if (!finger) return;
	if (glm::distance(at, start) > stillPixels) isDragged = true;
	if (!isDragged) return;
	step += at - *finger;
	finger = at;
}

void WebWindow::Lift() {
	if (!finger) return;
	if (const Vec2 at = OnPage(*finger); !isDragged) surface->Click(at.x, at.y);
	finger.reset();
}

// While a finger holds it, the page goes with it; then it runs out.
void WebWindow::Glide() {
	if (finger) speed = std::exchange(step, Vec2(0));
	if (glm::length(speed) < 0.3f) return;
	const Vec2 at = OnPage(start), way = speed * picture->scale;
	surface->Scroll(at.x, at.y, -way.x, -way.y);
	speed *= isWheel ? wheelSlowing : slowing;
}
