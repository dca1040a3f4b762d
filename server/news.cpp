/*
 * Decides what each player is told, when, and what he is given for coming or for a code. NewsDesk
 * loads the sheet and shares it read-only; an item's time window and IsFor then filter it for one
 * player at one moment. The game service turns the result into answers and remembers in the player
 * what he has read, been told, redeemed and on which days he came. Titles and plain codes are the
 * keys of that memory, so an item with a new title counts as new. Pointers to items are good only
 * as long as their sheet is held.
 */
#include "server/news.h"

#include "platform/files.h"
#include "platform/log.h"
#include "server/game_service.h"
#include "server/html.h"

#include <ctime>
#include <fmt/format.h>
#include <iomanip>
#include <ranges>
#include <regex>
#include <sstream>

using namespace GameJSON;

// The sheet

static std::optional<int> ReadTime(const std::string& text) {
	std::tm time{};
	std::istringstream stream(text);
	stream >> std::get_time(&time, "%Y-%m-%d %H:%M");
	// Empty text fails as well; the callers then put in their own bound, so a missing date means
	// no limit.
	if (stream.fail()) return {};
	// Lets mktime find out whether summer time applies on that date.
	time.tm_isdst = -1;
	return static_cast<int>(std::mktime(&time));
}

// The later of both bounds wins. With days 6 and 7 the weekly one is Monday + 5, the beginning of
// Saturday.
int NewsItem::Start(int now) const {
	const int weekly = days.empty() ? 0 : BeginOfDay(MondayOf(now) + days.front() - 1);
	return std::max(weekly, ReadTime(from).value_or(0));
}

// The earlier of both bounds wins. The last day counts in full: for 7 the end is Monday + 7, when
// the next week begins. A single day is both front and back and so lasts from midnight to
// midnight.
int NewsItem::End(int now) const {
	const int always = std::numeric_limits<int>::max();
	const int weekly = days.empty() ? always : BeginOfDay(MondayOf(now) + days.back());
	return std::min(weekly, ReadTime(until).value_or(always));
}

// Codes may be written in any case, with blanks and hyphens.
static std::string Plain(std::string_view code) {
	std::string plain;
	// Unsigned, because isalnum and toupper are undefined for negative characters. "ab-12 c"
	// becomes "AB12C".
	for (const unsigned char c : code)
		if (std::isalnum(c)) plain += static_cast<char>(std::toupper(c));
	return plain;
}

bool NewsItem::IsFor(const Player& player) const {
	// RedeemCode stores codes in their plain form, so the sheet's spelling has to be made plain
	// before comparing.
	const bool isUsed = !code.empty() && std::ranges::count(player.codes, Plain(code));
	return !isUsed && (floor == 0 || player.clearedFloors.contains(floor));
}

const NewsItem* NewsSheet::Current(const std::vector<NewsItem>& items, const Player& player, int now) {
	const auto isTold = [&](const NewsItem& item) { return item.IsOn(now) && item.IsFor(player); };
	const auto found = std::ranges::find_if(items, isTold);
	// Points into `items`, so the caller must keep the sheet for as long as it uses the result.
	return found == items.end() ? nullptr : &*found;
}

const NewsItem* NewsSheet::NextUrgent(const Player& player, int now) const {
	const NewsItem* next = nullptr;
	for (const NewsItem& one : urgent) {
		const bool isTold = std::ranges::count(player.toldNotices, one.title);
		// Items that have yet to begin stay in the running; only those that are over drop out. The
		// caller has to check IsOn before telling one.
		if (isTold || one.End(now) <= now || !one.IsFor(player)) continue;
		// The shortest wait wins, and what is on already waits 0. Strictly less, so that among
		// equals the one further up in the sheet stays.
		if (!next || one.Wait(now) < next->Wait(now)) next = &one;
	}
	return next;
}

std::vector<const NewsItem*> NewsSheet::CurrentPages(const Player& player, int now) const {
	// Pages beyond the tenth are neither counted nor numbered until one before them ends.
	constexpr std::size_t most = 10;
	std::vector<const NewsItem*> current;
	for (const NewsItem& page : pages)
		if (page.IsOn(now) && page.IsFor(player) && current.size() < most) current.push_back(&page);
	return current;
}

// The desk

NewsDesk::NewsDesk(std::filesystem::path own, std::filesystem::path authored)
	: own(std::move(own)), authored(std::move(authored)) {}

