#pragma once

#include "game/ui/framework/tap_button.h"
#include "game/ui/widgets/text_label.h"

// What one row of a list says. Rows with more to show derive from it.
struct RowRecord {
	std::string text;
	std::string icon; // a sprite of ui/common; empty: none
	int count = 0;    // in a badge; 0: none
	Fn onTap;
	bool dimmed = false; // can be tapped, but will be refused
	virtual ~RowRecord() = default;
};
using RowPointer = std::shared_ptr<const RowRecord>;

class MenuRowFrame : public BehaviourBase {
public:
	Ref<GameObject> contentRoot;
	Ref<SlicedSprite> background;
	Ref<Sprite> mark;
	void SetContent(Ref<GameObject>); // destroys the one before, unless it is the same
	void SetButtonStyle(int style);
	int ButtonStyle() const { return style; }

private:
	Ref<GameObject> content;
	int style = 0;
};

// A row of a list. Kinds of their own override OnShow and have their own prefab.
class MenuRow : public TapButton {
public:
	Ref<MenuRowFrame> frame;
	Ref<TextLabel> label, badge;
	Ref<Sprite> icon;
	float shownX = 0, hiddenX = 640;

	void Show(RowPointer);
	void SetClosed(std::function<void(int, int)>);
	void Close(int a, int b);
	float SlideIn(float delay = 0), SlideOut(float delay = 0); // seconds
	void SnapIn(), SnapOut();
	const RowPointer& Record() const { return record; }

protected:
	virtual void OnShow();
	RowPointer record;

private:
	std::function<void(int, int)> closed;
};
