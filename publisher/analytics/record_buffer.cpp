#include "publisher/analytics/record_buffer.h"

#include "publisher/analytics/analytics.h"

#include <algorithm>
#include <iterator>

namespace analytics {

namespace {

constexpr std::size_t largestBatch = 20;
constexpr double longestWait = 30;

} // namespace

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
	if (!isWriting && high.size() + low.size() == largestBatch) {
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
	if (rows >= 100 && rows <= 200) storeLimit = rows;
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
		isWriting = high.size() + low.size() == largestBatch;
		if (!isWriting) return;
		batch = TakeAllLocked();
	}
}

void RecordBuffer::Write(const Records& records) {
	if (analytics.store.Count({}) < storeLimit) analytics.store.Save(records);
	analytics.uploader.OnPersist();
}

void RecordBuffer::Flush() { analytics.store.Save(TakeAll()); }

} // namespace analytics
