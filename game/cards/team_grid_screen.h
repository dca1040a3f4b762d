#pragma once

#include "game/net/player_records.h"
#include "game/ui/framework/card_list_screen_base.h"
#include "game/ui/widgets/team_panels.h"

// What both ways to change a team share: the player's cards, and the team as it stands.
class TeamGridScreen : public CardListScreenBase {
public:
	TeamGridScreen();

	Ref<TeamStripPanel> strip;

	bool Prepare() override;
	float TransitionIn() override;
	void OnBack() override;
	void OnLeave() override;
	float TransitionOut() override;

protected:
	void Leave(); // with what was changed
	static void ShowCost(CardCell&, bool isTooDear);
	static void MarkTooDear(CardCell&);
	// Who never fights joins the team only after a question.
	static void Admit(const Card&, const TeamCards&, Fn take, Fn leave = {});
	void TellTooDear(const TeamCards&, int cost) const; // what it would cost

	int costLimit = 0;
	bool leaving = false; // by this screen's own ways; others drop what isn't saved

private:
	void TellOfLostSkills() const;

	std::vector<TeamSkill> skills; // of the team as it was
};

void BuildTeamGrid(TeamGridScreen&);
