#pragma once

#include "platform/basics.h"
#include "platform/clock.h"

#include <atomic>
#include <memory>
#include <optional>
#include <thread>

// A call to come; it is cancelled when this dies. Once that happened on the loop's thread, nothing fires.
class Timer {
public:
	Timer() = default;
	Timer(Timer&&) noexcept = default;
	Timer& operator=(Timer&& other) noexcept;
	~Timer();
	void Cancel();
	bool IsSet() const { return bool(entry); } // until cancelled, also after it fired

private:
	friend class Loop;
	struct Entry;
	std::shared_ptr<Entry> entry;
};

// Runs functions on the thread that made it, one turn per frame. Everything but Turn, Run and Stop may be
// called from any thread. What a function throws is logged.
class Loop {
public:
	explicit Loop(const Clock& clock);
	~Loop();

	// Runs in the next turn, first in first out, never inside the caller.
	void Post(Fn);
	[[nodiscard]] Timer After(double seconds, Fn);
	[[nodiscard]] Timer Every(double seconds, Fn); // a late repetition fires once
	bool IsCurrent() const;

	// Runs what was posted before this turn and the timers that are due.
	void Turn();
	// Turns and sleeps in between until Stop: for loops of worker threads.
	void Run();
	void Stop();
	// When something is due next, on the steady clock.
	std::optional<double> NextDue() const;

private:
	friend class Timer;
	struct State;
	Timer Start(double seconds, double period, Fn);
	std::shared_ptr<State> state;
	const Clock& clock;
	std::atomic<std::thread::id> thread;
};
