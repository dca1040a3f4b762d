/*
 * Holds crashes until they are sent and, with merging, keeps those sent today so that a repetition
 * adds to them. The state lies in count: 0 is not sent yet, 1 is sent, and n above 1 is sent and
 * seen n - 1 times since. Add raises it, Settle turns 0 into 1, and the searches for unsent
 * crashes select by it. Without merging a sent crash is deleted.
 */
#include "publisher/analytics/crash_store.h"

#include "publisher/analytics/analytics.h"

#include <algorithm>
#include <ctime>

namespace analytics {

namespace {

constexpr int mostCrashes = 10;
constexpr const char* timesFile = "crash_times.log";
// Indexed by CrashCounter, so the order has to follow that enum.
constexpr const char* counterKeys[] = {"ana_crash_count", "ana_crashhandle_crashcount",
	"ana_crashhandle_fail_crashcount", "ana_crash_upload_count", "ana_crash_upload_times",
	"ana_crash_upload_success_times"};

const std::vector<int> crashes = {CrashType};

void Append(Bytes& file, std::string_view text) {
	std::ranges::copy(AsBytes(text), std::back_inserter(file));
}

} // namespace

CrashStore::CrashStore(Analytics& analytics, std::function<bool()> merges)
	: analytics(analytics), merges(std::move(merges)) {
	analytics.store.Register<Crash>(CrashType);
	if (!analytics.model.isVersionChanged) return;
	for (const char* key : counterKeys) analytics.platform.sdkPreferences.Remove(key);
}

int CrashStore::Count(CrashCounter counter) const {
	return int(analytics.platform.sdkPreferences.Number(counterKeys[int(counter)]));
}

void CrashStore::Raise(CrashCounter counter, int by) {
	analytics.platform.sdkPreferences.SetNumber(counterKeys[int(counter)], Count(counter) + by);
	analytics.platform.sdkPreferences.Save();
}

std::int64_t CrashStore::TodayStart() const {
	const auto now = std::time_t(analytics.platform.clock.Now());
	std::tm day{};
	localtime_r(&now, &day);
	day.tm_hour = day.tm_min = day.tm_sec = 0;
	// Lets mktime work out whether summer time holds at midnight, which can differ from now.
	day.tm_isdst = -1;
	return std::int64_t(std::mktime(&day)) * 1000;
}

// Of several the newest stays.
std::shared_ptr<Crash> CrashStore::FindKnown(const Crash& crash) const {
	const auto known = analytics.store.FindAll<Crash>(
		{.types = crashes, .hash = Query::Exactly(crash.hash), .order = Query::newestFirst});
	if (known.empty()) return {};
	analytics.store.Delete(Records(known.begin() + 1, known.end()));
	return known.front();
}

std::shared_ptr<Crash> CrashStore::Add(std::shared_ptr<Crash> crash) {
	if (const auto known = merges() ? FindKnown(*crash) : nullptr) {
		Bytes& times = known->File(timesFile);
		// The older time has to be written down before it is overwritten below: 1000 and then 2000
		// give "1000;2000".
		if (times.empty()) Append(times, std::to_string(known->time));
		Append(times, ";" + std::to_string(crash->time));
		// An unsent crash stays at 0 and is due anyway; a sent one rises to 2 and becomes due
		// again.
		if (known->count > 0) ++known->count;
		known->time = crash->time;
		analytics.store.Save(*known);
		return known;
	}
	// Makes room for one more: with 10 stored the surplus is 1, with 9 it is 0.
	const int surplus = analytics.store.Count({.types = crashes}) - mostCrashes + 1;
	if (surplus > 0)
		analytics.store.Delete(
			analytics.store.Find({.types = crashes, .limit = surplus}).value_or(Records()));
	analytics.store.Save(*crash);
	return crash;
}

bool CrashStore::HasUnsent() {
	if (!merges()) return analytics.store.Count({.types = crashes}) > 0;
	const Query::Range beforeToday{.most = TodayStart()};
	// These were sent and haven't come again, so nothing is left to send.
	analytics.store.DeleteAll({.types = crashes, .time = beforeToday, .count = Query::Exactly(1)});
	return !FindUnsent(1).empty();
}

Records CrashStore::FindUnsent(int limit) const {
	const auto find = [&](Query query) {
		query.types = crashes;
		query.order = Query::newestFirst;
		query.limit = limit;
		return analytics.store.Find(query).value_or(Records());
	};
	Records unsent = find({.count = Query::Exactly(0)});
	// Those that came again after they were sent follow on the next day.
	const Records repeated =
		find({.time = Query::Range{.most = TodayStart()}, .count = Query::Range{.least = 2}});
	std::ranges::copy(repeated, std::back_inserter(unsent));
	// Each search may reach the limit alone: with a limit of 3, 2 new and 3 repeated crashes are
	// cut to 3, the new ones first.
	if (int(unsent.size()) > limit) unsent.resize(std::size_t(limit));
	return unsent;
}

void CrashStore::Settle(const Records& sent) {
	if (!merges()) {
		analytics.store.Delete(sent);
		return;
	}
	const std::int64_t today = TodayStart();
	Records old;
	for (const auto& crash : sent) {
		// A crash from today stays with a count of 1, so that FindKnown can still match a
		// repetition.
		if (crash->time < today) {
			old.push_back(crash);
		} else if (crash->count == 0) {
			crash->count = 1;
			analytics.store.Save(*crash);
		}
	}
	analytics.store.Delete(old);
}

void CrashStore::Clear() { analytics.store.DeleteAll({.types = crashes}); }

} // namespace analytics
