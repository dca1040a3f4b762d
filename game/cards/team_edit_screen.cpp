/*
 * Lets the player choose a whole team in the grid. Choices go into the TeamEdit ids and from there
 * into `team`, a copy, so the edited team stays untouched until he keeps the result. After each
 * change that is taken over, the strip and the cells are judged anew by the copy's cost and free
 * places. Leaving with a changed copy first asks whether to keep it, and CanLeave holds the screen
 * until there is an answer.
 */
#include "game/cards/team_edit_screen.h"

#include "game/cards/team_work.h"
#include "game/core/game_text.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/sound/sound_manager.h"

#include <algorithm>

bool TeamEditScreen::Prepare() {
	team = EditedTeam(); // also one that the server didn't take
	GameServer::Player().Of<TeamEdit>() = {.on = true, .ids = team.Uids()};
	const bool ready = TeamGridScreen::Prepare();
	ShowTeam();
	return ready;
}

void TeamEditScreen::ShowTeam() { strip->SetTeam(team, costLimit); }

int TeamEditScreen::DearestCost() const {
	int cost = 0;
	for (const CardPtr& card : team.slots) cost = std::max(cost, card ? card->cost : 0);
	return cost;
}

// Who fights so far comes first, also if a filter hides him: somebody has to make room for others.
std::vector<IconData> TeamEditScreen::BuildCardEntries() {
	// Taken from the edited team and not from the copy, so the cards don't change their order in
	// the list while he chooses.
	const std::vector<CardPtr> members = EditedTeam().Cards();
	std::vector<IconData> entries(members.begin(), members.end());
	for (IconData& entry : TeamGridScreen::BuildCardEntries())
		if (std::ranges::find(members, entry.card) == members.end()) entries.push_back(std::move(entry));
	return entries;
}

void TeamEditScreen::ConfigureCell(const IconData& entry, CardCell& cell) {
	TeamGridScreen::ConfigureCell(entry, cell);
	const auto place = std::ranges::find_if(
		team.slots, [&](const CardPtr& card) { return card && card->uid == entry.card->uid; });
	// Without a match, `place` is the end and `number` means nothing; it is read for members
	// alone.
	const bool isMember = place != team.slots.end();
	// Full teams are judged as if the dearest member left. With a limit of 100, a total of 95 and
	// a dearest of 20, a card is flagged above 5 + 20 = 25. This comes after MarkTooDear, which
	// looks at the free room of 5.
	const int room = costLimit - team.TotalCost();
	const bool isTooDear = !isMember && entry.card->cost > room;
	const bool isFull = std::ranges::all_of(team.slots, [](const CardPtr& card) { return bool(card); });
	const int number = int(place - team.slots.begin()) + 1;
	if (isMember)
		cell.SetNote(number == 1 ? GameText::Get("team_leader") : std::to_string(number));
	else
		cell.SetNote("");
	cell.SetSelected(isMember);
	cell.SetDarkened(isFull && !isMember);
	cell.tappable = !isTooDear;
	if (isTooDear) MarkTooDear(cell);
	// Somebody has to go first, and makes room.
	if (isFull && !isMember) ShowCost(cell, entry.card->cost > room + DearestCost());
}

void TeamEditScreen::OnTeamEditTapped(const IconData& entry, CardCell& cell) {
	if (!cell.tappable) return TellTooDear(team, team.TotalCost() + entry.card->cost);
	// Ids equal to the copy's mean that the tap brought no change, so there is nothing to admit.
	if (GameServer::Player().Of<TeamEdit>().ids == team.Uids()) {
		SoundManager::Se().Play(SoundId::Refused);
		return DialogBuilder::Show(DialogPresets::Notice("team_full"));
	}
	Admit(
		*entry.card, team, [self = Keep(this)] { self->TakeOver(); },
		[uid = entry.card->uid] { GameServer::Player().Of<TeamEdit>().Toggle(uid); });
}

// What he has chosen so far.
void TeamEditScreen::TakeOver() {
	// The order of the ids becomes the order of the places, the first being the leader. There must
	// be no more ids than slots, as the transform doesn't check.
	std::ranges::transform(GameServer::Player().Of<TeamEdit>().ids, team.slots.begin(),
		[](int uid) { return GameServer::Player().profile->cards.GetCard(uid); });
	ShowTeam();
	// One change alters the room for all the others, so every cell is configured again, not just
	// the tapped one.
	for (CardCell* other : Cells()) ConfigureCell(other->Data(), *other);
}

void TeamEditScreen::OnSideButton2() {
	EditedTeam() = team;
	answer = Answer::Given;
	Leave();
}

bool TeamEditScreen::CanLeave() {
	// Without a player there is no team to compare with, so the check for one comes first.
	const bool isChanged = GameServer::HasPlayer() && team.Uids() != EditedTeam().Uids();
	// The question is put once: asking sets Awaited, which also keeps further calls from opening a
	// second box.
	if (answer == Answer::None && isChanged) AskWhetherToSave();
	return answer != Answer::Awaited;
}

void TeamEditScreen::AskWhetherToSave() {
	answer = Answer::Awaited;
	DialogBuilder box = DialogPresets::Plain("team_edited");
	// Discarding needs no more than the answer, since the choices exist only in the copy.
	box.AddButton(GameText::Get("team_discard"), [self = Keep(this)] { self->answer = Answer::Given; });
	box.AddButton({.text = GameText::Get("team_keep"),
		.onClick = [self = Keep(this)] { self->SaveAndLeave(); },
		.highlighted = true});
	box.AddButton(GameText::Get("button_back"), [self = Keep(this)] { self->Stay(); });
	DialogBuilder::Show(std::move(box));
}

void TeamEditScreen::Stay() {
	// Back to None, so the next attempt to leave asks again.
	answer = Answer::None;
	leaving = false;
	ScreenManager::Stay();
}

// One that can't fight leads to the teams, where he reads why.
void TeamEditScreen::SaveAndLeave() {
	// CheckTeams is handed no team, so the copy has to be stored before it judges.
	EditedTeam() = team;
	if (!CheckTeams().IsPlayable()) return OnSideButton2();
	leaving = true;
	answer = Answer::Given;
	// Saving waits until the screen has closed. The function captures nothing, so it doesn't
	// depend on the screen any more.
	onClosed = [] {
		SaveTeams([] { ScreenManager::SetWaiting(false); },
			[] { ScreenManager::ChangeScreen(ScreenId::TeamEdit); });
	};
}

void BuildTeamEditScreen(GameObject& root) {
	auto& screen = root.Add<TeamEditScreen>();
	screen.titleKey = "screen_120004";
	screen.usesSideButton2 = true;
	screen.sideKey2 = "team_keep";
	screen.mainSideButton = 2;
	BuildTeamGrid(screen);
}
