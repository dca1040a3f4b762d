/*
 * Fades the gems' shared alpha towards its goal, frame by frame.
 */
#include "game/battle/board/board_dimmer.h"

#include <algorithm>

constexpr float dim = 0.3f, halfDim = 0.65f, fadeTime = 0.3f;

void BoardDimmer::Update() {
	// Kept after the last holder leaves until gems can be moved; meanwhile alpha waits at 0.65.
	if (holders > 0 || mayBeMoved) wasDim = holders > 0;
	const float step = (1 - dim) / fadeTime * Time().Delta(), wanted = holders > 0 ? dim
																	   : wasDim    ? halfDim
																				   : 1;
	float& alpha = gems->colour.a;
	alpha += std::clamp(wanted - alpha, -step, step);
}
