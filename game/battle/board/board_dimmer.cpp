#include "game/battle/board/board_dimmer.h"

#include <algorithm>

constexpr float dim = 0.3f, fadeTime = 0.3f;

void BoardDimmer::Update() {
	const float step = (1 - dim) / fadeTime * Time().Delta();
	float& alpha = gems->colour.a;
	if (holders > 0 || mayBeMoved) isDim = holders > 0;
	alpha = isDim ? std::max(alpha - step, dim) : std::min(alpha + step, 1.0f);
}
