#pragma once

#include "engine/maths.h"
#include "engine/scheduler.h"
#include "game/battle/rules/battle_setup.h"
#include "game/battle/rules/puzzle_gem.h"

#include <array>
#include <functional>
#include <memory>
#include <vector>

class Battle;

struct GemGroup {
	int kind;
	std::vector<PuzzleGem*> gems;
};

// The gems, the player's move, and what comes of it until the team attacks.
class PuzzleBoard {
public:
	static constexpr int columns = 6, normalRows = 5, extendedRows = 8;
	static constexpr int normalCells = columns * normalRows;

	explicit PuzzleBoard(Battle&);

	void Build();

	// The drag, as the player's finger does it. PassCell is for the cells that a quick finger skips.
	bool PickGem(int cell);
	void PassCell(int column, int row);
	void EnterCell(int column, int row);
	// As if by the player's hand, but not counted and not told to skills.
	void EnterCellScripted(int column, int row);
	void ReleaseDrag();
	bool IsDragging() const { return dragging; }
	int DragCell() const { return dragCell; }
	// Seconds until the move ends by itself; the whole time before it starts.
	float MoveTimeLeft() const;

	std::vector<GemGroup> FindGroups() const;

	void BeginPlayerTurn();

	// Turns all gems of one kind into another; the player's input waits for it.
	void ConvertGems(int from, int to, bool enhance);
	void ConvertTwo(int a, int b, int to);
	// New kinds for all gems.
	void RedealBoard();
	// Ends what a skill did to the board. Runs that it made wait for the next move.
	void SettleBoard();

	void Collapse();
	void RestoreBoard(float seconds);
	void ExtendToEightRows();
	void ShrinkToFiveRows();

	// The kinds of new gems. Changes are stacked by priority: those of the team's lasting rules have 0, those
	// of skills more.
	using KindChange = std::function<void(std::vector<int>& kinds)>;
	int PushModifier(KindChange, int priority);
	void RemoveModifier(int id);

	int PickAllowedKind();
	// Another kind than these, as long as there is one.
	int PickAllowedKindExcept(int a);
	int PickAllowedKindExceptTwo(int a, int b);

	// By cell; the gems of the upper rows are kept aside while there are five rows.
	std::vector<PuzzleGem*> gems;
	int rowCount = normalRows, cellCount = normalCells;
	std::vector<int> allowedKinds{1, 2, 3, 4, 5, 6};

	float comboRate = 0.25f; // bonus for each group after the first
	float baseMoveTime = 5;  // seconds for a move
	float moveTime = 5;      // for the coming one
	int comboCount = 0;      // groups cleared in this move
	int bonusSteps = 0;      // of them, those that earn the bonus

	std::array<bool, 7> attackingElements{};           // cleared this turn
	std::array<bool, 7> extraElements{};               // cleared this turn with an enhanced gem
	std::array<int, 7> groupsPerKind{};                // cleared since the last refill
	std::array<int, 7> enhancedQueue{}, normalQueue{}; // owed to the next refills

	bool turnPlayed = false;     // this turn will count
	bool attackRunning = false;  // from the pick to the end of the team's attack
	bool actionPending = false;  // from the pick to the next turn
	bool matched = false;        // this move has cleared something
	bool resolving = false;      // from the end of the move until after the team's attack
	bool skipAttackOnce = false; // the next move costs no turn
	bool resumeDrag = false;     // gems may be put down and others picked until the time is up
	int runningEffects = 0;      // the board falls only after them

	std::vector<int> refillKinds;
	int refillPosition = 0;

private:
	friend PuzzleGem;
	friend class BattleState;

	void Swap(int column, int row, bool lastOfStep);
	void StartMove(bool scripted);
	void EndMove();
	void DropGem();
	Coroutine FinishTurnWhenIdle();
	Coroutine ClearGroups(std::vector<GemGroup>);
	void ClearGroup(const GemGroup&);
	float Refill();
	void ApplyModifiers();
	int PickKindWithout(int a, int b);
	Coroutine CollapseRun();
	Coroutine RestoreRun(float seconds);

	struct Modifier {
		int id, priority;
		KindChange change;
	};

	Battle& battle;
	std::vector<std::unique_ptr<PuzzleGem>> allGems;
	std::vector<Modifier> modifiers;
	std::vector<int> baseKinds{1, 2, 3, 4, 5, 6};
	int lastModifier = 0;
	bool dragging = false, moveStarted = false, cellEntered = false;
	int dragCell = 0;
	Routine moveTimer;
	double moveEndsAt = 0;
};
