/*
 * Holds the menus as constant tables and turns one of them into rows for a list. MakeRows joins an
 * entry's fixed part, its text, picture and screen, with the details that the caller gives under
 * the same text key. An entry with neither a screen nor an action from the caller gets no row.
 */
#include "game/ui/widgets/menu_catalogue.h"

#include "game/net/game_server.h"
#include "game/net/sync_value_manager.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/widgets/status_header.h"

namespace MenuCatalogue {

// Read only when a count is asked for, so the player's profile has to be there by the time rows
// are made.
static const OwnPlayerRecord& Profile() { return *GameServer::Player().profile; }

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
static constexpr Entry guideEntries[] = {
	{"guide_battle", "battle"},
	{"guide_monsters", "monsters"},
	{"guide_world", "friends"},
	{"guide_lessons", "guide"},
};
// The badge for friends adds up both counts, as 2 unread and 1 request make 3; the friends menu
// below shows them apart.
static constexpr Entry togetherEntries[] = {
	{"menu_rewards", "present"},
	{"menu_ranking", "cup"},
	{"menu_inbox", "stamina"},
	{"menu_friends", "friends", ScreenId::FriendMenu,
		[] { return Profile().user.unreadFriends + Profile().user.unreadRequests; }},
	{"menu_account", "account"},
	{"menu_web", "news"},
};
static constexpr Entry friendsEntries[] = {
	{"menu_friend_list", "friends", 0, [] { return Profile().user.unreadFriends; }},
	{"menu_requests", "mail", 0, [] { return Profile().user.unreadRequests; }},
	{"menu_search", "search", ScreenId::PlayerSearch},
};
static constexpr Entry shopEntries[] = {
	{"shop_diamonds", "diamonds_3"},
	{"shop_draws", "draw", ScreenId::Offers, StatusHeader::CountNewDraws},
	{"shop_stamina", "stamina"},
	{"shop_places", "places"},
	{"shop_places_all", "places"},
	{"shop_presents", "present", ScreenId::PresentChoice},
};
static constexpr Entry boxFullEntries[] = {
	{"card_box_sell", "coins", ScreenId::CardSelect},
	{"card_box_merge", "card", ScreenId::PowerUp},
	{"card_box_look", "monsters", ScreenId::CardList},
	{"card_box_enlarge", "places"},
};
static constexpr Entry pauseEntries[] = {
	{"pause_go_on", "badge_go"},
	{"pause_team", "badge_2", ScreenId::TeamOverview},
	{"pause_found", "badge_drops"},
	{"pause_give_up", "badge_1"},
};
// The spans only point to the tables, which are static and so last as long as the program. The
// extern declarations in the header make these constants visible to other files.
const Menu more = moreEntries, about = aboutEntries, help = helpEntries, guide = guideEntries,
		   together = togetherEntries, friends = friendsEntries, shop = shopEntries, boxFull = boxFullEntries,
		   pause = pauseEntries;

std::vector<RowPointer> MakeRows(Menu menu, const Details& details) {
	std::vector<RowPointer> rows;
	for (const Entry& entry : menu) {
		// The key is a string_view, so the text itself is compared and not the pointer.
		const auto told = details.find(entry.text);
		const Detail detail = told == details.end() ? Detail() : told->second;
		if (entry.screen == 0 && !detail.onTap) continue;
		// Used only where the caller gave no action; the check above makes sure that the screen
		// isn't 0 then. A caller's action takes the place of the entry's screen.
		const Fn open = [screen = entry.screen] { ScreenManager::ChangeScreen(screen); };
		const auto row = MakeOffer(entry.text, entry.picture, detail.onTap ? detail.onTap : open);
		if (!detail.about.empty()) row->about = detail.about;
		row->price = detail.price;
		row->priceIcon = detail.priceIcon;
		// The number is taken once, here; a badge changes only when the rows are made again.
		if (entry.count) row->count = entry.count();
		rows.push_back(row);
	}
	return rows;
}

} // namespace MenuCatalogue
