#pragma once

#include "game/net/player_records.h"
#include "game/ui/widgets/card_icon.h"
#include "game/ui/widgets/percent_gauge.h"
#include "game/ui/widgets/slide_panel.h"
#include "game/ui/widgets/text_label.h"

#include <array>

// One team at a glance: its five cards, what it costs, what it can do, and its leader's skill.
class TeamSummaryPanel : public SlidePanel {
public:
	void SetTeam(const TeamCards&, int costLimit);
	void SetSlot(int index, CardPtr); // none: an empty place

	std::array<Ref<CardIcon>, 5> icons;
	std::array<Ref<TextLabel>, 5> levelLabels, attackLabels; // attack by element, water first
	Ref<TextLabel> costLabel, hitPointsLabel, recoveryLabel, skillNameLabel, skillTextLabel;
};

// One card in words and numbers.
class CardDetailPanel : public SlidePanel {
public:
	void Show(CardPtr);

	Ref<CardIcon> icon;
	Ref<TextLabel> nameLabel, kindLabel, levelLabel, nextLabel;
	std::array<Ref<TextLabel>, 3> statLabels; // hit points, attack, recovery
	Ref<TextLabel> skillNameLabel, skillTextLabel, leaderNameLabel, leaderTextLabel;
	Ref<PercentGauge> experience;
};
