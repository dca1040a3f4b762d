/*
 * Sets five shapes in a row centred on x, from -104 to 104 in steps of 52. A shape starts hopping
 * 0.12 seconds after its left neighbour, so a wave runs through them.
 */
#include "game/ui/waiting_mark.h"

#include "engine/tween.h"
#include "game/ui/ui_parts.h"

#include <fmt/format.h>

GameObject& AddWaitingMark(GameObject& parent, float x, float top, float z) {
	constexpr float step = 52, hop = 16;
	GameObject& mark = AddPart(parent, "waiting", x, top, z);
	for (int i = 0; i < 5; ++i) {
		const std::string name = fmt::format("element_{}", i + 1);
		GameObject& shape =
			AddSprite(mark, Look::common, name, (float(i) - 2) * step, waitingMarkHeight / 2).Object();
		Tween(shape)
			.MoveY(shape.LocalPosition().y + hop, 0.45f)
			.Delay(float(i) * 0.12f)
			.Ease(Ease::OutSine)
			.Repeat(Repeat::BackAndForth);
	}
	return mark;
}
