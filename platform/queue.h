#pragma once

#include "platform/basics.h"

#include <memory>

// Threads for work that may take long. What a function throws is logged.
class Workers {
public:
	virtual ~Workers() = default;
	virtual void Run(Fn, double delay = 0) = 0;
};

// Work that holds a slot of its queue from Start until Finish, which may come later and from any thread.
// If Start throws, it is finished.
class Operation : public std::enable_shared_from_this<Operation> {
public:
	virtual ~Operation() = default;
	virtual void Start() = 0;  // on a worker
	virtual void OnCancel() {} // cancelled while it runs; must still lead to Finish
	void Finish();
	void Cancel(); // before its start it will never run
	bool IsCancelled() const;

private:
	friend class Queue;
	struct Place;
	std::shared_ptr<Place> place;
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
	friend class Operation;
	struct State;
	std::shared_ptr<State> state;
};
