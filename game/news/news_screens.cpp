/*
 * Registers the builders of the news, gift code, help and guide screens and calls up three
 * listeners early, as what happens before they exist would pass unheard.
 */
#include "game/news/news_screens.h"

#include "game/bridge/page_view_tracker.h"
#include "game/news/achievement_news.h"
#include "game/news/code_entry_screen.h"
#include "game/news/help_screens.h"
#include "game/news/paged_text_screen.h"
#include "game/news/ticker_panel.h"
#include "game/ui/framework/screen_manager.h"

void RegisterNewsScreens() {
	ScreenManager::Register(ScreenId::News, BuildPagedTextScreen);
	ScreenManager::Register(ScreenId::GiftCodes, BuildCodeEntryScreen);
	RegisterHelpScreens();

	// They listen from the start.
	Ticker::Instance();
	AchievementNews::Instance();
	PageViewTracker::Instance();
}
