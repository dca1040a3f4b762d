#pragma once

#include "server/player.h"

#include <filesystem>
#include <mutex>

// Something that the server tells for a while.
struct NewsItem {
	std::string title, text;
	std::vector<int> days;   // the first and the last of every week, from 1 for Monday; none: always
	std::string from, until; // such as "2027-01-31 18:00", on this machine's clock
	int floor = 0;           // only those are told who have cleared it; 0: all
	std::string code;        // a gift code: nobody is told who has had what it brings

	static void Fields(auto& n, auto& field) {
		field("title", n.title)("text", n.text)("days", n.days)("from", n.from)("until", n.until);
		field("floor", n.floor)("code", n.code);
	}

	int Start(int now) const, End(int now) const; // Unix seconds; 0 and the last there is for always
	bool IsOn(int now) const { return Start(now) <= now && now < End(now); }
	int Wait(int now) const { return std::max(Start(now) - now, 0); } // seconds
	bool IsFor(const Player&) const;
};

struct NewsPresent {
	int kind = 0, amount = 0; // as Rewards; 0 cards: some monster
	std::string picture;      // its address, if it is to have one of its own
	static void Fields(auto& p, auto& field) {
		field("kind", p.kind)("amount", p.amount)("picture", p.picture);
	}
};

struct GiftCode : NewsItem {
	NewsPresent present;
	static void Fields(auto& c, auto& field) {
		NewsItem::Fields(c, field);
		field("present", c.present);
	}
};

// What costs less or gives more for a while.
struct Special : NewsItem {
	bool halfStamina = false;           // of floors
	int merging = 0;                    // pays more, as UserRecord::boost
	int drawPrice = 0, drawElement = 0; // as DrawOffer
	std::vector<int> stages;            // whose enemies leave so many percent more coins
	int coins = 0;
	static void Fields(auto& s, auto& field) {
		NewsItem::Fields(s, field);
		field("half_stamina", s.halfStamina)("merging", s.merging)("draw_price", s.drawPrice);
		field("draw_element", s.drawElement)("stages", s.stages)("coins", s.coins);
	}
};

// A pack of diamonds that is for sale only then.
struct PassingPack : NewsItem {
	std::string product;
	static void Fields(auto& p, auto& field) {
		NewsItem::Fields(p, field);
		field("product", p.product);
	}
};

// All that there is to tell. Of each list the first ones come first.
struct NewsSheet {
	std::vector<NewsItem> greetings; // at login, until the player has read it
	std::vector<NewsItem> urgent;    // at every login, or as soon as they begin
	std::vector<NewsItem> line;      // runs over the map
	std::vector<NewsItem> pages;
	std::vector<NewsItem> messages;    // what the server answers when asked, by mode
	std::string calendar;              // title
	std::vector<NewsPresent> presents; // of the calendar's days
	std::vector<GiftCode> codes;
	std::vector<Special> specials;
	std::vector<PassingPack> shop;
	double oldestGame = 0; // version of the oldest one that may log in

	static void Fields(auto& s, auto& field) {
		field("greetings", s.greetings)("urgent", s.urgent)("line", s.line)("pages", s.pages);
		field("messages", s.messages)("calendar", s.calendar)("presents", s.presents)("codes", s.codes);
		field("specials", s.specials)("shop", s.shop)("oldest_game", s.oldestGame);
	}
	// The first that this player is told; none: null.
	static const NewsItem* Current(const std::vector<NewsItem>&, const Player&, int now);
	const NewsItem* NextUrgent(const Player&, int now) const; // that he has yet to be told; none: null
	std::vector<const NewsItem*> CurrentPages(const Player&, int now) const; // ten at most
};

// Reads news.json, the owner's own where there is one, anew whenever it has changed. A file that can't be
// read is reported, and what was known stays.
class NewsDesk {
public:
	NewsDesk(std::filesystem::path own, std::filesystem::path authored);

	std::shared_ptr<const NewsSheet> Sheet() const;
	// For the game's news screen: the title, then the text; "line" has what runs over the map. All that this
	// player is told.
	std::optional<std::string> Page(const std::string& name, const Player&, int now) const;
	std::optional<std::string> HelpPage(const std::string& name) const; // for a browser

private:
	const std::filesystem::path own, authored;
	mutable std::mutex mutex;
	mutable std::shared_ptr<const NewsSheet> sheet;
	mutable std::filesystem::path readFrom;
	mutable std::filesystem::file_time_type readTime;
};