std::shared_ptr<const NewsSheet> NewsDesk::Sheet() const {
	// Guards the sheet and what is remembered of its file, which change even though the method is
	// const.
	const std::lock_guard lock(mutex);
	std::error_code error;
	const auto& file = std::filesystem::exists(own, error) ? own : authored;
	const auto time = std::filesystem::last_write_time(file, error);
	// Comparing the path as well notices when the owner's file appears or goes away, whatever the
	// times of the two files are.
	if (sheet && file == readFrom && time == readTime) return sheet;
	// Noted before parsing, so that a broken file is read and logged once and not again at every
	// call until it changes.
	readFrom = file;
	readTime = time;
	const auto json = ParseJson(ReadTextFile(file).value_or(""));
	if (json && json->is_object())
		sheet = std::make_shared<NewsSheet>(FromJson<NewsSheet>(*json));
	else
		Log(fmt::format("{} can't be read: the news stay as they were", file.string()));
	// Only if the very first reading failed: callers use the result without checking for null.
	if (!sheet) sheet = std::make_shared<NewsSheet>();
	return sheet;
}

std::optional<std::string> NewsDesk::Page(const std::string& name, const Player& player, int now) const {
	const auto known = Sheet();
	if (name == "line") {
		std::string lines;
		for (const NewsItem& item : known->line)
			if (item.IsOn(now) && item.IsFor(player)) lines += item.text + '\n';
		return lines;
	}
	const auto pages = known->CurrentPages(player, now);
	int number = 0;
	// Pages are numbered from 1 in the order of CurrentPages: of three, "3" is the last and "4"
	// gives nothing. The numbers shift when a page begins or ends.
	if (!ParseNumber(name, number) || number < 1 || number > static_cast<int>(pages.size())) return {};
	return pages[number - 1]->title + '\n' + pages[number - 1]->text;
}

// Paragraphs with links: "[text](address)". A question at their beginning stands out.
static std::string ToHtml(const std::string& text) {
	static const std::regex link(R"(\[([^\]]+)\]\(([^)]+)\))");
	// Matches only if the question is the paragraph's first sentence and a blank follows: "<p>Why?
	// So." becomes "<p><strong>Why?</strong><br>So."
	static const std::regex question(R"(<p>([^.?!]+\?) )");
	std::string html;
	for (std::size_t start = 0; start < text.size();) {
		// Paragraphs are parted by a backslash and an n, two characters as they stand in the file,
		// not by a line break. Hence the step of 2 below, which also takes `start` past the end
		// after the last one.
		const std::size_t end = std::min(text.find("\\n", start), text.size());
		const std::string one = text.substr(start, end - start);
		// Escaping comes before the links are made; the other way round the new tags would be
		// escaped too. Blank paragraphs are dropped.
		if (one.find_first_not_of(' ') != std::string::npos)
			html += "<p>" + std::regex_replace(EscapeHtml(one), link, R"(<a href="$2">$1</a>)") + "</p>";
		start = end + 2;
	}
	return std::regex_replace(html, question, "<p><strong>$1</strong><br>");
}

