#pragma once

#include "game/cards/team_grid_screen.h"

// 120002: chooses one member of a team.
class MemberPickScreen : public TeamGridScreen {
public:
	bool Prepare() override;
	std::vector<IconData> BuildCardEntries() override;
	void ConfigureCell(const IconData&, CardCell&) override;
	void OnEntryChosen(const IconData&, CardCell&) override;
	std::string CardMenuTitle(const Card&) const override; // in whose place

private:
	void FillPlace(int);
	void Take(const CardPtr&); // into the place; null: nobody
	int CostWith(const Card&) const;
	CardPtr& Place() const; // the one that is being filled
};

void BuildMemberPickScreen(GameObject& root);
