#pragma once

#include "game/net/card.h"

#include <array>

// What the card screens hand each other, as GameServer::Player().Of<CardWork>(). The card that all this is
// for is the player's focusCard.
struct CardWork {
	std::array<CardPtr, 5> mergeMaterials;
	int editSlot = 0; // the material's place that is being chosen
};

// The teams as they are being changed, until they are saved.
struct TeamEdit {
	bool on = false, compact = false, thirdFlag = false;
	std::vector<int> ids; // 25 card uids, 0 or -1 for an empty place
};