// Its texts are those of the game: web_NAME_title and web_NAME_text.
std::optional<std::string> NewsDesk::HelpPage(const std::string& name) const {
	// Braces of the style sheet are doubled because fmt reads single ones as places to fill.
	constexpr const char* page = R"(<!DOCTYPE html>
<html lang="en"><head><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>{0}</title>
<style>
body {{ margin: 0; background: #191730; font: 500 16px/1.5 Quicksand, "Segoe UI", sans-serif; color: #f5f2ff; }}
main {{ box-sizing: border-box; width: min(43rem, 100vw - 1.5rem); margin: .75rem auto; padding: 1.25rem 1.5rem;
	border-radius: 1rem; background: #332f58; }}
h1 {{ margin: 0 0 .75rem; font-size: 1.5rem; color: #ffca2a; }}
a {{ color: #c3b8ff; font-weight: 600; }}
nav a {{ display: block; padding: .6rem 0; border-top: 1px solid #5a5490; text-decoration: none; }}
</style></head><body><main><h1>{0}</h1>{1}<nav>{2}</nav></main></body></html>
)";
	// Read anew for each page, so an edited text shows at once. Each line is a name, a tab and the
	// text; lines without a tab are skipped.
	std::map<std::string, std::string> texts;
	std::istringstream lines(
		ReadTextFile(authored.parent_path().parent_path() / "texts/en/help.txt").value_or(""));
	for (std::string line; std::getline(lines, line);) {
		const std::size_t end = line.find('\t');
		if (end != std::string::npos) texts[line.substr(0, end)] = line.substr(end + 1);
	}
	const std::string title = texts["web_" + name + "_title"];
	// Looking up an unknown name yields an empty text, so this is what turns away pages that don't
	// exist.
	if (title.empty()) return {};
	std::string others;
	for (const std::string other : {"help", "questions", "buying", "rules", "privacy"})
		if (other != name)
			others += fmt::format(
				R"(<a href="/help/{}">{}</a>)", other, EscapeHtml(texts["web_" + other + "_title"]));
	return fmt::format(page, EscapeHtml(title), ToHtml(texts["web_" + name + "_text"]), others);
}

// What a player has not looked at yet

void GameService::ReadNews(Player& player) const {
	const auto sheet = news.Sheet();
	const auto pages = sheet->CurrentPages(player, now);
	// Pages are known by title. The count is kept in the player, and NewsFor and TellMessage rely
	// on it without counting again.
	player.unreadNews = static_cast<int>(std::ranges::count_if(
		pages, [&](const NewsItem* page) { return !std::ranges::count(player.readPages, page->title); }));
}

News GameService::NewsFor(const Player& player) const {
	const auto sheet = news.Sheet();
	const auto pages = sheet->CurrentPages(player, now);
	News told{.pages = static_cast<int>(pages.size()), .unread = player.unreadNews};
	if (const NewsItem* greeting = NewsSheet::Current(sheet->greetings, player, now))
		told.text = greeting->title + '|' + greeting->text;
	// Unlike the "line" page, this includes what has yet to begin, together with its times.
	for (const NewsItem& item : sheet->line)
		if (item.End(now) > now && item.IsFor(player))
			told.entries.push_back({item.text, item.Start(now), item.End(now)});
	for (const int id : world.RunningEvents(now)) told.events += !player.seenEvents.contains(id);
	return told;
}

DiamondPurshaceOptions GameService::ShopFor(const Player& player) const {
	DiamondPurshaceOptions shop;
	for (const PassingPack& pack : news.Sheet()->shop) {
		constexpr int longAgo = 1;
		// A pack that isn't for this player is still listed, but with an end one second into 1970,
		// long over.
		const int end = pack.IsFor(player) ? pack.End(now) : longAgo;
		shop.options.push_back({pack.product, pack.Start(now), end});
	}
	return shop;
}

Chat GameService::NoteSeen(Player& player, const request::SyncValues& given) {
	std::istringstream words(given.text);
	for (std::string word; words >> word;) {
		if (word == "news") {
			int left = 0; // the oldest ones, as he reads the newest first
			words >> left;
			const auto sheet = news.Sheet();
			const auto read = std::exchange(player.readPages, {}); // one that comes back is news again
			// Goes from the oldest to the newest and leaves the first `left` unread ones out. For
			// pages A, B, C with A the newest, and "news 1", C stays unread while B and A are
			// noted. Pages read before don't use up the count.
			for (const NewsItem* page : sheet->CurrentPages(player, now) | std::views::reverse)
				if (std::ranges::count(read, page->title) || left-- <= 0)
					player.readPages.push_back(page->title);
			// The list has changed, so the stored count must follow.
			ReadNews(player);
		}
		if (word == "lessons") player.hasLearned = true;
		if (word == "events")
			player.seenEvents = Ids{world.RunningEvents(now)}; // those that come again are news
	}
	return {.data = TextData{}};
}

// Presents

// An amount, or which card; one that isn't named changes with the day.
int GameService::ParamOf(const NewsPresent& present, int day) const {
	// The day settles which card it is, so BringPresent and CalendarFor must pass the same day to
	// mean the same card.
	const bool isAnyCard = present.kind == Rewards::OneCard && present.amount == 0;
	return isAnyCard ? SomeMonster(day) : present.amount;
}

// They come in weeks, each from the first day on which he came after the one before. Later days than today
// are those of a clock that was wrong.
static std::vector<int> BeginsOfWeeks(const Ids& days, int today, int length) {
	// Relies on the days ascending. With a length of 7 and days 100, 101, 108 and 115, weeks begin
	// at 100, 108 and 115: 101 is within the first, and 108 is past its end at 107.
	std::vector<int> begins;
	for (const int day : days)
		if (day <= today && (begins.empty() || day >= begins.back() + length)) begins.push_back(day);
	return begins;
}

// Whoever stays away for a day misses that day's.
void GameService::BringPresent(Player& player) {
	constexpr std::size_t weeksKept = 8;
	const auto sheet = news.Sheet();
	if (sheet->presents.empty()) return;
	const int today = DayOf(now);
	// Today must be in the player's calendar by now. Then there is at least one week, and the last
	// one began fewer days ago than there are presents, which keeps the index below in range.
	const auto weeks = BeginsOfWeeks(player.calendar, today, int(sheet->presents.size()));
	// Drops the oldest week whole. Cutting at the beginning of the second leaves the later weeks
	// where they were; cutting within a week would shift them.
	if (weeks.size() > weeksKept)
		player.calendar.erase(player.calendar.begin(), player.calendar.find(weeks[1]));
	const NewsPresent& present = sheet->presents[today - weeks.back()];
	AddReward(player, present.kind, ParamOf(present, today), "reward_for_day");
}

std::optional<SevenDaysListData> GameService::CalendarFor(Player& player) const {
	const auto sheet = news.Sheet();
	const int today = DayOf(now);
	const auto weeks = BeginsOfWeeks(player.calendar, today, int(sheet->presents.size()));
	// The exchange stands last, so the day is marked as told only if there is a calendar to show.
	// A second call on the same day gives nothing.
	if (sheet->presents.empty() || weeks.empty() || std::exchange(player.calendarTold, today) == today)
		return {};
	// A reward's end less the time it is kept is when it was given; this looks for the daily one
	// of today.
	const bool isWaiting = std::ranges::any_of(player.rewards, [today](const RewardRecord& reward) {
		return reward.text == "reward_for_day" && DayOf(reward.end - rewardsKeptFor) == today;
	});
	if (!isWaiting) return {}; // he was here at midnight, and has taken it
	const int first = weeks.back();
	// Counted from 1: a week that began on day 100 has its fourth day on 103.
	SevenDaysListData calendar{.title = sheet->calendar, .today = today - first + 1};
	for (int day = first; const NewsPresent& present : sheet->presents) {
		calendar.days.push_back(
			{present.kind, ParamOf(present, day), player.calendar.contains(day), present.picture});
		++day;
	}
	return calendar;
}

// What begins later, for the device to tell when it does. It knows itself when the events of a week begin.
std::vector<NotificationRecord> GameService::Announcements(const Player& player) const {
	std::vector<NotificationRecord> coming;
	for (const NewsItem& page : news.Sheet()->pages)
		if (page.days.empty() && page.Start(now) > now && page.IsFor(player))
			coming.push_back({page.title, page.Start(now)});
	return coming;
}

// Notices

newEmergency GameService::TellEmergency(Player& player, const request::EmergencyNotice&) {
	newEmergency answer{.data = EmergencyData{}};
	const auto sheet = news.Sheet();
	const NewsItem* item = sheet->NextUrgent(player, now);
	// The next one may still lie ahead. It isn't noted as told then, so a later call can bring it.
	if (!item || !item->IsOn(now)) return answer;
	player.toldNotices.push_back(item->title);
	answer.data->notice = Notice{item->title, item->text, item->End(now)};
	return answer;
}

static std::string WithFacts(std::string text, const Player& player) {
	const std::pair<std::string_view, std::size_t> facts[] = {
		{"{level}", player.Level()}, {"{monsters}", player.cards.size()}, {"{diamonds}", player.diamonds}};
	// Replaces the first place of each name only. At level 12, "Level {level}" becomes "Level 12".
	for (const auto& [name, value] : facts)
		if (const std::size_t place = text.find(name); place != std::string::npos)
			text.replace(place, name.size(), std::to_string(value));
	return text;
}

APIResultData GameService::TellMessage(Player& player, const request::ServerMessage& given) {
	const auto sheet = news.Sheet();
	// The mode comes with the request and is used as an index, so it is checked first.
	if (given.mode < 0 || given.mode >= static_cast<int>(sheet->messages.size()))
		throw Refusal{ResultCode::Refused, "nothing to say"};
	const NewsItem& message = sheet->messages[given.mode];
	// Mode 0 is always kind 2; for the others the kind tells whether there is unread news, 1, or
	// none, 0.
	const int kind = given.mode == 0 ? 2 : player.unreadNews > 0 ? 1 : 0;
	return {.data = MessageData{message.title, WithFacts(message.text, player), kind}};
}

Chat GameService::RedeemCode(Player& player, const request::SubmitCode& given) {
	const auto sheet = news.Sheet();
	const std::string code = Plain(given.text);
	// An empty code must match nothing, or it would find an entry whose own code is empty.
	const auto found = std::ranges::find_if(sheet->codes,
		[&](const GiftCode& one) { return !code.empty() && Plain(one.code) == code && one.IsOn(now); });
	if (found == sheet->codes.end()) throw Refusal{ResultCode::Refused, "unknown code"};
	// Asked after the search, so that a used code is told apart from an unknown one.
	if (std::ranges::count(player.codes, code)) throw Refusal{ResultCode::Gone, "used before"};
	// Kept in plain form, so that another spelling counts as the same code and IsFor stops telling
	// of it.
	player.codes.push_back(code);
	AddReward(player, found->present.kind, ParamOf(found->present, DayOf(now)), "reward_for_code");
	return {.data = TextData{found->text}};
}
