#pragma once

#include "game/cards/team_grid_screen.h"

// 120004: chooses a whole team. A touch takes a card into the first free place, or out of the team.
class TeamEditScreen : public TeamGridScreen {
public:
	bool Prepare() override;
	std::vector<IconData> BuildCardEntries() override;
	void ConfigureCell(const IconData&, CardCell&) override;
	void OnTeamEditTapped(const IconData&, CardCell&) override;
	void OnEntryChosen(const IconData&, CardCell&) override {}
	void OnSideButton2() override; // keeps it
	bool CanLeave() override;      // asks whether to

private:
	enum class Answer { None, Awaited, Given };

	void ShowTeam(), TakeOver();
	int DearestCost() const; // of its members
	void AskWhetherToSave();
	void SaveAndLeave();
	void Stay();

	TeamCards team; // as it would be
	Answer answer = Answer::None;
};

void BuildTeamEditScreen(GameObject& root);
