#pragma once

#include "platform/loop.h"
#include "platform/thread.h"

#include <atomic>
#include <limits>
#include <memory>

// A thread that turns a loop of its own; or only a given loop, which somebody else turns.
class WorkThread {
	const std::unique_ptr<Loop> own;

public:
	WorkThread(const Clock& clock, Loop* given)
		: own(given ? nullptr : std::make_unique<Loop>(clock)), loop(given ? *given : *own), clock(clock) {}

	Loop& loop;
	void Start(std::string name); // once what it works for is complete
	void Post(Fn fn);
	// Runs this there, and then nothing more. What can't be done before in two seconds is left undone.
	void Stop(const Fn& last);

private:
	struct State {
		bool isOpen = true;
		std::atomic<double> end = std::numeric_limits<double>::infinity(); // of the clock's steady time
	};
	const Clock& clock;
	const std::shared_ptr<State> state = std::make_shared<State>();
	Thread thread;
};
