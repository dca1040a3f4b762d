#pragma once

#include "engine/scheduler.h"
#include "game/battle/rules/battle_setup.h"
#include "game/battle/rules/saved_battle.h"

class Battle;
class PlayerMonsterInstance;

enum class Phase { Running, Cleared, TeamDown, LimitReached };

// Where the battle stands, the snapshot from which it can go on, and its end.
class BattleState {
public:
	explicit BattleState(Battle&);

	// After every action: as soon as the player is free again.
	void WriteSnapshot();
	// Does nothing in the middle of a turn. Moves the random numbers on, so that a resumed battle draws what
	// this one does.
	void WriteSnapshotNow();
	// As soon as a move has ended, before it is seen what comes of it.
	void WriteMove();
	// All of it as it stands.
	SavedBattle Save() const;
	// Nothing for a text that isn't a snapshot of this team on this floor.
	std::optional<SavedBattle> ReadSnapshot(const std::string& text) const;
	void Restore(const SavedBattle&);
	void KeepProgressText(bool moving);
	// Whether the player was moving gems when the battle was interrupted.
	bool WasMoving() const;
	void Reseed();
	void CountTurn();
	int TurnsInVain() const { return turnCount - lastBurst - 1; } // before this one

	void EndBattle(bool cleared, int nextScreen, bool navigate);

	BattleTallies::Wave& CurrentWave();
	void NoteStrike(const PlayerMonsterInstance&);
	void NoteTeamChange(float change);
	void NoteTeamHp();

	Phase phase = Phase::Running;
	bool limitReached = false;         // the floor's rule ended the battle
	bool resumePending = false;        // the wave, or the team, is being rebuilt from what was saved
	bool firstTurnAfterResume = false; // until the end of the frame in which that turn starts
	int seed = 0, turnCount = 0, actionCount = 0;
	int lastBurst = -1; // the turn in which gems have burst; it isn't saved
	unsigned errorBits = 0; // unknown ids: 0x20 party, 0x40 leader, 0x80 active skill, 0x100 enemy attribute
	bool snapshotDue = false;
	bool ended = false;
	BattleTallies tallies;

private:
	int TeamSignature() const;
	std::string ProgressText(bool moving) const;
	Coroutine ClearOpeningFlag();

	Battle& battle;
	double lastMark; // when the play time was counted last
};
