#pragma once

#include "game/core/manager_root.h"
#include "platform/preferences.h"
#include "platform/signal.h"

// The device's game service, which keeps achievements and best scores and announces them. A desktop has none:
// this one keeps them in the player's folder, each player's for himself.
class DeviceGames : public Manager<DeviceGames> {
public:
	DeviceGames();

	// Whatever was reported before is nothing new.
	void ReportAchievement(int player, int number);
	void ReportScore(int player, int board, int score); // the best one counts
	int BestScore(int player, int board) const;
	bool HasAchievement(int player, int number) const;

	Signal<int> achieved;        // its number
	Signal<int, int> bestBeaten; // board and score; not for the first one

	void Save() override { file.Save(); }

private:
	Preferences file;
};
