#pragma once

#include "platform/basics.h"

#include <atomic>
#include <memory>

// Threads for work that may take long. What a function throws is logged.
class Workers {
public:
	virtual ~Workers() = default;
	virtual void Run(Fn, double delay = 0) = 0;
};

struct QueueState;

// Work that holds a slot of its queue from Start until Finish, which may come later and from any thread. What
// Start throws is logged and finishes it.
class Operation : public std::enable_shared_from_this<Operation> {
public:
	virtual ~Operation() = default;
	virtual void Start() = 0;  // on a worker
	virtual void OnCancel() {} // only while it runs; Finish must still follow
	void Finish();
	void Cancel(); // one that hasn't started never will
	bool IsCancelled() const { return cancelled; }

private:
	friend class Queue;
	friend struct QueueState;
	std::weak_ptr<QueueState> queue;
	std::atomic<bool> cancelled = false;
};

enum class Priority { High, Normal, Low };

// Runs operations on the workers, as many at once as it is wide: by priority, then first in first out.
// None may wait for another of its own queue.
class Queue {
public:
	Queue(Workers& workers, int width);
	~Queue(); // cancels everything

	void Add(std::shared_ptr<Operation>, Priority = Priority::Normal);
	void Add(Fn, Priority = Priority::Normal);
	int Count() const; // waiting and running
	void CancelAll();

private:
	std::shared_ptr<QueueState> state;
};
