/*
 * Keeps a list of planned failures under one mutex, hands out at most one per request, and lets a
 * delay that is being waited for end early when the list is cleared.
 */
#include "server/faults.h"

#include <algorithm>
#include <chrono>

void Faults::Add(Fault fault) {
	const std::lock_guard lock(mutex);
	faults.push_back(std::move(fault));
}

void Faults::Clear() {
	const std::lock_guard lock(mutex);
	faults.clear();
	++generation;
	cleared.notify_all();
}

void Faults::Seed(unsigned seed) {
	const std::lock_guard lock(mutex);
	dice.seed(seed);
}

std::optional<Fault> Faults::Take(std::string_view path) {
	const std::lock_guard lock(mutex);
	const auto found = std::find_if(faults.begin(), faults.end(), [&](const Fault& fault) {
		// The die is thrown only once the path matches; 100 percent hits every time, since the
		// throw is at most 99.
		return path.starts_with(fault.path) && int(dice() % 100) < fault.percent;
	});
	if (found == faults.end()) return {};
	Fault fault = *found;
	if (--found->times <= 0) faults.erase(found);
	return fault;
}

void Faults::Wait(double seconds) {
	std::unique_lock lock(mutex);
	const int started = generation;
	cleared.wait_for(lock, std::chrono::duration<double>(seconds), [&] { return generation != started; });
}
