/*
 * Ties the ids of the card screens, and the panel that two of them share, to the functions that
 * build them; this has to run before one of these screens is opened.
 */
#include "game/cards/cards_screens.h"

#include "engine/prefab.h"
#include "game/cards/book_screen.h"
#include "game/cards/card_box_full_screen.h"
#include "game/cards/card_list_screen.h"
#include "game/cards/card_pick_screen.h"
#include "game/cards/card_select_screen.h"
#include "game/cards/card_show.h"
#include "game/cards/card_work_screen.h"
#include "game/cards/draw_machine_screen.h"
#include "game/cards/member_pick_screen.h"
#include "game/cards/monster_book_screen.h"
#include "game/cards/team_edit_screen.h"
#include "game/cards/team_overview_screen.h"
#include "game/cards/team_screen.h"
#include "game/ui/framework/screen_manager.h"

void RegisterCardsScreens() {
	// BuildWork in card_work_screen.cpp spawns the panel by this very name, for merging and for
	// evolution, so both places must change together.
	Prefab::Register("cards/power_up", BuildPowerUpResultPanel);
	// Three ids share one builder. What differs between the plain list, the choice of a card to
	// work on and the first choice therefore can't come from the function registered here.
	ScreenManager::Register(ScreenId::CardList, BuildCardListScreen);
	ScreenManager::Register(ScreenId::CardChoice, BuildCardListScreen);
	ScreenManager::Register(ScreenId::FirstChoice, BuildCardListScreen);
	// Work and result are separate screens: PowerUp and Evolution each move on to their result
	// once the request is done.
	ScreenManager::Register(ScreenId::PowerUp, BuildPowerUpScreen);
	ScreenManager::Register(ScreenId::CardPick, BuildCardPickScreen);
	ScreenManager::Register(ScreenId::PowerUpResult, BuildPowerUpResultScreen);
	ScreenManager::Register(ScreenId::Evolution, BuildEvolutionScreen);
	ScreenManager::Register(ScreenId::EvolutionResult, BuildEvolutionResultScreen);
	ScreenManager::Register(ScreenId::CardSelect, BuildCardSelectScreen);
	ScreenManager::Register(ScreenId::CardBoxFull, BuildCardBoxFullScreen);
	ScreenManager::Register(ScreenId::Team, BuildTeamScreen);
	ScreenManager::Register(ScreenId::MemberPick, BuildMemberPickScreen);
	ScreenManager::Register(ScreenId::TeamEdit, BuildTeamEditScreen);
	ScreenManager::Register(ScreenId::TeamOverview, BuildTeamOverviewScreen);
	ScreenManager::Register(ScreenId::DrawMachine, BuildDrawMachineScreen);
	ScreenManager::Register(ScreenId::Books, BuildBookScreen);
	ScreenManager::Register(ScreenId::MonsterBook, BuildMonsterBookScreen);
}
