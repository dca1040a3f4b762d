#include "game/road/pause_screen.h"

#include "game/core/game_text.h"
#include "game/net/game_server.h"
#include "game/road/battle_scene.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"

bool PauseScreen::Prepare() {
	BuildList({Choice("pause_go_on", "back", [] { BattleScene::CloseMenu(); }),
		Choice("pause_team", "badge_2", [] { ScreenManager::ChangeScreen(ScreenId::TeamOverview); }),
		Choice("pause_give_up", "badge_1", [] { BattleScene::CloseMenu(true); })});
	return MenuListScreen::Prepare();
}

void PauseScreen::OnBack() {
	SoundManager::Se().Play(SoundId::Back);
	BattleScene::CloseMenu();
}

bool TeamOverviewScreen::Prepare() {
	const PlayerState& player = GameServer::Player();
	team->SetTeam(player.ActiveTeam(), player.profile->user.cost);
	std::string text;
	for (const TeamSkill& skill : player.FindPartySkills()) {
		text +=
			GameText::Format("party_skill", {{"name", skill.Name()}, {"text", skill.Description()}}) + "\n";
	}
	partySkills->SetText(text.empty() ? GameText::Get("party_skill_none") : text);
	return ScreenBase::Prepare();
}

void BuildPauseScreen(GameObject& root) {
	auto& screen = root.Add<PauseScreen>();
	screen.titleKey = "screen_150010";
	screen.usesHeader = screen.usesMenu = false;
}

void BuildTeamOverviewScreen(GameObject& root) {
	auto& screen = root.Add<TeamOverviewScreen>();
	screen.titleKey = "screen_150011";
	screen.backScreen = ScreenId::Pause;
	screen.usesHeader = screen.usesMenu = false;
	screen.team = Prefab("ui/team").Spawn<TeamSummaryPanel>(root, {15, -200, 0});
	AddFrame(root, "panel", {15, 540, 610, 260});
	AddLabel(root, "party_skills", 40, 570, -2, {.colour = Look::accent, .anchor = Anchor::Left});
	screen.partySkills = AddLabel(root, "", 40, 596, -2,
		{.size = Look::small, .anchor = Anchor::UpperLeft, .width = 560, .wraps = true});
}
