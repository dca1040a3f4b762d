#pragma once

#include "game/net/player_records.h"
#include "game/ui/widgets/card_icon.h"
#include "game/ui/widgets/label_button.h"
#include "game/ui/widgets/percent_gauge.h"
#include "game/ui/widgets/slide_panel.h"
#include "game/ui/widgets/sprite_badge.h"

#include <array>

// Five places side by side: the leader's is golden, an empty one faint.
class TeamRowPanel : public SlidePanel {
public:
	void SetSlot(int index, CardPtr); // none: an empty place

	std::array<Ref<SlicedSprite>, 5> cells;
	std::array<Ref<CardIcon>, 5> icons;
	std::array<Ref<TextLabel>, 5> levelLabels, nameLabels;
};

// One team at a glance: its five cards, what it costs, what it can do, and its leader's skill.
class TeamSummaryPanel : public TeamRowPanel {
public:
	void SetTeam(const TeamCards&, int costLimit);
	void SetPartySkills(const std::vector<TeamSkill>&);

	std::array<Ref<TextLabel>, 5> attackLabels; // attack by element, water first
	Ref<TextLabel> costLabel, hitPointsLabel, recoveryLabel, skillNameLabel, skillTextLabel, partyLabel;
	Ref<TapButton> partyButton; // tells what the team skills do
};

// The player's five teams to choose from. Some open with later levels, and say so when they are touched.
class TeamTabs : public BehaviourBase {
public:
	std::array<Ref<LabelButton>, 5> tabs;
	std::array<Ref<Sprite>, 5> pictures; // the element of each team's leader
	std::array<Ref<SpriteBadge>, 5> locks;
	Fn onChosen; // also by Show: the active team is another one

	void Show();

private:
	void Select(int index, bool withSound);
};

// A small team and what it is worth, above the cards to choose from.
class TeamStripPanel : public SlidePanel {
public:
	void SetTeam(const TeamCards&, int costLimit);
	void Mark(int place); // the one that is being chosen

	std::array<Ref<CardIcon>, 5> icons;
	std::array<Ref<SlicedSprite>, 5> cells;
	Ref<SlicedSprite> mark;
	std::array<Ref<TextLabel>, 5> attackLabels;
	Ref<TextLabel> costLabel, leaderLabel, skillLabel;
};

// The team skills that these cards meet together, a line each; or that there are none.
std::string DescribePartySkills(const std::vector<TeamSkill>&);
void TellPartySkills(const std::vector<TeamSkill>&); // in a dialog
std::string NamesOf(const std::vector<TeamSkill>&);

// One card in words and numbers.
class CardDetailPanel : public SlidePanel {
public:
	void Show(CardPtr);

	Ref<CardIcon> icon;
	Ref<TextLabel> nameLabel, kindLabel, levelLabel, nextLabel;
	std::array<Ref<TextLabel>, 3> statLabels; // hit points, attack, recovery
	Ref<TextLabel> skillNameLabel, skillTextLabel, leaderNameLabel, leaderTextLabel;
	Ref<GameObject> leaderSkill; // makes way for a long text above it
	Ref<TextLabel> chargeLabel;  // how well it knows its skill, and how long that takes to charge
	Ref<PercentGauge> experience;
};
