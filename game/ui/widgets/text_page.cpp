/*
 * Builds a framed panel with a long text, lets the finger or the wheel move it, and slides the
 * panel in and out. Create hangs title and body under one content object in a clipped viewport.
 * SetText measures them and makes a scroller only if they are longer than the view, so code that
 * uses the scroller has to check for it first. Touches reach it through the callbacks that Listen
 * sets, and Update passes the content's position on to the indicator.
 */
#include "game/ui/widgets/text_page.h"

#include "engine/tween.h"
#include "game/ui/framework/touch_router.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/recycling_grid_list.h"

static constexpr float margin = 30, padding = 8;

TextPage& TextPage::Create(GameObject& screen, Rect where) {
	GameObject& root = AddPart(screen, "page");
	SlicedSprite& frame = AddFrame(root, "panel", where);
	GameObject& viewport = AddPart(root, "view");
	viewport.Add<BoxCollider>();
	GameObject& content = AddPart(viewport, "content");
	GameObject& touch = AddPart(root, "touch");
	touch.Add<BoxCollider>();
	auto& touchArea = touch.Add<TapButton>();
	touchArea.passThrough = true;
	touchArea.autoPress = false;

	const Rect view{
		where.x + padding, where.y + padding, where.width - 2 * padding, where.height - 2 * padding};
	RecyclingGridList::PlaceInRect(viewport, view, -2);
	RecyclingGridList::PlaceInRect(touch, view, -40);
	// In the viewport's own coordinates, where y goes up: a view 384 high is clipped from -384 to
	// 0.
	viewport.Add<ClipArea>().area = {0, -view.height, view.width, view.height};

	auto& page = root.Add<TextPage>();
	page.view = view;
	page.frame = frame;
	page.viewport = viewport;
	page.content = content;
	page.touchArea = touchArea;
	const float width = view.width - 2 * margin;
	page.title = AddLabel(content, "", margin, margin, -1,
		{.size = Look::title - 4,
			.colour = Look::accent,
			.anchor = Anchor::UpperLeft,
			.width = width,
			.wraps = true});
	page.text = AddLabel(content, "", margin, margin, -1,
		{.size = Look::body - 2, .anchor = Anchor::UpperLeft, .width = width, .wraps = true});
	page.text->Mesh().lineSpacing = 1.35f;
	page.Listen();
	return page;
}

void TextPage::Listen() {
	touchArea->onTouchDown = [this](Vec2 at) {
		if (scroller) scroller->BeginDrag(at);
	};
	touchArea->onWheel = [this](float notches) {
		if (scroller) scroller->ScrollBy(-notches * 90);
	};
	// Moves and ends come from the router, not from the touch area, so a move counts only while a
	// drag that began here is under way.
	Own(TouchRouter::touchMoved.Connect([this](float x, float y) {
		if (scroller && scroller->IsDragging()) scroller->Drag({x, y});
	}));
	Own(TouchRouter::touchEnded.Connect([this] {
		if (scroller) scroller->EndDrag();
	}));
}

void TextPage::Update() {
	if (!scroller) return;
	scroller->Update();
	indicator->Follow(content->LocalPosition().y);
}

void TextPage::SetText(const std::string& heading, const std::string& body) {
	title->SetText(heading);
	text->SetText(body);
	// Without a heading the body starts at 30. A heading 40 high puts it at 2 * 30 + 40 = 100, and
	// a body of 500 then makes the length 630.
	const float top = heading.empty() ? margin : 2 * margin + title->Mesh().LocalBounds().size.y;
	text->Object().SetLocalPosition({margin, -top, -1});
	length = top + text->Mesh().LocalBounds().size.y + margin;

	// Back to the top. The old scroller goes, as it was set up for the length of the text before.
	content->SetLocalPosition({0, 0, 0});
	scroller.reset();
	if (indicator) Destroy(indicator->Object());
	indicator = ScrollIndicator::Create(*viewport, length, true);
	if (length <= view.height) return;
	scroller = std::make_unique<DragScroller>();
	scroller->Init(content, length, view.height, {});
}

float TextPage::TextEnd() const { return view.y + std::min(length, view.height); }

// The frame begins one padding above the view: with view.y 108 and a length of 200 the text ends
// at 308, so the frame gets 308 + 8 - 100 = 216.
void TextPage::EndWithText() { frame->size.y = TextEnd() + padding - (view.y - padding); }

static float Slide(GameObject& page, float from, float to) {
	page.SetLocalPosition({from, 0, 0});
	Tween(page).Move({to, 0, 0}, Look::slideSeconds).Ease(Ease::OutSine);
	return Look::slideSeconds;
}

float TextPage::SlideIn() { return Slide(Object(), 640, 0); }

float TextPage::SlideOut() { return Slide(Object(), 0, 640); }
