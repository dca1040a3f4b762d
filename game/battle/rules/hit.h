#pragma once

#include "game/battle/rules/element.h"

#include <cstdint>

class PlayerMonsterInstance;

// What made a hit on an enemy.
using HitKind = std::uint32_t;
inline constexpr HitKind foreignHit = 1; // not by the team
inline constexpr HitKind derivedHit = 2; // made by another hit: what answers hits must not answer it
inline constexpr HitKind normalHit = 4;
inline constexpr HitKind skillHit = 8;
inline constexpr HitKind primaryHit = 1u << 31; // a skill's own hit while the turn runs

struct Hit {
	float amount = 0;
	int element = Element::none;
	PlayerMonsterInstance* attacker = nullptr;
	HitKind kind = normalHit;
	bool subtractDefence = true;
	bool allowZero = false;       // a hit too weak to hurt costs nothing instead of 1
	bool ignoreAttribute = false; // strikes without any element
	bool direct = false;          // past elements, defence and all who soften hits
	bool showEffect = true;
};
