#pragma once

#include "game/battle/rules/element.h"

#include <algorithm>
#include <array>
#include <vector>

class EnemyInstance;

// What a player should see beside numbers, gems and icons. Views may ask for it at any time, also after a
// battle was resumed; BattleObserver::SignsChanged says when to look again.

// What a move must do to hurt an enemy: EnemyAttribute::GetDemand. Nothing is asked for when all of it is
// empty.
struct EnemyDemand {
	enum class Measure {
		Exactly,
		Nearly,
		AtLeast,
		AtMost
	};                                      // nearly: a miss by one or two still hurts a little
	enum class State { Open, Met, Missed }; // missed: the move has gone past it

	int combos = 0; // groups to be cleared
	Measure measure = Measure::Exactly;
	int combosMade = 0;                 // in this move
	std::vector<int> elements, cleared; // to be cleared still, and those that are
	std::vector<int> cells;             // of the board, to be cleared still
	State state = State::Open;

	bool operator==(const EnemyDemand&) const = default;
};

// What ties an enemy to gems and to other enemies: EnemyAttribute::GetBonds.
struct EnemyBonds {
	int food = Element::none;                 // it feeds on gems of this element when the player clears them
	int eaten = 0;                            // groups of them, this turn
	std::vector<const EnemyInstance*> guards; // while one of them stands hits hardly hurt it
	const EnemyInstance* twin = nullptr;      // they bring each other back
};

// What the sentence of an enemy's sign leaves open: EnemyAttribute::GetTerms.
struct EnemyTerms {
	float amount = 0;                             // hit points, or below 1 a share of them
	int from = Element::none, to = Element::none; // gems that it turns into others
	int turns = 0;                                // until it does what the sign tells
	float factor = 0;                             // by which its attack grows at last, or its attacks

	bool operator==(const EnemyTerms&) const = default;
};

// What skills have made of the coming move, or of the one that runs: PuzzleBoard::GetArmedMove.
struct ArmedMove {
	float seconds = 0;             // to move gems
	bool mayPause = false;         // gems may be put down and others picked until the time is up
	bool isFree = false;           // it costs no turn
	std::array<float, 7> worths{}; // of cleared gems by kind; usually 1

	bool IsArmed() const {
		return mayPause || isFree || std::ranges::any_of(worths, [](float worth) { return worth != 1; });
	}
};

// A member's bonds are PlayerMonsterInstance::boundTurns, the factor that a leader has gathered by waiting is
// PassiveSkill2::GetWaitingFactor, the turns left of a lasting effect are Status::GetCountText.
