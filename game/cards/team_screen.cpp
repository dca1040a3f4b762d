/*
 * Shows one of the player's teams at a time, chosen by tabs, and leads to the screens that change
 * it. Choosing a tab redraws members and skills from EditedTeam. Changes the server doesn't have
 * yet are marked in the shared TeamWork: OnShown tells why they can't be saved, CanLeave asks
 * before they are lost and OnLeave drops them. Setting isEdited passes by the last two, for the
 * screens that go on with the changes.
 */
#include "game/cards/team_screen.h"

#include "engine/prefab.h"
#include "game/cards/team_work.h"
#include "game/core/game_text.h"
#include "game/net/cards.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/dialogs/picture_popup.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/texture_loader.h"
#include "game/ui/touch_box.h"
#include "game/ui/ui_parts.h"

#include <fmt/format.h>

namespace {

TeamWork& Work() { return GameServer::Player().Of<TeamWork>(); }

} // namespace

bool TeamScreen::Prepare() {
	const int from = ScreenManager::PreviousScreenKind();
	// The editing screens and this one keep the way back that was set before, so a visit that
	// began at TeamConfirm still ends there after a member was changed.
	if (from != ScreenId::MemberPick && from != ScreenId::TeamEdit && from != ScreenId::Team)
		Work().backScreen = from == ScreenId::TeamConfirm ? from : ScreenId::AreaMap;
	backScreen = Work().backScreen;

	for (int i = 0; i < int(places.size()); ++i) {
		places[i]->onClick = [this, i] { ChooseMember(i); };
		places[i]->onLongPress = [icon = places[i]->icon] { CardIcon::ShowDetails(*icon); };
	}
	help->onClick = [this] { ShowHelp(); };
	// ShowTeam is only called through this handler, so it is set before the tabs are shown.
	tabs->onChosen = [this] { ShowTeam(); };
	tabs->Show();
	return ScreenBase::Prepare();
}

void TeamScreen::ShowTeam() {
	const TeamCards& cards = EditedTeam();
	team->SetTeam(cards, GameServer::Player().profile->user.cost);
	for (std::size_t i = 0; i < places.size(); ++i) places[i]->plus->SetVisible(!cards.slots[i]);
	const std::vector<TeamSkill> found = GameServer::FindTeamSkills(cards.Cards());
	skillText->SetText(DescribePartySkills(found));
	// The text has to be set in full before it can be measured. It begins 46 below the top of a
	// box 186 high, which leaves 140, less a margin of 4. If it is higher, only the names stay and
	// a touch shows the rest.
	constexpr float room = 136;
	const bool isTooLong = skillText->Mesh().LocalBounds().size.y > room;
	if (isTooLong) skillText->SetText(GameText::Format("team_skills_touch", {{"names", NamesOf(found)}}));
	skillButton->onClick = [found] { TellPartySkills(found); };
	skillButton->SetActive(isTooLong);
}

void TeamScreen::ChooseMember(int index) {
	SoundManager::Se().Play(SoundId::Confirm);
	Work().place = index;
	// Set before the change of screen, or CanLeave would ask about unsaved teams and OnLeave would
	// drop them.
	isEdited = true;
	ScreenManager::ChangeScreen(ScreenId::MemberPick);
}

void TeamScreen::OnSideButton1() {
	isEdited = true;
	ScreenManager::ChangeScreen(ScreenId::TeamEdit);
}

void TeamScreen::ShowHelp() {
	const CardPtr leader = EditedTeam().Leader();
	SoundManager::Se().Play(SoundId::Confirm);
	PicturePopup::Show(GameText::Get("team_help"),
		leader ? TextureLoader::Get(fmt::format("monster_{}", leader->id)) : nullptr);
}

void TeamScreen::OnShown() {
	if (Work().unsaved) TellTrouble();
}

// Says nothing when the teams can be played. Teams count from 0 in the check and from 1 in the
// text, so leaderless 2 is told as team 3.
void TeamScreen::TellTrouble() {
	const TeamCheck check = CheckTeams();
	if (!check.anyLeads) return DialogBuilder::Show(DialogPresets::Notice("team_none"));
	if (check.leaderless >= 0)
		DialogBuilder::Show(DialogPresets::Notice("team_leaderless", {}, {{"team", check.leaderless + 1}}));
}

bool TeamScreen::CanLeave() {
	if (isEdited || isGivenUp || !Work().unsaved) return true;
	const auto giveUp = [self = Keep(this)] { self->isGivenUp = true; };
	// While the dialog is open the answer stays no, without a second dialog. Once the player gives
	// up, isGivenUp lets the next question through.
	if (!DialogBuilder::IsOpen())
		DialogBuilder::Show(DialogPresets::Warning("team_unsaved", giveUp, ScreenManager::Stay));
	return false;
}

void TeamScreen::OnLeave() {
	if (isEdited) return;
	if (Work().unsaved) DropUnsavedTeams();
	// Whoever has only looked at a free team goes on with his own.
	PlayerState& player = GameServer::Player();
	if (player.profile && !player.ActiveTeam().Leader()) player.SetTeamIndex(player.profile->user.team);
}

float TeamScreen::TransitionIn() {
	team->SlideIn();
	skills->SlideIn(0.05f);
	return ScreenBase::TransitionIn();
}

float TeamScreen::TransitionOut() {
	team->SlideOut();
	skills->SlideOut();
	return ScreenBase::TransitionOut();
}

void BuildTeamScreen(GameObject& root) {
	auto& screen = root.Add<TeamScreen>();
	screen.titleKey = "screen_120001";
	screen.usesSideButton1 = true;
	screen.sideKey1 = "team_edit";
	screen.help = AddButton(root, "team_help_button", {560, 109, 65, 60}, -20, ButtonStyle::Quiet);

	screen.tabs = Prefab("ui/team_tabs").Spawn<TeamTabs>(root, {15, -182, -4});
	screen.team = Prefab("ui/team").Spawn<TeamSummaryPanel>(root, {15, -248, 0});
	screen.team->endX = 15;
	for (int i = 0; i < 5; ++i) {
		const float x = screen.team->icons[i]->Object().Parent()->LocalPosition().x;
		GameObject& object = AddPart(screen.team->Object(), fmt::format("place {}", i + 1), x, 75, -20);
		object.Add<BoxCollider>().SetSize({112, 130, 0});
		auto& place = object.Add<MemberPlace>();
		place.icon = screen.team->icons[i];
		place.plus = SpriteBadge::Create(object, BadgeKind::Support);
		place.plus->SetScale(1.4f);
		screen.places[i] = place;
	}

	GameObject& skills = AddPart(root, "skills", 15, 578);
	screen.skills = skills.Add<SlidePanel>();
	screen.skills->endX = 15;
	AddFrame(skills, "panel", {0, 0, 610, 186});
	AddLabel(skills, "party_skills", 24, 28, -2,
		{.size = Look::small + 2, .colour = Look::accent, .anchor = Anchor::Left});
	screen.skillText = AddLabel(skills, "", 24, 46, -2,
		{.size = Look::small, .anchor = Anchor::UpperLeft, .width = 562, .wraps = true});
	// Covers the whole skill box; ShowTeam turns it on only while the text is too long.
	GameObject& button = AddPart(skills, "read skills", 0, 0, -3);
	AddTouchBox(button, {0, 0, 610, 186});
	screen.skillButton = button.Add<TapButton>();
}
