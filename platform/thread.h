#pragma once

#include "platform/basics.h"
#include "platform/loop.h"

#include <memory>
#include <thread>

// The one way to start a thread here: gives it a name of up to 15 characters, a stack for signal handlers,
// and catches and logs what it throws. Joins when it dies.
class Thread {
public:
	Thread() = default;
	Thread(const char* name, Fn body);
	Thread(Thread&&) noexcept = default;
	Thread& operator=(Thread&& other) noexcept;
	~Thread();
	void Join();

private:
	std::thread thread;
};

// A thread that only turns a loop of its own.
class LoopThread {
public:
	LoopThread(const char* name, const Clock& clock);
	~LoopThread(); // ends after the turn under way
	Loop& loop() { return *own; }

private:
	std::unique_ptr<Loop> own;
	Thread thread;
};
