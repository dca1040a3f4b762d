#pragma once

#include "platform/clock.h"
#include "platform/queue.h"
#include "platform/thread.h"

#include <condition_variable>
#include <map>
#include <mutex>
#include <vector>

// Starts a thread whenever all others are busy: jobs may block without holding up the rest.
class ThreadPool : public Workers {
public:
	explicit ThreadPool(const Clock& clock) : clock(clock) {}
	~ThreadPool() override { Stop(); }
	void Run(Fn, double delay = 0) override;
	void Stop(); // drops what hasn't started and waits for the rest

private:
	void Work();
	void EnsureWaiting();

	const Clock& clock;
	std::mutex mutex;
	std::condition_variable wake;
	std::multimap<double, Fn> jobs; // by due time
	std::vector<Thread> threads;
	int idle = 0;
	bool stopped = false;
};
