#pragma once

#include "engine/render.h"
#include "game/ui/widgets/list_entry.h"
#include "game/ui/widgets/text_label.h"

// What one row of a list says. Rows with more to show derive from it.
struct RowRecord {
	std::string text;
	std::string icon; // a sprite of ui/common; empty: none
	int count = 0;    // in a badge; 0: none
	Fn onTap;
	virtual ~RowRecord() = default;
};
using RowPointer = std::shared_ptr<const RowRecord>;

// A row of a list. Rows of another kind override OnShow and have a prefab of their own.
class MenuRow : public ListEntry {
public:
	Ref<SlicedSprite> background;
	Ref<TextLabel> label, badge;
	Ref<Sprite> icon;

	void Show(RowPointer);
	const RowPointer& Record() const { return record; }
	enum class ButtonStyle { Plain, Quiet, Main };
	void SetButtonStyle(ButtonStyle); // how much it looks like something to press

protected:
	GameObject* PressedPart() override { return body.Get(); }
	virtual void OnShow();

	RowPointer record;
};
