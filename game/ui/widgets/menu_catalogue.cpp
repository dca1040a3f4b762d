#include "game/ui/widgets/menu_catalogue.h"

#include "game/net/sync_value_manager.h"
#include "game/ui/framework/screen_manager.h"

namespace MenuCatalogue {

static constexpr Entry moreEntries[] = {
	{"more_refresh", "refresh"},
	{"more_books", "book", ScreenId::Books},
	{"more_monsters", "monsters", ScreenId::MonsterBook},
	{"more_options", "options", ScreenId::Options},
	{"more_help", "help", ScreenId::Help},
	{"more_guide", "guide", ScreenId::Guide},
	{"more_about", "about", ScreenId::About},
	{"more_news", "news", ScreenId::News, [] { return SyncValueManager::Instance().First(); }},
	{"more_present", "calendar", ScreenId::PresentChoice},
	{"more_account", "account", ScreenId::LoginChoice},
	{"more_codes", "present", ScreenId::GiftCodes},
	{"more_quit", "quit"},
	{"more_web_1", "news"},
	{"more_web_2", "news"},
	{"more_effects", "draw"},
	{"more_device", "about"},
};
static constexpr Entry boxFullEntries[] = {
	{"card_box_sell", "coins", ScreenId::CardSelect},
	{"card_box_merge", "card", ScreenId::PowerUp},
	{"card_box_look", "monsters", ScreenId::CardList},
	{"card_box_enlarge", "places"},
};
static constexpr Entry aboutEntries[] = {
	{"about_this", "about"},
	{"about_server", "news"},
	{"about_measuring", "options"},
};
static constexpr Entry helpEntries[] = {
	{"help_first", "help"},
	{"help_questions", "guide"},
	{"help_buying", "diamonds_1"},
	{"help_rules", "friends"},
	{"help_privacy", "account"},
};
const Menu more = moreEntries, boxFull = boxFullEntries, about = aboutEntries, help = helpEntries;

std::vector<RowPointer> MakeRows(Menu menu, const Actions& actions) {
	std::vector<RowPointer> rows;
	for (const Entry& entry : menu) {
		const auto action = actions.find(entry.text);
		const Fn open = [screen = entry.screen] { ScreenManager::ChangeScreen(screen); };
		if (entry.screen == 0 && action == actions.end()) continue;
		const auto row =
			MakeOffer(entry.text, entry.picture, action != actions.end() ? action->second : open);
		if (entry.count) row->count = entry.count();
		rows.push_back(row);
	}
	return rows;
}

} // namespace MenuCatalogue
