/*
 * Keeps records in two lists by priority and writes them to the store in batches, when a batch is
 * full or its timer runs out. Add posts a full batch to Persist, which saves it through Write and
 * goes on while another full one has gathered. The mutex guards the lists but is not held during a
 * write, so adding needn't wait for the database.
 */
#include "publisher/analytics/record_buffer.h"

#include "publisher/analytics/analytics.h"

#include <algorithm>
#include <iterator>

namespace analytics {

static constexpr const char* storeLimitKey = "ana_db_max_size";

RecordBuffer::RecordBuffer(Analytics& analytics) : analytics(analytics) {
	// A kept value outside 100 to 200 is ignored, which leaves the default of 200.
	SetStoreLimit(int(analytics.platform.sdkPreferences.Number(storeLimitKey)));
}

void RecordBuffer::SetMaxSize(int records) {
	std::scoped_lock lock(mutex);
	if (records > 0) largestBatch = std::size_t(records);
}

void RecordBuffer::SetMaxTriggerTime(int seconds) {
	std::scoped_lock lock(mutex);
	if (seconds > 0) longestWait = seconds;
}

// The caller holds the mutex. When full, a high priority takes the place of the newest low one;
// otherwise the new record is dropped.
bool RecordBuffer::HasRoom(int priority) {
	if (high.size() + low.size() < largestBatch) return true;
	if (priority > 1 || low.empty()) return false;
	low.pop_back();
	return true;
}

void RecordBuffer::Add(std::shared_ptr<StoredRecord> record, const TakesIn& takesIn) {
	if (record->priority < 0 || record->priority > 3) return;
	std::scoped_lock lock(mutex);
	const auto isTakenIn = [&](const auto& waiting) { return takesIn && takesIn(*waiting); };
	if (std::ranges::any_of(high, isTakenIn) || std::ranges::any_of(low, isTakenIn)) return;

	if (HasRoom(record->priority)) (record->priority > 1 ? low : high).push_back(std::move(record));
	// While isWriting is set no second batch is posted; Persist picks up what gathers meanwhile,
	// and the timer covers a remainder that is too small.
	if (!isWriting && high.size() + low.size() >= largestBatch) {
		isWriting = true;
		analytics.Post([this, batch = TakeAllLocked()] { Persist(batch); });
	} else if (!timer.IsSet()) {
		timer = analytics.loop.After(longestWait, [this] { Persist(TakeAll()); });
	}
}

bool RecordBuffer::IsFull() const {
	std::scoped_lock lock(mutex);
	return isWriting && high.size() >= largestBatch;
}

void RecordBuffer::SetStoreLimit(int rows) {
	if (rows < 100 || rows > 200) return;
	storeLimit = rows;
	analytics.platform.sdkPreferences.SetNumber(storeLimitKey, rows);
}

Records RecordBuffer::TakeAllLocked() {
	timer = {};
	Records all = std::exchange(high, {});
	std::ranges::move(std::exchange(low, {}), std::back_inserter(all));
	return all;
}

Records RecordBuffer::TakeAll() {
	std::scoped_lock lock(mutex);
	return TakeAllLocked();
}

void RecordBuffer::Persist(Records batch) {
	while (true) {
		Write(batch);
		std::scoped_lock lock(mutex);
		isWriting = high.size() + low.size() >= largestBatch;
		if (!isWriting) return;
		batch = TakeAllLocked();
	}
}

void RecordBuffer::Write(const Records& records) {
	// The limit is checked once per batch, so 199 rows and a batch of 20 make 219. A failed count
	// is -1 and lets the batch through.
	if (analytics.store.Count({}) < storeLimit) analytics.store.Save(records);
	analytics.uploader.OnPersist();
}

void RecordBuffer::Flush() { analytics.store.Save(TakeAll()); }

} // namespace analytics
