#include "game/cards/cards_screens.h"

#include "game/cards/card_box_full_screen.h"
#include "game/cards/card_select_screen.h"
#include "game/cards/member_pick_screen.h"
#include "game/cards/team_edit_screen.h"
#include "game/cards/team_overview_screen.h"
#include "game/cards/team_screen.h"
#include "game/ui/framework/screen_manager.h"

void RegisterCardsScreens() {
	ScreenManager::Register(ScreenId::CardSelect, BuildCardSelectScreen);
	ScreenManager::Register(ScreenId::CardBoxFull, BuildCardBoxFullScreen);
	ScreenManager::Register(ScreenId::Team, BuildTeamScreen);
	ScreenManager::Register(ScreenId::MemberPick, BuildMemberPickScreen);
	ScreenManager::Register(ScreenId::TeamEdit, BuildTeamEditScreen);
	ScreenManager::Register(ScreenId::TeamOverview, BuildTeamOverviewScreen);
}
