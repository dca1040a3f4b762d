/*
 * Keeps a list of timed notices and hands them out one by one, forwards or in reverse. NextValid
 * drives it: it steps the cursor, passes over notices that are too early, drops those that are
 * over and stops when the passes are used up. Pointers handed out lead into the list, so they hold
 * only until it next changes.
 */
#include "game/news/ticker_feed.h"

#include "engine/engine.h"
#include "game/core/common.h"
#include "game/core/watchdog.h"
#include "platform/files.h"
#include "platform/platform.h"

#include <sstream>

static constexpr int linesHoldFor = 300; // seconds

TickerFeed::TickerFeed(std::vector<SyncEntry> list, bool reverse, int repeats)
	: reverse(reverse), repeats(repeats) {
	SetMessages(std::move(list));
}

void TickerFeed::SetMessages(std::vector<SyncEntry> list) {
	std::erase_if(list, [](const SyncEntry& entry) { return entry.name.empty(); });
	// Only the names are compared: the same lines with new times keep their place, while other
	// lines start from the beginning.
	if (!std::ranges::equal(list, messages, {}, &SyncEntry::name, &SyncEntry::name)) {
		cursor = 0;
		hasBegun = false;
	}
	messages = std::move(list);
}

void TickerFeed::AddMessage(SyncEntry entry) {
	if (!entry.name.empty()) messages.push_back(std::move(entry));
}

void TickerFeed::InsertMessage(SyncEntry entry, int index) {
	const int count = int(messages.size());
	if (index < 0 || index > count - 2) return Watchdog::Log("no place for this notice");
	const bool staysLast = cursor == count - 1;
	messages.insert(messages.begin() + index, std::move(entry));
	if (index <= cursor && !staysLast) ++cursor;
}

void TickerFeed::TellNext(SyncEntry entry) {
	// Going back from cursor 1 of three, the new one goes in at 1, the cursor moves to 2 and the
	// next step meets it. From the last, 2, it also goes in at 1 but the cursor stays at 2, so it
	// is still the next.
	const int place = std::min(cursor, int(messages.size()) - 2);
	if (!hasBegun || place < 0) return AddMessage(std::move(entry));
	InsertMessage(std::move(entry), place);
}

const SyncEntry* TickerFeed::CurrentMessage() {
	if (messages.empty()) return nullptr;
	const int now = Common::GetServerUnixTime();
	const SyncEntry& message = messages[cursor];
	if (now < message.a) return nullptr;
	if (now <= message.b) return &message;
	messages.erase(messages.begin() + cursor);
	if (cursor == int(messages.size())) cursor = 0;
	return nullptr;
}

void TickerFeed::Step(bool keepRepeats) {
	if (messages.empty()) return;
	const int last = int(messages.size()) - 1;
	if (!IsLast()) {
		cursor += reverse ? -1 : 1;
		return;
	}
	// Here a pass ends. Endless is -1 and so is not counted down.
	cursor = reverse ? last : 0;
	if (!keepRepeats && repeats > 0) --repeats;
}

const SyncEntry* TickerFeed::NextMessage(bool keepRepeats) {
	Step(keepRepeats);
	return CurrentMessage();
}

const SyncEntry* TickerFeed::NextValid() {
	if (messages.empty()) return nullptr; // that is no pass
	// The first call must not step past the starting notice; in reverse it moves from 0 to the
	// end, which costs no pass.
	if (!std::exchange(hasBegun, true) && repeats != 0)
		if (const SyncEntry* first = reverse ? NextMessage(true) : CurrentMessage()) return first;
	// One round at most, or notices that are all too early would keep it going for ever. Going
	// forwards, two notices with 2 passes come as A, B, A, B; the step after that brings repeats
	// to 0 and gives null.
	for (std::size_t left = messages.size(); left > 0 && repeats != 0; --left) {
		const SyncEntry* message = NextMessage();
		if (message && repeats != 0) return message;
	}
	return nullptr;
}

bool TickerFeed::IsLast() const { return cursor == (reverse ? 0 : int(messages.size()) - 1); }

bool TickerFeed::IsOpen() const {
	const int now = Common::GetServerUnixTime();
	return std::ranges::any_of(
		messages, [now](const SyncEntry& entry) { return entry.a < now && now < entry.b; });
}

void TickerFeed::Download(std::string url, std::filesystem::path file, Fn done) {
	const auto arrived = [this, file, done = std::move(done)](const HttpAnswer& answer) {
		const auto text = ReadTextFile(file, 64 << 10);
		if (answer.error || answer.head.status != 200 || !text)
			return Watchdog::Log("the line over the map did not come");
		std::vector<SyncEntry> entries;
		std::istringstream lines(*text);
		// Each line is dated a second back from this, as IsOpen wants the start to lie before now.
		const int now = Common::GetServerUnixTime();
		for (std::string line; std::getline(lines, line);)
			if (!line.empty()) entries.push_back({line, now - 1, now + linesHoldFor});
		SetMessages(std::move(entries));
		done();
	};
	transfer = Engine::Get().platform.http.Fetch(
		{.url = std::move(url), .silence = 10, .maxBytes = 64 << 10, .saveTo = file}, arrived);
}
