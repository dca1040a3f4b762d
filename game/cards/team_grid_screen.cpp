/*
 * Holds what the screens that change a team have in common: a list of the player's cards beside a
 * strip with the team. Preparing notes the cost limit and the team's skills before anything is
 * changed; Leave compares the skills with that note and saves. Whether unsaved changes outlive the
 * screen hangs on the leaving flag, which has to be set before the screen goes.
 */
#include "game/cards/team_grid_screen.h"

#include "engine/prefab.h"
#include "game/cards/team_work.h"
#include "game/core/game_text.h"
#include "game/net/cards.h"
#include "game/ui/card_use.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/widgets/popup_toast.h"
#include "game/ui/widgets/status_header.h"

#include <fmt/ranges.h>

TeamGridScreen::TeamGridScreen()
	: CardListScreenBase({SortKey::Rarity, SortKey::Level, SortKey::Favourites, SortKey::Number,
							 SortKey::HitPoints, SortKey::Attack, SortKey::Recovery},
		  LocalSettings::Instance().teamSort) {
	order = GameServer::CardOrder::Plain;
}

bool TeamGridScreen::Prepare() {
	// The asking screen comes back when the server didn't take the change: then the old team holds.
	if (GameServer::Player().Of<TeamWork>().unsaved && CheckTeams().IsPlayable()) DropUnsavedTeams();
	costLimit = GameServer::Player().profile->user.cost;
	// Taken after the drop above, so that lost skills are counted against the team that really
	// holds.
	skills = GameServer::FindTeamSkills(EditedTeam().Cards());
	StatusHeader::MarkCardsSeen(); // it shows his whole box
	return CardListScreenBase::Prepare();
}

// What the team could do together, and can't any more.
void TeamGridScreen::TellOfLostSkills() const {
	const auto left = GameServer::FindTeamSkills(EditedTeam().Cards());
	// Skills are matched by id, and only the first lost one is named, however many went.
	const auto lost = std::ranges::find_if(
		skills, [&](const TeamSkill& skill) { return !std::ranges::count(left, skill.id, &TeamSkill::id); });
	if (lost != skills.end()) PopupToast::Show(GameText::Format("team_skill_lost", {{"name", lost->Name()}}));
}

void TeamGridScreen::Leave() {
	// Set before saving, because the change of screen would otherwise let OnLeave drop teams that
	// are still unsaved.
	leaving = true;
	TellOfLostSkills();
	SaveTeamsAndShow();
}

void TeamGridScreen::ShowCost(CardCell& cell, bool isTooDear) {
	constexpr Colour red{1, 0.2f, 0.2f, 1};
	cell.SetNote(GameText::Format("team_member_cost", {{"cost", cell.Data().card->cost}}),
		isTooDear ? red : Look::text);
}

void TeamGridScreen::MarkTooDear(CardCell& cell) {
	ShowCost(cell, true);
	cell.SetDarkened(true);
	cell.tappable = false;
}

void TeamGridScreen::Admit(const Card& card, const TeamCards& team, Fn take, Fn leave) {
	// A card that is in the team already passes without a question, whatever its use.
	if (UseOf(card) == CardUse::Fighting || team.ContainsCard(card.uid)) return take();
	DialogBuilder::Show(
		DialogPresets::Warning("team_food", std::move(take), std::move(leave), {{"name", card.Name()}}));
}

// Meant for a cost above the limit: with 57 against 50 the notice gets 7 as the excess.
void TeamGridScreen::TellTooDear(const TeamCards& team, int cost) const {
	SoundManager::Se().Play(SoundId::Refused);
	std::vector<std::string> members;
	for (const CardPtr& card : team.Cards())
		members.push_back(fmt::format("{} {}", card->Name(), card->cost));
	DialogBuilder::Show(DialogPresets::Notice("team_over_limit", {},
		{{"cost", cost}, {"limit", costLimit}, {"over", cost - costLimit},
			{"members", fmt::format("{}", fmt::join(members, ", "))}}));
}

void TeamGridScreen::OnBack() {
	// Going back keeps unsaved teams for the next screen, as Leave does.
	leaving = true;
	ScreenBase::OnBack();
}

void TeamGridScreen::OnLeave() {
	GameServer::Player().Of<TeamEdit>() = {};
	if (!leaving) DropUnsavedTeams();
}

float TeamGridScreen::TransitionIn() {
	strip->SlideIn();
	return CardListScreenBase::TransitionIn();
}

float TeamGridScreen::TransitionOut() {
	strip->SlideOut();
	return CardListScreenBase::TransitionOut();
}

void BuildTeamGrid(TeamGridScreen& screen) {
	screen.backScreen = ScreenId::Team;
	screen.SetListRect(15, 260, 625, 484);
	screen.strip = Prefab("ui/team_strip").Spawn<TeamStripPanel>(screen.Object(), {15, -228, -2});
	screen.strip->endX = 15;
}
