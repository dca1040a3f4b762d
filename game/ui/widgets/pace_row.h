#pragma once

#include "game/ui/framework/tap_button.h"
#include "game/ui/widgets/text_label.h"

#include <array>

// A row for one of three paces, from quick to slow. The more hourglasses, the longer it takes; each touch
// chooses the next.
class PaceRow : public TapButton {
public:
	static constexpr int count = 3;

	void Show(int pace);
	int Pace() const { return pace; }
	void Start() override;
	std::function<void(int)> onChanged; // by a touch

	std::array<Ref<Sprite>, count> glasses;
	Ref<TextLabel> textLabel;

private:
	int pace = 0;
};

PaceRow& AddPaceRow(GameObject& parent, float x, float y, float z);
