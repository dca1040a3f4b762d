#include "game/cards/cards_screens.h"

#include "game/cards/card_box_full_screen.h"
#include "game/cards/card_select_screen.h"
#include "game/cards/draw_machine_screen.h"
#include "game/ui/framework/screen_manager.h"

void RegisterCardsScreens() {
	ScreenManager::Register(ScreenId::CardSelect, BuildCardSelectScreen);
	ScreenManager::Register(ScreenId::CardBoxFull, BuildCardBoxFullScreen);
	ScreenManager::Register(ScreenId::DrawMachine, BuildDrawMachineScreen);
}
