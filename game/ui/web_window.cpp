/*
 * Shows a web page that a WebSurface draws, in a window before the rest of the interface. Update
 * polls the surface each frame for its place, bar, loading state, trouble and fresh pixels, and
 * hands back the wanted size, keys and scrolling. Touches begin at the page's own button, while
 * moves and lifts come from TouchRouter, so a drag goes on outside the page. The windows in `open`
 * share one modal state, which ends with the last of them.
 */
#include "game/ui/web_window.h"

#include "engine/engine.h"
#include "engine/filled_area.h"
#include "engine/painter.h"
#include "engine/texture.h"
#include "game/core/game_text.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/touch_router.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/touch_box.h"
#include "game/ui/ui_parts.h"
#include "platform/files.h"
#include "platform/text.h"

#include <algorithm>

namespace {

constexpr float depth = -4200; // before every dialog
constexpr float point = 2;     // design pixels to one of the page's

constexpr float stillPixels = 12; // a finger that moves less has touched, not dragged
constexpr float notchPixels = 120;
constexpr float slowing = 0.93f, wheelSlowing = 0.75f; // what is left of the speed a frame later

std::vector<Ref<WebWindow>> open; // the last is in front

} // namespace

void OpenWebPage(WebPage::Order order) {
	// Taken before `order` is moved away; the notice shows the address without its query.
	const std::string address = order.url.substr(0, order.url.find('?'));
	if (!WebPage::Show(WebPage::First, std::move(order)))
		DialogBuilder::Show(DialogPresets::Notice("help_no_browser", {}, {{"address", address}}));
}

// Pixel by pixel as the window shows it, so that text stays sharp.
class WebPicture : public Renderer {
public:
	Vec2 size{0};
	std::shared_ptr<Texture> texture;
	// Mutable because the const Paint alone learns the real pixels; TakePicture reads them at a
	// later Update.
	mutable Vec2 pixels{0};  // that it takes
	mutable float scale = 1; // of them to a design pixel

