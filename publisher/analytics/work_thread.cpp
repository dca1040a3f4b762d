/*
 * Runs posted functions on a loop until Stop, which runs one last function and turns those that
 * come after it into no-ops.
 */
#include "publisher/analytics/work_thread.h"

#include <utility>

namespace analytics {

void WorkThread::Start() {
	if (own) thread = Thread("analytics", [this] { loop.Run(); });
}

void WorkThread::Post(Fn fn) {
	loop.Post([isOpen = isOpen, fn = std::move(fn)] {
		if (*isOpen) fn();
	});
}

void WorkThread::Stop(const Fn& last) {
	const auto close = [&] {
		if (std::exchange(*isOpen, false)) last();
	};
	if (!own) return close();
	loop.Post([&] {
		close();
		loop.Stop();
	});
	thread.Join();
}

} // namespace analytics
