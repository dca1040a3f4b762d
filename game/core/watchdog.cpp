#include "game/core/watchdog.h"

#include "platform/clock.h"

#include <deque>
#include <fmt/format.h>
#include <map>

enum class Level { First, Second, Third, Exception };

struct Entry {
	std::string text;
	Level level;
};

static std::deque<Entry> entries;
static std::size_t maxEntries = 2000;
static std::map<std::string, double, std::less<>> timers;
static const Clock machineClock;
static const Clock* currentClock = &machineClock;

// Blanks what follows "token=" and its like in an address.
static std::string Mask(std::string_view text) {
	static constexpr std::string_view secrets[] = {"token=", "secret=", "openid=", "pfkey=", "pay_id=",
		"session_id=", "account=", "sig=", "extra=", "last="};
	std::string masked(text);
	for (const std::string_view name : secrets) {
		for (std::size_t at = masked.find(name); at != std::string::npos; at = masked.find(name, at)) {
			at += name.size();
			masked.replace(at, std::min(masked.find_first_of("& \n", at), masked.size()) - at, "*");
		}
	}
	return masked;
}

static void Write(std::string_view text, Level level) {
	if (maxEntries > 0 && entries.size() >= maxEntries) entries.pop_front();
	entries.push_back({fmt::format("[{:.0f} ms] {}", Watchdog::GetElapsed("log"), Mask(text)), level});
}

void Watchdog::Log(std::string_view text) { Write(text, Level::First); }
void Watchdog::LogSecondLevel(std::string_view text) { Write(text, Level::Second); }
void Watchdog::LogThirdLevel(std::string_view text) { Write(text, Level::Third); }
void Watchdog::LogException(const std::exception& error) { Write(error.what(), Level::Exception); }

std::string Watchdog::GetLog(bool clear) {
	static constexpr std::string_view names[] = {"First", "Second", "Third", "Exception"};
	std::string text;
	for (auto entry = entries.rbegin(); entry != entries.rend(); ++entry) {
		text += fmt::format("{}: {}\n", names[static_cast<int>(entry->level)], entry->text);
	}
	if (clear) Clear();
	return text;
}

void Watchdog::Clear() { entries.clear(); }

void Watchdog::SetMaxEntries(std::size_t count) {
	maxEntries = count;
	while (count > 0 && entries.size() > count) entries.pop_front();
}

void Watchdog::StartTimer(std::string_view key) {
	timers.insert_or_assign(std::string(key), currentClock->Steady() * 1000);
}

double Watchdog::GetElapsed(std::string_view key) {
	const double now = currentClock->Steady() * 1000;
	const auto found = timers.find(key);
	if (found != timers.end()) return now - found->second;
	timers.emplace(key, now);
	return 0;
}

void Watchdog::LogElapsed(std::string_view key) { Log(fmt::format("{}: {:.1f} ms", key, GetElapsed(key))); }

void Watchdog::RemoveTimer(std::string_view key) {
	if (const auto found = timers.find(key); found != timers.end()) timers.erase(found);
}

double Watchdog::NowMs() { return currentClock->Now() * 1000; }
int Watchdog::ToUnixSeconds() { return static_cast<int>(currentClock->Now()); }
int Watchdog::SecondsSince(int unixSeconds) { return ToUnixSeconds() - unixSeconds; }

std::tm Watchdog::FromUnixSeconds(int seconds) {
	const std::time_t time = seconds;
	std::tm local{};
	localtime_r(&time, &local);
	return local;
}

void Watchdog::UseClock(const Clock* clock) {
	currentClock = clock ? clock : &machineClock;
	timers.clear();
}
