#pragma once

#include "game/battle/rules/battle_controller.h"
#include "game/battle/rules/battle_observer.h"
#include "game/battle/rules/battle_random.h"
#include "game/battle/rules/battle_setup.h"
#include "game/battle/rules/battle_stage.h"
#include "game/battle/rules/battle_state.h"
#include "game/battle/rules/battle_team.h"
#include "game/battle/rules/battle_time_keeper.h"
#include "game/battle/rules/enemy_instance.h"
#include "game/battle/rules/player_monster_instance.h"
#include "game/battle/rules/puzzle_board.h"
#include "game/battle/rules/skill_events.h"
#include "game/battle/rules/skill_state.h"

class FloorAttribute;

// One whole battle by its rules. It needs a clock, which a test may advance by hand, and nothing that draws.
class Battle {
public:
	// Throws BattleError when it can't be played. The clock, the player and the observer must outlive it.
	Battle(Scheduler&, BattleSetup, BattlePlayer&, BattleObserver&);
	~Battle();

	void Start();

	// For whatever takes time: the turn waits for it, or outside a turn the player does.
	BattleHold TakeHold();
	// The player waits for it, even while a turn runs.
	BattleHold TakeInputHold();
	void EndSequences();

	const BattleSetup setup;
	BattlePlayer& player;
	BattleObserver& observer;

	BattleTimeKeeper time;
	BattleState state;
	BattleRandom random; // for rules
	Random gemRandom{0}; // for gems
	SkillEvents events;
	BattleStage stage;
	BattleTeam team;
	PuzzleBoard board;
	SkillState skills;
	std::shared_ptr<FloorAttribute> floorAttribute;
	BattleController rules;
};
