/*
 * Lets at most a set number of operations occupy the workers at once. An operation waits in the
 * line of its priority, moves to the running map when handed to a worker, and leaves it on
 * finishing, which pulls in the next one. The state is shared with the functions given to the
 * workers, so it outlives the queue while they need it.
 */
#include "platform/queue.h"

#include "platform/log.h"

#include <algorithm>
#include <array>
#include <deque>
#include <map>
#include <mutex>
#include <vector>

struct QueueState : std::enable_shared_from_this<QueueState> {
	QueueState(Workers& workers, int width) : workers(workers), width(width) {}

	enum class Step { Called, Started };

	// The caller holds the mutex. Run must not call the function before returning, because Start
	// takes the same mutex. The lines are searched from High to Low.
	void StartNext() {
		while (int(running.size()) < width) {
			const auto next = std::ranges::find_if(waiting, [](const auto& line) { return !line.empty(); });
			if (next == waiting.end()) return;
			const auto operation = next->front();
			next->pop_front();
			running[operation] = Step::Called;
			workers.Run([state = shared_from_this(), operation] { state->Start(*operation); });
		}
	}

	void Start(Operation& operation) {
		{
			std::scoped_lock lock(mutex);
			const auto place = running.find(operation.shared_from_this());
			// Cancelled between the hand-over and this moment; its slot has already gone to
			// another.
			if (place == running.end()) return;
			place->second = Step::Started;
		}
		try {
			// Called without the mutex, since the operation may finish right here and End takes
			// it.
			operation.Start();
		} catch (...) {
			LogException("An operation failed");
			operation.Finish();
		}
	}

	void End(const std::shared_ptr<Operation>& operation) {
		std::scoped_lock lock(mutex);
		// A second Finish finds nothing to erase and changes nothing.
		if (running.erase(operation)) StartNext();
	}

	void Cancel(const std::shared_ptr<Operation>& operation) {
		{
			std::scoped_lock lock(mutex);
			const auto place = running.find(operation);
			// Not begun yet, so it can simply be forgotten; if it was already handed over, its
			// slot is free at once. A started one keeps its slot until Finish.
			if (place == running.end() || place->second == Step::Called) {
				for (auto& line : waiting) std::erase(line, operation);
				if (running.erase(operation)) StartNext();
				return;
			}
		}
		operation->OnCancel();
	}

	Workers& workers;
	const int width;
	std::mutex mutex;
	std::array<std::deque<std::shared_ptr<Operation>>, 3> waiting;
	std::map<std::shared_ptr<Operation>, Step> running;
};

namespace {

struct Call : Operation {
	explicit Call(Fn fn) : fn(std::move(fn)) {}
	void Start() override {
		fn();
		Finish();
	}
	Fn fn;
};

} // namespace

void Operation::Finish() {
	if (const auto state = queue.lock()) state->End(shared_from_this());
}

void Operation::Cancel() {
	if (cancelled.exchange(true)) return;
	if (const auto state = queue.lock()) state->Cancel(shared_from_this());
}

Queue::Queue(Workers& workers, int width) : state(std::make_shared<QueueState>(workers, width)) {}

Queue::~Queue() { CancelAll(); }

void Queue::Add(std::shared_ptr<Operation> operation, Priority priority) {
	if (operation->IsCancelled()) return;
	std::scoped_lock lock(state->mutex);
	operation->queue = state;
	state->waiting[std::size_t(priority)].push_back(std::move(operation));
	state->StartNext();
}

void Queue::Add(Fn fn, Priority priority) { Add(std::make_shared<Call>(std::move(fn)), priority); }

int Queue::Count() const {
	std::scoped_lock lock(state->mutex);
	std::size_t count = state->running.size();
	for (const auto& line : state->waiting) count += line.size();
	return int(count);
}

void Queue::CancelAll() {
	std::vector<std::shared_ptr<Operation>> all;
	{
		std::scoped_lock lock(state->mutex);
		// Waiting ones go first. With width 1, A handed over and B waiting, cancelling A first
		// would free the slot and hand B to a worker.
		for (const auto& line : state->waiting) all.insert(all.end(), line.begin(), line.end());
		for (const auto& [operation, step] : state->running) all.push_back(operation);
	}
	for (const auto& operation : all) operation->Cancel();
}
