#pragma once

#include "platform/basics.h"

#include <memory>
#include <thread>

// The memory on which this thread's signal handlers run; without it a stack overflow leaves no trace.
class SignalStack {
public:
	SignalStack();
	~SignalStack();

private:
	std::unique_ptr<std::byte[]> memory;
};

// The one way to start a thread here: it has a signal stack and a name of up to 15 characters. Joins when it
// dies.
class Thread {
public:
	Thread() = default;
	Thread(std::string name, Fn body);
	Thread(Thread&&) noexcept = default;
	Thread& operator=(Thread&& other) noexcept;
	~Thread() { Join(); }
	void Join();

private:
	std::thread thread;
};
