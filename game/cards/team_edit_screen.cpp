#include "game/cards/team_edit_screen.h"

#include "game/cards/team_work.h"
#include "game/core/game_text.h"
#include "game/net/game_server.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/sound/sound_manager.h"

#include <algorithm>

bool TeamEditScreen::Prepare() {
	team = EditedTeam(); // also one that the server didn't take
	SetScrollPosition(GameServer::Player().Of<TeamWork>().editScroll);
	const bool ready = TeamGridScreen::Prepare();
	ShowTeam();
	return ready;
}

void TeamEditScreen::ShowTeam() { strip->SetTeam(team, costLimit); }

void TeamEditScreen::ConfigureCell(const IconData& entry, CardCell& cell) {
	ShowSortValue(cell);
	const auto place = std::ranges::find_if(
		team.slots, [&](const CardPtr& card) { return card && card->uid == entry.card->uid; });
	const bool isMember = place != team.slots.end();
	const bool isTooDear = !isMember && team.TotalCost() + entry.card->cost > costLimit;
	const int number = int(place - team.slots.begin()) + 1;
	if (isMember)
		cell.SetNote(number == 1 ? GameText::Get("team_leader") : std::to_string(number));
	else
		cell.SetNote(isTooDear ? GameText::Get("team_too_dear") : "", {1, 0.2f, 0.2f, 1});
	cell.SetSelected(isMember);
	cell.SetDarkened(isTooDear);
	cell.tappable = !isTooDear;
}

void TeamEditScreen::OnCellTapped(const IconData& entry, CardCell& cell) {
	if (!cell.tappable) return CardIcon::ShowDetails(*cell.cardView);
	if (!Toggle(entry.card)) return SoundManager::Se().Play(SoundId::Refused);
	SoundManager::Se().Play(SoundId::Confirm);
	ShowTeam();
	for (CardCell* other : Cells()) ConfigureCell(other->Data(), *other);
}

bool TeamEditScreen::Toggle(const CardPtr& card) {
	const auto isThis = [&](const CardPtr& member) { return member && member->uid == card->uid; };
	if (const auto place = std::ranges::find_if(team.slots, isThis); place != team.slots.end()) {
		*place = nullptr;
		return true;
	}
	const auto free = std::ranges::find(team.slots, nullptr);
	if (free == team.slots.end()) return false;
	*free = card;
	return true;
}

void TeamEditScreen::OnSideButton2() {
	EditedTeam() = team;
	Leave();
}

void TeamEditScreen::OnLeave() {
	GameServer::Player().Of<TeamWork>().editScroll = ScrollPosition();
	TeamGridScreen::OnLeave();
}

void BuildTeamEditScreen(GameObject& root) {
	auto& screen = root.Add<TeamEditScreen>();
	screen.titleKey = "screen_120004";
	screen.usesSideButton2 = true;
	screen.sideKey2 = "team_keep";
	screen.mainSideButton = 2;
	BuildTeamGrid(screen);
}
