#pragma once

#include "game/battle/rules/battle_rule.h"

// The special rule of a floor.
class FloorAttribute : public BattleRule {
public:
	using BattleRule::BattleRule;

	// None for an id without a rule.
	static std::shared_ptr<FloorAttribute> Create(Battle&, int id, int value);

	virtual void Begin() = 0;          // in a new battle
	virtual int TurnsLeft() const = 0; // to clear the floor
	virtual void SaveState(WordWriter&) const {}
	virtual void LoadState(WordReader&) = 0; // in a resumed one, instead of Begin
};
