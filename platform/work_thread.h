#pragma once

#include "platform/loop.h"
#include "platform/thread.h"

#include <memory>

// A thread that turns a loop of its own; or only a given loop, which somebody else turns.
class WorkThread {
	const std::unique_ptr<Loop> own;

public:
	WorkThread(const Clock& clock, Loop* given)
		: own(given ? nullptr : std::make_unique<Loop>(clock)), loop(given ? *given : *own) {}

	Loop& loop;
	void Start(std::string name); // once what it works for is complete
	void Post(Fn fn);
	void Stop(const Fn& last); // runs this there, and then nothing more

private:
	const std::shared_ptr<bool> isOpen = std::make_shared<bool>(true);
	Thread thread;
};
