#pragma once

#include "engine/maths.h"
#include "engine/scheduler.h"
#include "game/battle/rules/battle_hold.h"
#include "game/battle/rules/battle_setup.h"
#include "game/battle/rules/battle_signs.h"
#include "game/battle/rules/puzzle_gem.h"

#include <array>
#include <functional>
#include <memory>
#include <span>
#include <vector>

class Battle;
struct SavedBattle;

struct GemGroup {
	int kind;
	std::vector<PuzzleGem*> gems;
};

// The gems, the player's move, and what comes of it until the team attacks.
class PuzzleBoard {
public:
	static constexpr int columns = 6, normalRows = 5, extendedRows = 8;
	static constexpr int normalCells = columns * normalRows;
	static constexpr float limitedMoveTime = 2;

	explicit PuzzleBoard(Battle& battle) : battle(battle) { worths.fill(1); }

	// With gems of the given faces, or none for random ones, and never a run.
	void Build(const std::vector<GemFace>&);
	void Restore(const SavedBattle&);

	// --- The drag, as the player's finger does it.
	// False while the player may not touch the board.
	bool PickGem(int cell);
	// A cell that a quick finger jumps over, and the one it reaches.
	void PassCell(int column, int row);
	void EnterCell(int column, int row);
	// As if by the player's hand, but skills don't hear of it.
	void EnterCellScripted(int column, int row);
	// Who has put the gem back hasn't moved, also if his time is up.
	void ReleaseDrag();
	bool IsDragging() const { return dragging; }
	int DragCell() const { return dragCell; }
	// Seconds until the move ends by itself; the whole time before it starts.
	float MoveTimeLeft() const;

	// By leader skills. While enemies leave little time, it counts only after them.
	void ChangeMoveTime(float seconds, float shortest = 0);
	// The first move of a wave isn't limited by whoever has fallen.
	void RenewMoveTime();
	ArmedMove GetArmedMove() const { return {moveTime, resumeDrag, skipAttackOnce, worths}; }

	// Gems of one kind that hang together and hold a run of three. The last is cleared first.
	std::vector<GemGroup> FindGroups() const;

	void BeginPlayerTurn();
	// For one that was interrupted when the team had fallen.
	void FinishTurn();
	// The move is over, and the turn goes on as if there had been none.
	void TakeMoveBack();
	// A move that was interrupted counts as made. One that had ended brings what its gems are worth.
	void ResumeMove();
	void ResumeEndedMove();

	// --- Changes by skills and attributes. They touch the five lower rows; others may leave with this turn.
	std::span<PuzzleGem* const> LowerGems() const { return std::span(gems).last(normalCells); }
	// Turns all gems of one kind into another; the player's input waits for it.
	void ConvertGems(int from, int to, bool enhance);
	void ConvertTwo(int a, int b, int to);
	void ConvertCells(std::span<PuzzleGem* const>, int to);
	void EnhanceGems(std::span<PuzzleGem* const>);
	// New kinds for all gems.
	void RedealBoard();
	// These kinds, none of them shining.
	void SetFixedBoard(const std::array<int, normalCells>& kinds);
	// After changes gem by gem. Runs that they made wait for the next move.
	void SettleBoard();
	void ExtendToEightRows();
	void ShrinkToFiveRows();

	// Falls out of sight, with all that belongs to it, as soon as nothing is under way any more.
	Coroutine Collapse();
	// Comes back with new gems, to be shown in this time.
	void RestoreBoard(float seconds);

	// The kinds of new gems. Changes are applied by priority: those of the team's lasting rules have 0, those
	// of skills more.
	using KindChange = std::function<void(std::vector<int>& kinds)>;
	int PushModifier(KindChange, int priority);
	void RemoveModifier(int id);

	int PickAllowedKind();
	// Another kind than these, as long as there is one.
	int PickAllowedKindExcept(int a) { return PickAllowedKindExceptTwo(a, a); }
	int PickAllowedKindExceptTwo(int a, int b);

	// Columns and rows that the gem can't leave in this drag; no columns: it may go anywhere.
	struct Fence {
		int column = 0, row = 0, columns = 0, rows = 0;
	};
	Fence fence;

	std::vector<PuzzleGem*> gems; // by cell
	int rowCount = normalRows, cellCount = normalCells;
	std::vector<int> allowedKinds{1, 2, 3, 4, 5, 6}; // a kind may be there more than once

	float comboRate = 0.25f; // bonus for each group after the first
	float baseMoveTime = 5;  // seconds for a move
	float moveTime = 5;      // for the coming one
	float usualMoveTime = 5; // if neither skills nor enemies change it for a turn
	int comboCount = 0;      // groups cleared in this move
	int bonusSteps = 0;      // of them, those that earn the bonus

	std::array<bool, 7> attackingElements{};           // cleared this turn
	std::array<bool, 7> extraElements{};               // cleared this turn with an enhanced gem
	std::array<int, 7> enhancedQueue{}, normalQueue{}; // owed to the next refills

	bool turnPlayed = false;     // this turn will count
	bool attackRunning = false;  // from the pick to the end of the team's attack
	bool actionPending = false;  // from the pick to the next turn
	bool matched = false;        // this move has cleared something
	bool skipAttackOnce = false; // the next move costs no turn
	bool resumeDrag = false;     // gems may be put down and others picked until the time is up
	std::array<float, 7> worths; // of cleared gems by kind, this turn
	int refillPosition = 0;      // in the fixed order of new gems, if there is one

private:
	friend PuzzleGem;

	bool CanReach(int column, int row) const;
	void Reach(int column, int row, bool lastOfStep);
	void StartMove(bool scripted);
	void EndMove();
	void FinishMove();
	void PutGemDown();
	Coroutine ResolveMove();
	void ClearGroup(const GemGroup&);
	float Refill();
	void ChooseNewKinds(std::vector<PuzzleGem*>);
	void Convert(PuzzleGem&, int kind, int level);
	void HoldForChange();
	void FillUpperRows();
	int PickCalmKind(int cell, int step);
	void ApplyModifiers();

	struct Modifier {
		int id, priority;
		KindChange change;
	};

	Battle& battle;
	std::vector<std::unique_ptr<PuzzleGem>> allGems;
	std::vector<PuzzleGem*> upperGems; // kept aside while there are five rows
	std::vector<Modifier> modifiers;
	int lastModifier = 0;
	std::vector<PuzzleGem*> gemsBefore; // the drag
	bool dragging = false, moveStarted = false;
	int dragCell = 0;
	Routine moveTimer;
	double moveEndsAt = 0;
	BattleHold moveHold;
};
