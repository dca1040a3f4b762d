#pragma once

#include "game/ui/widgets/label_button.h"
#include "game/ui/widgets/slide_panel.h"

// An element or race that a list may be narrowed to.
class FilterToggle : public TapButton {
public:
	int bit = 0;
	std::string icon;
	Ref<Sprite> iconSprite;
	Ref<TextLabel> label;
	enum class State { Lit, Dark, Unavailable };
	void Show(State);
};

// Narrows the lists of cards to some elements and races. Every list has one; the choice is the same for all,
// until the session ends. Closed, only the bar with what is chosen remains, and a touch opens it.
class FilterPanel : public BehaviourBase {
public:
	static constexpr int maxSelection = 5;
	static constexpr int lowGroup = 0x1f, highGroup = 0x3fe0; // elements, races: GameServer::FilterCards

	static int GetMask(); // 0: no filter
	static void SetMask(int);
	static bool IsActive() { return GetMask() != 0; }
	static bool HasLowGroup() { return (GetMask() & lowGroup) != 0; }
	static bool HasHighGroup() { return (GetMask() & highGroup) != 0; }

	// Below `parent`, its bar's upper left corner here; y downwards.
	static FilterPanel& Create(GameObject& parent, float x, float y, Fn onChanged);
	void Open(), Close(), Clear();
	void Toggle(int bit);
	bool IsOpen() const { return open; }

	Ref<SlicedSprite> bar;
	Ref<BoxCollider> barBox;
	Ref<GameObject> icons;
	Ref<SlidePanel> options;
	Ref<Sprite> dim;
	std::vector<Ref<FilterToggle>> toggles; // by their bits

	void Start() override;

private:
	void Refresh();

	Fn onChanged;
	bool open = false;
};

void BuildFilterPanel(GameObject& root);
