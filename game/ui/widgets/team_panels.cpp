#include "game/ui/widgets/team_panels.h"

#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/ui/look.h"

#include <algorithm>

void TeamSummaryPanel::SetSlot(int index, CardPtr card) {
	const std::string level = card ? GameText::Format("card_level", {{"level", card->LevelText()}}) : "";
	levelLabels[index]->SetText(level);
	icons[index]->SetCard(std::move(card));
}

void TeamSummaryPanel::SetTeam(const TeamCards& team, int costLimit) {
	for (int i = 0; i < int(icons.size()); ++i) SetSlot(i, team.slots[i]);

	const int cost = team.TotalCost();
	costLabel->SetText(GameText::Format("team_cost", {{"cost", cost}, {"limit", costLimit}}),
		cost > costLimit ? Look::warning : Look::text);

	const auto show = [](TextLabel& label, int value) {
		label.SetText(Common::FormatNumber(value), value > 0 ? Look::text : Look::quiet);
	};
	show(*hitPointsLabel, team.TotalStat1());
	show(*recoveryLabel, team.TotalStat3());
	for (int element = 1; element <= int(attackLabels.size()); ++element) {
		show(*attackLabels[element - 1], team.ElementStat2(element));
	}

	const CardPtr leader = team.Leader();
	const LeaderSkillRef skill = leader ? leader->LeaderSkill() : LeaderSkillRef();
	skillNameLabel->SetText(skill.Name());
	skillTextLabel->SetText(skill.Description());
}

void CardDetailPanel::Show(CardPtr card) {
	icon->SetCard(card);
	icon->Object().Get<BoxCollider>()->SetEnabled(false); // these are its details
	nameLabel->SetText(card->Name());
	kindLabel->SetText(GameText::Format(
		"card_kind", {{"race", card->RacialTypeText()}, {"rarity", card->rarity}, {"cost", card->cost}}));
	levelLabel->SetText(
		GameText::Format("card_level_of", {{"level", card->Level()}, {"max", card->maxLevel}}));

	const bool highest = card->Level() >= card->maxLevel;
	const int span = card->ExpSpanOfLevel(), into = std::clamp(card->ExpIntoLevel(), 0, std::max(span, 0));
	experience->SetPercent(highest || span <= 0 ? 100 : 100.0f * into / span, false);
	nextLabel->SetText(
		highest ? "" : GameText::Format("card_next", {{"exp", Common::FormatNumber(span - into)}}));

	const std::array stats{card->Stat1(), card->Stat2(), card->Stat3()};
	for (std::size_t i = 0; i < stats.size(); ++i) statLabels[i]->SetText(Common::FormatNumber(stats[i]));

	const NormalSkill skill = card->ActiveSkill();
	skillNameLabel->SetText(skill.Name());
	skillTextLabel->SetText(skill.Description());
	leaderNameLabel->SetText(card->LeaderSkill().Name());
	leaderTextLabel->SetText(card->LeaderSkill().Description());
}
