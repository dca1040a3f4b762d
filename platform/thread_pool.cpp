#include "platform/thread_pool.h"

#include "platform/log.h"

#include <algorithm>

void ThreadPool::Run(Fn fn, double delay) {
	std::scoped_lock lock(mutex);
	if (stopped) return;
	jobs.emplace(clock.Steady() + delay, std::move(fn));
	EnsureWaiting();
	wake.notify_one();
}

// While jobs remain, somebody must be there to start them when they are due.
void ThreadPool::EnsureWaiting() {
	if (jobs.empty() || idle > 0) return;
	++idle;
	threads.emplace_back("worker", [this] { Work(); });
}

void ThreadPool::Work() {
	std::unique_lock lock(mutex);
	while (!stopped) {
		if (jobs.empty()) {
			wake.wait(lock);
			continue;
		}
		const double seconds = jobs.begin()->first - clock.Steady();
		if (seconds > 0) {
			wake.wait_for(lock, std::chrono::duration<double>(std::min(seconds, 60.0)));
			continue;
		}
		Fn job = std::move(jobs.begin()->second);
		jobs.erase(jobs.begin());
		--idle;
		EnsureWaiting();
		lock.unlock();
		try {
			job();
		} catch (...) {
			LogException("A background job failed");
		}
		job = {};
		lock.lock();
		++idle;
	}
	--idle;
}

void ThreadPool::Stop() {
	std::multimap<double, Fn> dropped;
	{
		std::scoped_lock lock(mutex);
		stopped = true;
		dropped.swap(jobs);
		wake.notify_all();
	}
	threads.clear();
}
