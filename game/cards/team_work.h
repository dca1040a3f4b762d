#pragma once

#include "game/net/player_records.h"
#include "platform/basics.h"

// What the team screens hand each other, as GameServer::Player().Of<TeamWork>().
struct TeamWork {
	int place = 0;        // of the member that is being chosen
	bool unsaved = false; // the server doesn't know of the last change
};

// The team in use, to be changed.
TeamCards& EditedTeam();

// How the open teams stand after a change.
struct TeamCheck {
	bool anyLeads = false;
	int leaderless = -1; // the first that has members and no leader
	bool IsPlayable() const { return anyLeads && leaderless < 0; }
};
TeamCheck CheckTeams();

// Sends what was changed, if it can be played, and leads to the teams. When the server doesn't take it, the
// asking screen comes back.
void SaveTeamsAndShow();
// The same without a change of screen.
void SaveTeams(Fn done, Fn failed);
void DropUnsavedTeams();
