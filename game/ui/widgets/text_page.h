#pragma once

#include "game/ui/framework/tap_button.h"
#include "game/ui/widgets/drag_scroller.h"
#include "game/ui/widgets/scroll_indicator.h"
#include "game/ui/widgets/text_label.h"

// A long text on a panel, to be read by drawing it up with the finger.
class TextPage : public BehaviourBase {
public:
	static TextPage& Create(GameObject& screen, Rect where);         // y downwards
	void SetText(const std::string& title, const std::string& text); // seen from its top
	const std::string& Text() const { return text->Text(); }
	float TextEnd() const;       // y downwards
	void EndWithText();          // leaves the rest of its place to others
	float SlideIn(), SlideOut(); // seconds

	void Update() override;

private:
	void Listen();

	Rect view;
	float length = 0; // of the text, with its margins
	Ref<SlicedSprite> frame;
	Ref<GameObject> viewport, content;
	Ref<TapButton> touchArea;
	Ref<TextLabel> title, text;
	Ref<ScrollIndicator> indicator;         // says that there is more
	std::unique_ptr<DragScroller> scroller; // only while the text is longer than the view
};
