/*
 * Shows teams and cards: rows of five places, totals, leader and team skills, the tabs that choose
 * the active team, and one card's details. The panels are filled by their Set and Show methods,
 * and hold no copy of the team; what they show is as old as the last such call. TeamTabs is the
 * part that changes the player's state: Select sets the team index and then calls onChosen, where
 * an owner can fill its panels anew.
 */
#include "game/ui/widgets/team_panels.h"

#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/net/cards.h"
#include "game/ui/card_use.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/look.h"
#include "game/ui/prepare_team.h"
#include "game/ui/sound/sound_manager.h"

#include <algorithm>
#include <fmt/format.h>

namespace {

constexpr int levelsPerTeam = 10; // between the opening of one team and the next

void ShowNumber(TextLabel& label, int value) {
	label.SetText(Common::FormatNumber(value), value > 0 ? Look::text : Look::quiet);
}

void ShowAttack(const std::array<Ref<TextLabel>, 5>& labels, const TeamCards& team) {
	// Elements count from 1 and labels from 0, so the first label takes element 1.
	for (int element = 1; element <= int(labels.size()); ++element)
		ShowNumber(*labels[element - 1], team.ElementStat2(element));
}

void ShowCost(TextLabel& label, int cost, int limit) {
	// A team that costs exactly the limit is still within it.
	label.SetText(GameText::Format("team_cost", {{"cost", cost}, {"limit", limit}}),
		cost > limit ? Look::warning : Look::text);
}

// "Sylda the Seed Keeper" is too long to be read on a small card.
std::string FirstName(const std::string& name) {
	// The earlier of the two words cuts the name: "Sylda the Seed Keeper" ends at 5. If neither is
	// found, both searches give npos and the whole name stays.
	return name.substr(0, std::min(name.find(" the "), name.find(" in ")));
}

} // namespace

void TeamRowPanel::SetSlot(int index, CardPtr card) {
	constexpr Colour plain{1}, leader{1, 0.925f, 0.282f, 1}, empty{1, 1, 1, 0.45f};
	// Empty is asked first, so a leader's place without a card is faint and not golden.
	cells[index]->colour = !card ? empty : index == 0 ? leader : plain;
	const std::string level = card ? GameText::Format("card_level", {{"level", card->LevelText()}}) : "";
	levelLabels[index]->SetText(level);
	nameLabels[index]->SetText(
		card ? FirstName(card->Name()) : GameText::Get("team_empty_place"), card ? Look::text : Look::quiet);
	// Comes last, because the card is moved away here and the lines above still read it.
	icons[index]->SetCard(std::move(card));
}

void TeamSummaryPanel::SetTeam(const TeamCards& team, int costLimit) {
	for (int i = 0; i < int(icons.size()); ++i) SetSlot(i, team.slots[i]);

	ShowCost(*costLabel, team.TotalCost(), costLimit);

	const CardPtr leader = team.Leader();
	ShowNumber(*hitPointsLabel, HitPointsInBattle(team));
	ShowNumber(*recoveryLabel, team.TotalStat3());
	ShowAttack(attackLabels, team);

	// Without a leader the default skill is a mere placeholder; both labels below ask for the
	// leader before they use it.
	const LeaderSkillRef skill = leader ? leader->LeaderSkill() : LeaderSkillRef();
	skillNameLabel->SetText(leader ? skill.Name() : GameText::Get("team_no_leader"));
	skillTextLabel->SetText(leader ? skill.Description() : "");
}

void TeamSummaryPanel::SetPartySkills(const std::vector<TeamSkill>& skills) {
	partyButton->SetActive(!skills.empty());
	std::string told = GameText::Format("team_skills_named", {{"names", NamesOf(skills)}});
	std::vector<TeamSkill> named = skills;
	// Names go from the end until the line fits. Of three skills with two dropped, it tells one
	// name and a count of 2. The last name stays even if it is too wide.
	while (named.size() > 1 && partyLabel->MeasureWidth(told) > partyLabel->maxWidth) {
		named.pop_back();
		const int more = int(skills.size() - named.size());
		told = GameText::Format("team_skills_more", {{"names", NamesOf(named)}, {"count", more}});
	}
	partyLabel->SetText(std::move(told));
	// Keeps its own copy of the full list, so the dialog also tells the skills whose names were
	// dropped, and the caller's vector may go.
	partyButton->onClick = [skills] { TellPartySkills(skills); };
}

// Needs a loaded profile. It can be called again after the number of open teams has changed, as it
// sets each tab's label, lock and picture anew.
void TeamTabs::Show() {
	const PlayerState& player = GameServer::Player();
	for (int i = 0; i < int(tabs.size()); ++i) {
		const bool isOpen = i < player.profile->user.openTeams;
		// A locked tab shows the level that opens it: the third, with index 2, says 20.
		tabs[i]->SetLabel(
			isOpen ? std::to_string(i + 1) : GameText::Format("card_level", {{"level", i * levelsPerTeam}}));
		// Locked tabs get this too, since Select is what tells the player why they don't open.
		tabs[i]->onClick = [this, i] { Select(i, true); };
		locks[i]->SetVisible(!isOpen);
		// Whether the team is open is asked before its cards are read, so a locked team's leader
		// is never looked up.
		const CardPtr leader = isOpen ? player.profile->teams[i].Leader() : nullptr;
		pictures[i]->SetEnabled(bool(leader));
		if (leader) pictures[i]->Show(fmt::format("element_{}", leader->element));
	}
	const int chosen = player.TeamIndex();
	// A remembered team that isn't open gives way to the first. Without sound, Select also saves
	// nothing to the server, so merely showing the tabs sends no request.
	Select(chosen < player.profile->user.openTeams ? chosen : 0, false);
}

