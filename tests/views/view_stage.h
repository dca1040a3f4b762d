#pragma once

#include "engine/engine.h"
#include "game/battle/views/battle_layout.h"
#include "game/game.h"
#include "game/road/trial_battle.h"
#include "platform/fake.h"
#include "tests/finger.h"

#include <functional>

// A battle as a player has it before him: he sees the screen and touches it.
class ViewStage : public Finger {
public:
	explicit ViewStage(BattleSetup = TrialFloor(), Display = Display::Offscreen);

	Battle& Rules() { return *trial->battle; }
	template <class T> T& Find() { return *trial->view->Object().GetInTree<T>().front(); }

	// False if it doesn't happen within two minutes of the game's clock.
	bool RunUntil(const std::function<bool()>& happens);
	bool WaitForTurn();

	// The finger goes down on the first cell and passes over the others, a cell every so many seconds.
	void PressCell(int cell), DragTo(int cell, float seconds = 0.06f);
	void Move(const std::vector<int>& cells);
	// The best move out of many.
	void MoveWell();
	// Waits for a message box and touches one of its buttons. Throws if there is none.
	void Answer(std::size_t button);

	FakePlatform platform;
	Engine engine;
	Game game;
	Ref<TrialBattle> trial;

private:
	Vec2 CellPlace(int cell);
	Random random{1};
};
