#pragma once

#include "game/ui/widgets/status_bar.h"

// How many there are, and of how many: a gauge with two texts side by side in its middle.
class CounterBar : public EdgeBar {
public:
	static CounterBar& Create(GameObject& parent, Rect where, float z); // y downwards
	void Show(int count, int all, std::string_view allKey);             // a text with {all}

	Ref<PercentGauge> gauge;
	Ref<TextLabel> firstLabel, secondLabel;

private:
	float width = 0;
};