void TeamTabs::Select(int index, bool withSound) {
	PlayerState& player = GameServer::Player();
	const bool isOpen = index < player.profile->user.openTeams;
	if (withSound) SoundManager::Se().Play(isOpen ? SoundId::Confirm : SoundId::Refused);
	// Leaves before anything is changed: the former team stays active and marked, and onChosen
	// isn't called.
	if (!isOpen) {
		const GameText::Values values{{"level", index * levelsPerTeam}};
		return DialogBuilder::Show(DialogPresets::Notice("team_locked", {}, values));
	}
	player.SetTeamIndex(index);
	// Its leader stands for him from now on. If the server doesn't hear of it, the next battle tells it.
	if (withSound && player.ActiveTeam().Leader())
		GameServer::SaveTeams(index, player.profile->SavedUids(), {}, {}, true);
	// Exactly the chosen tab is marked, and this is done before onChosen, so a listener finds both
	// the index and the tabs up to date.
	for (int i = 0; i < int(tabs.size()); ++i) tabs[i]->SetSelected(i == index);
	if (onChosen) onChosen();
}

void TeamStripPanel::SetTeam(const TeamCards& team, int costLimit) {
	for (std::size_t i = 0; i < icons.size(); ++i) icons[i]->SetCard(team.slots[i]);
	ShowCost(*costLabel, team.TotalCost(), costLimit);
	ShowAttack(attackLabels, team);
	const CardPtr leader = team.Leader();
	leaderLabel->SetText(leader ? leader->LeaderSkill().Name() : GameText::Get("team_no_leader"));

	// No skills give an empty string from NamesOf, which is the sign here for the text that says
	// so.
	const std::string names = NamesOf(GameServer::FindTeamSkills(team.Cards()));
	skillLabel->SetText(names.empty() ? GameText::Get("team_no_skill") : names);
}

void TeamStripPanel::Mark(int place) {
	mark->SetEnabled(true);
	// The cell's local position becomes the mark's own with a small offset, so both must be placed
	// relative to the same origin.
	mark->Object().SetLocalPosition(cells[place]->Object().LocalPosition() + Vec3(-3, 3, 0.5f));
}

std::string NamesOf(const std::vector<TeamSkill>& skills) {
	std::string names;
	// The comma goes before each name but the first, which leaves none at the end: "A, B".
	for (const TeamSkill& skill : skills) names += (names.empty() ? "" : ", ") + skill.Name();
	return names;
}

std::string DescribePartySkills(const std::vector<TeamSkill>& skills) {
	std::string text;
	for (const TeamSkill& skill : skills) {
		// The break goes between entries, so the text doesn't end in an empty line.
		if (!text.empty()) text += "\n";
		text += GameText::Format("party_skill", {{"name", skill.Name()}, {"text", skill.Description()}});
	}
	return text.empty() ? GameText::Get("party_skill_none") : text;
}

void TellPartySkills(const std::vector<TeamSkill>& skills) {
	SoundManager::Se().Play(SoundId::Confirm);
	DialogBuilder::Show(DialogBuilder(GameText::Get("party_skills"), DescribePartySkills(skills)));
}

// Needs a card: unlike the places of a team, this panel has no empty state, and the pointer is
// used unchecked.
void CardDetailPanel::Show(CardPtr card) {
	icon->SetCard(card);
	icon->Object().Get<BoxCollider>()->SetEnabled(false); // these are its details
	nameLabel->SetText(card->Name());
	std::string kind = GameText::Format(
		"card_kind", {{"race", card->RacialTypeText()}, {"rarity", card->rarity}, {"cost", card->cost}});
	if (card->boosts > 0) kind += " · " + card->BoostText();
	kindLabel->SetText(std::move(kind));
	const CardProgress progress(*card);
	levelLabel->SetText(progress.stands);
	nextLabel->SetText(progress.next);

	const bool highest = card->Level() >= card->maxLevel;
	// The upper bound is kept from falling below 0, since std::clamp is undefined when its bounds
	// are the wrong way round.
	const int span = card->ExpSpanOfLevel(), into = std::clamp(card->ExpIntoLevel(), 0, std::max(span, 0));
	experience->SetActive(card->maxLevel > 1);
	// At the highest level, or with no span to divide by, the gauge is full. Otherwise 150 points
	// into a span of 600 give 25 percent; starting with 100.0f keeps the division from being one
	// of integers.
	experience->SetPercent(highest || span <= 0 ? 100 : 100.0f * into / span, false);

	const std::array stats{card->Stat1(), card->Stat2(), card->Stat3()};
	for (std::size_t i = 0; i < stats.size(); ++i) statLabels[i]->SetText(Common::FormatNumber(stats[i]));

	const NormalSkill skill = card->ActiveSkill();
	skillNameLabel->SetText(skill.Name());
	skillTextLabel->SetText(skill.Description());
	// A skill with id 0 has no charge to tell, so the line is left empty.
	chargeLabel->SetText(skill.id == 0
							 ? ""
							 : GameText::Format("skill_charge",
								   {{"level", skill.LevelText()},
									   {"turns", GameText::FormatCount(skill.Cooldown(), "battle_turn")}}));
	leaderNameLabel->SetText(card->LeaderSkill().Name());
	leaderTextLabel->SetText(card->LeaderSkill().Description());
	constexpr float usualPlace = 318, belowText = 260;
	// Measured after the text has been set above, or it would be the height of the former card's
	// text.
	const float textHeight = skillTextLabel->Mesh().LocalBounds().size.y;
	// The leader's skill keeps its usual place until the text needs more: a height of 40 leaves it
	// at 318 down, 90 pushes it to 350.
	leaderSkill->SetLocalPosition({0, -std::max(usualPlace, belowText + textHeight), 0});
}
