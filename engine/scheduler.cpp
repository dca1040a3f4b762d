/*
 * Runs sequences and delayed calls on a clock that may have inner clocks. A frame is Begin, Run,
 * End, in this order: Begin moves the time, Run continues what is due, End continues what waits
 * for the frame's end. Stopping only marks an entry; Free, or EndAll for a host that goes,
 * releases the task later, since a step may stop anything, itself included. Each host counts its
 * tasks and leaves the scheduler alone when it has none.
 */
#include "engine/scheduler.h"

#include <algorithm>
#include <cxxabi.h>
#include <limits>

namespace {

// Run reaches neither of these times. The second is finite, so that End can tell waiting entries
// from stopped ones.
constexpr double never = std::numeric_limits<double>::infinity();
constexpr double atFrameEnd = std::numeric_limits<double>::max();
// Frame lengths don't add up exactly: without it, a second can take a frame too many.
constexpr double tolerance = 1e-6;

} // namespace

std::string TypeName(const std::type_info& type) {
	const std::unique_ptr<char, void (*)(void*)> name(
		abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr), std::free);
	return name ? name.get() : type.name();
}

// Either a sequence or, if call is set, a delayed call. Promises point to it, so it must keep its
// address while entries grow.
struct Scheduler::Task {
	CoroutineHost* host;
	Coroutine sequence{Coroutine::Handle{}};
	Coroutine::Handle top; // the innermost of the sequences that await each other
	Wait wait{Wait::Frame};
	Fn call;
	float period = never;
	bool running = false, stopped = false;

	void Step();
	void Call();
};

// Runs the sequence up to its next wait.
void Scheduler::Task::Step() {
	while (top) {
		const auto step = top;
		step.resume();
		// The sequence has begun to await another, which await_suspend made the top; that one runs
		// at once. When it is done, the outer one goes on in the same step.
		if (top != step) continue;
		if (!step.done()) return;
		top = step.promise().outer;
	}
	stopped = true;
	// Only the outermost error is logged here; await_resume throws an inner one into the sequence
	// that awaits it, which may catch it.
	const auto& promise = sequence.handle.promise();
	if (!promise.error) return;
	try {
		std::rethrow_exception(promise.error);
	} catch (...) {
		LogException("A sequence of " + (promise.type ? TypeName(*promise.type) : "nobody") + " failed");
	}
}

void Scheduler::Task::Call() {
	try {
		call();
	} catch (...) {
		LogException("A delayed call failed");
	}
	// A repeating call goes on even after it has thrown.
	if (period == never) stopped = true;
}

void Coroutine::await_suspend(Handle outer) {
	auto& promise = handle.promise();
	promise.outer = outer;
	promise.task = outer.promise().task;
	promise.task->top = handle;
	if (promise.own && promise.own == promise.task->host) promise.kept = {};
}

void Coroutine::await_resume() {
	if (handle && handle.promise().error) std::rethrow_exception(handle.promise().error);
}

// Continue reads this after the step to set when the task is next due.
void Wait::await_suspend(Coroutine::Handle handle) { handle.promise().task->wait = *this; }

Scheduler::Scheduler() = default;

Scheduler::~Scheduler() {
	// The entries are moved out first, so whatever the dying tasks set off finds an empty list.
	// With their counts at 0, the hosts won't touch this scheduler again.
	const auto rest = std::move(entries);
	for (const auto& [id, due, frame, task] : rest) {
		if (task && task->host) std::exchange(task->host, nullptr)->tasks = 0;
	}
}

std::shared_ptr<Scheduler> Scheduler::MakeInner() {
	const auto made = std::make_shared<Scheduler>();
	const auto own = weak_from_this().lock();
	// If no shared_ptr owns this clock, the inner one gets a pointer that keeps nothing alive. The
	// list below holds inner clocks weakly, so the caller must keep the returned one.
	made->outer = own ? own : std::shared_ptr<Scheduler>(std::shared_ptr<void>(), this);
	inner.push_back(made);
	return made;
}

std::vector<std::shared_ptr<Scheduler>> Scheduler::Inner() {
	std::vector<std::shared_ptr<Scheduler>> living;
	std::erase_if(inner, [&](const std::weak_ptr<Scheduler>& clock) {
		auto found = clock.lock();
		if (!found) return true;
		living.push_back(std::move(found));
		return false;
	});
	return living;
}

std::shared_ptr<Scheduler> Scheduler::BeginSkipped(float seconds) {
	// Depth first, one step for one clock at a time. With 0.05 ahead and steps of 0.02, a clock is
	// picked three times.
	for (const auto& clock : Inner()) {
		if (clock->ahead > 0) {
			clock->ahead -= seconds;
			clock->Begin(seconds);
			return clock;
		}
		if (auto found = clock->BeginSkipped(seconds)) return found;
	}
	return {};
}

void Scheduler::Begin(float seconds) {
	delta = paused ? 0 : seconds * scale;
	now += delta;
	// Frames count on while paused, so sequences that wait for a frame still continue; those that
	// wait for time don't.
	++frame;
	// Inner clocks get the scaled step, so scales multiply: 0.5 within 0.5 makes 0.005 of 0.02.
	for (const auto& clock : Inner()) clock->Begin(delta);
}

