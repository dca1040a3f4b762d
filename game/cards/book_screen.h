#pragma once

#include "game/ui/framework/screen_base.h"
#include "game/ui/widgets/percent_gauge.h"

// 30002: how much of each book is filled: one of all monsters, and one for each element. A touch opens it.
class BookScreen : public ScreenBase {
public:
	struct Book {
		int element = 0; // 0: all
		Ref<TextLabel> count;
		Ref<PercentGauge> gauge;
	};
	std::vector<Book> books;
	Ref<SlidePanel> shelf;

	bool Prepare() override;
	float TransitionIn() override;
	float TransitionOut() override;
};

void BuildBookScreen(GameObject& root);
