/*
 * Ties the numbers of the account screens to the functions that build them, so that ScreenManager
 * can open each by its id alone. A new account screen needs its line here as well as its builder.
 */
#include "game/account/account_screens.h"

#include "game/account/about_screen.h"
#include "game/account/account_form_screen.h"
#include "game/account/account_kind_screen.h"
#include "game/account/login_choice_screen.h"
#include "game/account/name_entry_screen.h"
#include "game/account/options_screen.h"
#include "game/account/others_menu_screen.h"
#include "game/account/pictures_screen.h"
#include "game/ui/framework/screen_manager.h"

void RegisterAccountScreens() {
	ScreenManager::Register(ScreenId::OthersMenu, BuildOthersMenuScreen);
	ScreenManager::Register(ScreenId::About, BuildAboutScreen);
	ScreenManager::Register(ScreenId::Options, BuildOptionsScreen);
	ScreenManager::Register(ScreenId::LoginChoice, BuildLoginChoiceScreen);
	ScreenManager::Register(ScreenId::Pictures, BuildPicturesScreen);
	// The same builder as for LoginChoice: the screen looks at its own screenId to tell whether
	// somebody plays yet, so both entries must stay.
	ScreenManager::Register(ScreenId::NewAccount, BuildLoginChoiceScreen);
	ScreenManager::Register(ScreenId::AccountLogin, BuildAccountLoginScreen);
	ScreenManager::Register(ScreenId::AccountForm, BuildAccountFormScreen);
	ScreenManager::Register(ScreenId::NameEntry, BuildNameEntryScreen);
	ScreenManager::Register(ScreenId::StarterChoice, BuildAccountKindScreen);
	ScreenManager::Register(ScreenId::StarterConfirm, BuildAccountKindConfirmScreen);
}