void Scheduler::Run() {
	// What is added during the loop lies past this count, and its frame number holds it back until
	// the next frame.
	const auto count = entries.size();
	for (std::size_t i = 0; i < count; ++i) {
		if (entries[i].due <= now + tolerance && entries[i].frame != frame) Continue(i);
	}
	Free();
	for (const auto& clock : Inner()) clock->Run();
}

void Scheduler::End() {
	// Reset before the loop, because a step that waits for another frame end sets it again.
	if (std::exchange(endAwaited, false)) {
		const auto count = entries.size();
		for (std::size_t i = 0; i < count; ++i) {
			if (entries[i].due == atFrameEnd) Continue(i);
		}
	}
	Free();
	for (const auto& clock : Inner()) clock->End();
}

void Scheduler::Advance(float seconds) {
	Begin(seconds);
	Run();
	End();
}

std::size_t Scheduler::Add(std::unique_ptr<Task> task, double due) {
	++task->host->tasks;
	// Ids only rise, so entries stay sorted by them, as the search in CoroutineHost::Stop
	// requires.
	entries.push_back({++lastId, due, frame, std::move(task)});
	return entries.size() - 1;
}

// Any step may start and stop others, itself included; entries only grow meanwhile.
void Scheduler::Continue(std::size_t index) {
	Task& task = *entries[index].task;
	// While this is set, Free and EndAll don't destroy the task, so it may stop itself or end its
	// host amid its own step.
	task.running = true;
	task.call ? task.Call() : task.Step();
	task.running = false;

	// Looked up only now, as the step may have added entries and moved the vector's contents.
	auto& entry = entries[index];
	entry.frame = frame;
	if (task.stopped) {
		Stop(entry);
	} else if (task.call) {
		// Counting from the due time keeps the rhythm: due at 1 with a period of 0.5 and run at
		// 1.1, it is next due at 1.5. Run as late as 3, it is due at 3 and doesn't make up for
		// each missed turn.
		entry.due = std::max(entry.due + task.period, now);
	} else if (task.wait.what == Wait::FrameEnd) {
		entry.due = atFrameEnd;
		endAwaited = true;
	} else {
		entry.due = task.wait.what == Wait::Time ? now + task.wait.seconds : 0;
	}
}

void Scheduler::Stop(Entry& entry) {
	entry.due = never;
	entry.task->stopped = true;
	someStopped = true;
}

// Frees what has stopped; whatever it held may start and stop others once more.
void Scheduler::Free() {
	if (!std::exchange(someStopped, false)) return;
	// The tasks die when this list does, after the erasing is over, so their destructors never
	// meet half-changed entries.
	std::vector<std::unique_ptr<Task>> stopped;
	std::erase_if(entries, [&](Entry& entry) {
		if (!entry.task) return true;
		if (!entry.task->stopped || entry.task->running) return false;
		if (entry.task->host) --entry.task->host->tasks;
		entry.task->host = nullptr;
		stopped.push_back(std::move(entry.task));
		return true;
	});
}

CoroutineHost::~CoroutineHost() { EndAll(); }

Routine CoroutineHost::StartCoroutine(Coroutine sequence) {
	if (!Accepts()) {
		Log(TypeName(typeid(*this)) + " is inactive or gone and starts no sequence.");
		return {};
	}
	if (!sequence.handle) return {};
	auto& promise = sequence.handle.promise();
	if (promise.own == this) promise.kept = {};

	auto task = std::make_unique<Scheduler::Task>(this, std::move(sequence));
	promise.task = task.get();
	task->top = task->sequence.handle;
	const auto index = time->Add(std::move(task), never);
	// Noted before the first step, which may start others and raise lastId.
	const Routine routine{time->lastId};
	time->Continue(index);
	return routine;
}

Routine CoroutineHost::After(float seconds, Fn call) { return Every(seconds, float(never), std::move(call)); }

Routine CoroutineHost::Every(float first, float period, Fn call) {
	if (!call) return {};
	auto task = std::make_unique<Scheduler::Task>(this);
	task->call = std::move(call);
	task->period = period;
	time->Add(std::move(task), time->now + first);
	return {time->lastId};
}

void CoroutineHost::Stop(Routine& routine) {
	const auto id = std::exchange(routine.id, 0);
	if (!tasks || !id) return;
	const auto entry = std::ranges::lower_bound(time->entries, id, {}, &Scheduler::Entry::id);
	if (entry != time->entries.end() && entry->id == id && entry->task) time->Stop(*entry);
}

void CoroutineHost::StopCoroutines() {
	if (!tasks) return;
	for (auto& entry : time->entries) {
		// Delayed calls go on; only sequences are stopped.
		if (entry.task && entry.task->host == this && !entry.task->call) time->Stop(entry);
	}
}

void CoroutineHost::Own(Connection connection) { owned.push_back(std::move(connection)); }

void CoroutineHost::EndAll() {
	owned.clear();
	if (!tasks) return;
	tasks = 0;
	std::vector<std::unique_ptr<Scheduler::Task>> ended;
	for (auto& entry : time->entries) {
		if (!entry.task || entry.task->host != this) continue;
		entry.task->host = nullptr;
		// Stop writes to the task, so it has to come before the move. The empty entry stays for
		// Free to erase, and the tasks die only after the loop.
		time->Stop(entry);
		if (!entry.task->running) ended.push_back(std::move(entry.task));
	}
}
