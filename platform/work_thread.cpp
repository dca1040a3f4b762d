#include "platform/work_thread.h"

#include <utility>

void WorkThread::Start(std::string name) {
	if (own) thread = Thread(std::move(name), [this] { loop.Run(); });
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
