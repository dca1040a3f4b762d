#include "platform/work_thread.h"

#include <utility>

constexpr double longestFarewell = 2;

void WorkThread::Start(std::string name) {
	if (own) thread = Thread(std::move(name), [this] { loop.Run(); });
}

void WorkThread::Post(Fn fn) {
	loop.Post([&clock = clock, state = state, fn = std::move(fn)] {
		if (state->isOpen && clock.Steady() < state->end) fn();
	});
}

void WorkThread::Stop(const Fn& last) {
	const auto close = [&] {
		if (std::exchange(state->isOpen, false)) last();
	};
	if (!own) return close();
	state->end = clock.Steady() + longestFarewell;
	loop.Post([&] {
		close();
		loop.Stop();
	});
	thread.Join();
}