	Bounds LocalBounds() const override { return {{size.x / 2, -size.y / 2, 0}, {size, 0}}; }
	void Paint(Painter& painter) const override {
		Vec2 low{0, -size.y}, high{size.x, 0};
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
	// Dead windows go first, as the count sets the depth: the second window lies at -4220. The
	// step of 20 is more than a window's own parts take up, so two windows do not mix.
	std::erase_if(open, [](const Ref<WebWindow>& window) { return !window; });
	auto& window = AddPart(*root, "web page", 0, 0, depth - 20 * float(open.size())).Add<WebWindow>();
	window.surface = std::move(surface);
	window.Build();
	window.Own(TouchRouter::touchMoved.Connect([&window](float x, float y) { window.Drag({x, y}); }));
	window.Own(TouchRouter::touchEnded.Connect([&window] { window.Lift(); }));
	open.push_back(window);
	ScreenManager::SetModal(true, ScreenManager::Modal::WebPage);
}

void WebWindow::Build() {
	// Update comes here again when bar or frame changes. The whole body is replaced, but surface,
	// texture and keys live on, so the new picture can show the old texture at once.
	if (body) {
		body->SetActive(false);
		Destroy(*body);
	}
	bar = surface->bar;
	frame = surface->frame;
	corner = Vec2(frame.x, frame.y) * screenSize;
	size = Vec2(frame.width, frame.height) * screenSize;
	// A bar equal to a default WebBar means none, and the page fills the frame; otherwise it takes
	// 44 * 2 = 88.
	barHeight = bar == WebBar() ? 0 : 44 * point;
	body = AddPart(Object(), "page", corner.x, corner.y);
	body->Add<FilledArea>().area = {0, -size.y, size.x, size.y};
	BuildPage();
	if (barHeight > 0) BuildBar();
	BuildTrouble();
	busy = BusyDots::Create(*body, size / 2.0f, -6, Look::onAccent);
}

void WebWindow::BuildPage() {
	AddWhite(*body, {0, 0, size.x, size.y}, 0, {1, 1, 1, 1});
	GameObject& part = AddPart(*body, "picture", 0, barHeight, -1);
	picture = part.Add<WebPicture>();
	// Design pixels stand in until the first Paint, so that TakePicture has a size to ask for.
	picture->size = picture->pixels = {size.x, size.y - barHeight};
	picture->texture = texture;
	AddTouchBox(part, {0, 0, picture->size.x, picture->size.y});
	auto& area = part.Add<TapButton>();
	area.onTouchDown = [this](Vec2 at) { Touch(at); };
	area.onWheel = [this](float notches) { Turn(notches); };
	// The wheel scrolls at `start`, which needs a place on the page before the first touch.
	start = corner + size / 2.0f;
}

void WebWindow::BuildBar() {
	constexpr float button = 140, gap = 12;
	AddWhite(*body, {0, 0, size.x, barHeight}, -4, Look::ground);
	// Over the page's edge, too, which lies at a whole pixel.
	AddWhite(*body, {0, barHeight - 2, size.x, 4}, -4.5f, Look::groundLow);
	if (const auto image = bar.picture.empty() ? std::nullopt : ReadFile(bar.picture)) {
		if (auto drawn = DecodeImage(*image)) {
			Sprite& back = AddPart(*body, "bar", 0, 0, -4.6f).Add<Sprite>();
			back.anchor = Anchor::UpperLeft;
			back.Show(std::make_shared<Texture>(std::move(*drawn)));
			back.scale = Vec2(size.x, barHeight) / back.Size();
		}
	}
	const float left = button + 2 * gap, width = size.x - left - gap;
	AddLabel(*body, "", left + width / 2, barHeight / 2, -5, {.size = 30, .width = width}).SetText(bar.title);
	if (bar.button.empty()) return;
	AddButton(*body, "", {gap, gap, button, barHeight - 2 * gap}, -5, ButtonStyle::Quiet, [this] {
		surface->PressButton();
	}).SetLabel(bar.button);
}

void WebWindow::BuildTrouble() {
	const Vec2 box{std::min(560.0f, size.x - 20), 220}, place = (size - box) / 2.0f;
	GameObject& trouble = AddPart(*body, "trouble", place.x, place.y, -8);
	AddFrame(trouble, "panel", {0, 0, box.x, box.y});
	troubleText = AddLabel(trouble, "", box.x / 2, box.y / 2, -1, {.width = box.x - 60, .wraps = true});
	AddTouchBox(trouble, {0, 0, box.x, box.y});
	trouble.Add<TapButton>().onClick = [this] { surface->trouble.clear(); };
	trouble.SetActive(false);
	// The new label is empty; forgetting the last message makes ShowTrouble write it again.
	toldTrouble.clear();
}

void WebWindow::Update() {
	if (surface->isGone) return End();
	if (bar != surface->bar || frame != surface->frame) Build();
	const Vec3 before = Object().LocalPosition();
	Object().SetLocalPosition({float(surface->x) * screenSize.x, before.y, before.z});
	busy->isBusy = surface->isLoading;
	ShowTrouble();
	TakeKeys();
	Glide();
	TakePicture();
}

void WebWindow::End() {
	keys.reset();
	SetActive(false);
	// Leaves the list before the test below, so the modal state stays on while another window is
	// open.
	std::erase_if(open, [this](const Ref<WebWindow>& window) { return !window || &*window == this; });
	if (open.empty()) ScreenManager::SetModal(false, ScreenManager::Modal::WebPage);
	Destroy(Object());
}

void WebWindow::ShowTrouble() {
	const std::string& what = surface->trouble;
	troubleText->Object().Parent()->SetActive(!what.empty());
	if (what.empty()) return;
	std::string now = what == "says" ? surface->words : GameText::Get("page_" + what);
	if (what == "says") std::ranges::replace(now, '\n', ' ');
	if (now == toldTrouble) return;
	troubleText->SetText(toldTrouble = now);
	constexpr int mostLines = 6;
	// Tries 300 characters, then 280 and so on. At 0 only "…" is left, a single line, which ends
	// the loop.
	for (std::size_t length = 300; troubleText->LineCount() > mostLines; length -= 20)
		troubleText->SetText(Utf16Prefix(now, length) + "…");
}

void WebWindow::TakePicture() {
	if (asked != picture->pixels) {
		asked = picture->pixels;
		// Asked only when the size changes. At 1.5 pixels to a design pixel, a page's point gets
		// 3.
		surface->Resize(int(asked.x), int(asked.y), picture->scale * point);
	}
	surface->Take([this](const WebSurface::Picture& shown) {
		if (!texture || texture->Width() != shown.width || texture->Height() != shown.height)
			texture = picture->texture = std::make_shared<Texture>(shown.width, shown.height);
		texture->WriteRows(shown.top, shown.bottom, shown.pixels);
	});
}

// Typing

void WebWindow::TakeKeys() {
	const bool isInFront = !open.empty() && open.back() && &*open.back() == this;
	if (!isInFront || (keys && !keys->done)) return;
	// Holds a Ref, not a bare pointer, so a stroke that comes after the window is gone does
	// nothing.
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

Vec2 WebWindow::OnPage(Vec2 at) const { return (at - corner - Vec2(0, barHeight)) * picture->scale; }

void WebWindow::Touch(Vec2 at) {
	finger = start = at;
	isDragged = isWheel = false;
	speed = step = {};
}

void WebWindow::Drag(Vec2 at) {
	if (!finger) return;
	// Once set, this stays until the next touch, even if the finger returns. `finger` has not
	// moved until then, so the first step holds the whole way from the start and nothing is lost.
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

void WebWindow::Turn(float notches) {
	// The first turn after a touch drops what is left of the glide. A notch then adds 120 * 0.25 =
	// 30, and 30 + 22.5 + 16.9 … comes to nearly 120 in all.
	if (!std::exchange(isWheel, true)) speed = {};
	speed.y += notches * notchPixels * (1 - wheelSlowing);
}

// While a finger holds it, the page goes with it; then it runs out.
void WebWindow::Glide() {
	// A resting finger leaves `step` at zero, so the page stops under it and does not run on after
	// the lift.
	if (finger) speed = std::exchange(step, Vec2(0));
	if (glm::length(speed) < 0.3f) return;
	const Vec2 at = OnPage(start), way = speed * picture->scale;
	surface->Scroll(at.x, at.y, -way.x, -way.y);
	speed *= isWheel ? wheelSlowing : slowing;
}
