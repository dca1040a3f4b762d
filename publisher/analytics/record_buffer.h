#pragma once

#include "platform/loop.h"
#include "publisher/analytics/store.h"

#include <mutex>

namespace analytics {

class Analytics;

// Collects records, so that the store is written in batches. Any thread may add some.
class RecordBuffer {
public:
	explicit RecordBuffer(Analytics& analytics);

	// While a batch is being written there is room for another; then high priorities, 0 and 1, push out low
	// ones, 2 and 3. Nothing is added when a waiting record takes it in.
	using TakesIn = std::function<bool(StoredRecord& waiting)>;
	void Add(std::shared_ptr<StoredRecord> record, const TakesIn& takesIn = {});
	bool IsFull() const;                 // of high priorities, while a batch is being written
	void SetMaxSize(int records);        // of a batch
	void SetMaxTriggerTime(int seconds); // that a record waits, from the next batch on

	// On the SDK's thread.
	void SetStoreLimit(int rows);       // 100 to 200; outlives the run
	void Flush();                       // to the store
	void Write(const Records& records); // at once, if the store has room; then some may be uploaded

private:
	void Persist(Records batch);
	Records TakeAll();
	Records TakeAllLocked();
	bool HasRoom(int priority);

	Analytics& analytics;
	mutable std::mutex mutex;
	Records high, low;
	std::size_t largestBatch = 20;
	double longestWait = 30; // seconds
	bool isWriting = false;
	Timer timer;
	int storeLimit = 200; // rows, from which on nothing more is written
};

} // namespace analytics
