/*
 * Builds a gauge with two labels and fills both from a count and a total. Show sets the texts
 * before it centres them as a row.
 */
#include "game/ui/widgets/counter_bar.h"

#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/ui/placing.h"

CounterBar& CounterBar::Create(GameObject& parent, Rect where, float z) {
	constexpr Vec2 rim{18, 4}; // that the frame's picture leaves free
	GameObject& root = AddPart(parent, "counter", where.x, where.y, z);
	auto& bar = root.Add<CounterBar>();
	// The rectangle counts downwards and positions count upwards, hence the sign.
	bar.shownY = -where.y;
	bar.width = where.width;
	const Vec2 size{where.width, where.height};
	// The picture is larger than the bar by the rim on each side: 200 by 40 becomes 236 by 48,
	// moved back by the rim.
	bar.gauge = AddGauge(
		AddPart(root, "filled", -rim.x, -rim.y), {24, 10, size.x - 12, size.y - 12}, size + 2.0f * rim);
	for (Ref<TextLabel>* label : {&bar.firstLabel, &bar.secondLabel})
		*label = AddLabel(
			root, "", 0, size.y / 2, -5, {.size = Look::small - 3, .anchor = Anchor::Left, .shadow = true});
	return bar;
}

void CounterBar::Show(int count, int all, std::string_view allKey) {
	firstLabel->SetText(Common::FormatNumber(count));
	secondLabel->SetText(GameText::Format(allKey, {{"all", all}}));
	// A total of 0 gives an empty gauge instead of a division by zero; 30 of 40 gives 75.
	gauge->SetPercent(all > 0 ? 100.0f * count / all : 0, true);
	PlaceInRow({&firstLabel->Mesh(), &secondLabel->Mesh()}, width / 2, 6);
}
