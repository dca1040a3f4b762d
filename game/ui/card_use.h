#pragma once

#include "game/net/card.h"

// What a monster is good for: one that never grows is there for others.
enum class CardUse { Fighting, PowerUp, Evolution, Sale };

CardUse UseOf(const Card&);

// How far it has come; or what it is there for, and how much it brings then.
struct CardProgress {
	std::string stands, next;
	explicit CardProgress(const Card&);
};
