/*
 * Runs posted functions and due timers, one Turn at a time. The Loop owns the State and timers
 * refer to it weakly, so a Timer may outlive its Loop. Post and Start add work under the mutex and
 * wake Run; Turn takes it out under the mutex but calls it unlocked, so that a function may itself
 * post, start or cancel.
 */
#include "platform/loop.h"

#include "platform/log.h"

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <map>
#include <mutex>
#include <vector>

struct Timer::Entry {
	Fn fn;
	std::weak_ptr<Loop::State> loop;
	// Also the key in the map: the number keeps keys distinct and lets equal times fire in order
	// of creation.
	std::pair<double, std::uint64_t> due; // then the order of creation
	double period = 0;
};

struct Loop::State {
	std::mutex mutex;
	std::condition_variable wake;
	std::vector<Fn> posts;
	std::map<std::pair<double, std::uint64_t>, std::shared_ptr<Timer::Entry>> timers;
	std::uint64_t created = 0;
	bool stopped = false;
};

namespace {

void Call(const Fn& fn) {
	try {
		fn();
	} catch (...) {
		LogException("A call of the run loop failed");
	}
}

} // namespace

Timer& Timer::operator=(Timer&& other) noexcept {
	// Takes over the previous call, which is cancelled when this goes out of scope.
	Timer old(std::move(*this));
	entry = std::move(other.entry);
	return *this;
}

Timer::~Timer() { Cancel(); }

void Timer::Cancel() {
	// Outlives the lock below, so that a function destroyed here may cancel timers it holds
	// without locking the mutex twice.
	const auto ended = std::move(entry);
	if (!ended) return;
	const auto state = ended->loop.lock();
	if (!state) return;
	std::scoped_lock lock(state->mutex);
	state->timers.erase(ended->due);
}

Loop::Loop(const Clock& clock)
	: state(std::make_shared<State>()), clock(clock), thread(std::this_thread::get_id()) {}

Loop::~Loop() = default;

void Loop::Post(Fn fn) {
	std::scoped_lock lock(state->mutex);
	state->posts.push_back(std::move(fn));
	state->wake.notify_one();
}

Timer Loop::After(double seconds, Fn fn) { return Start(seconds, 0, std::move(fn)); }

Timer Loop::Every(double seconds, Fn fn) { return Start(seconds, seconds, std::move(fn)); }

Timer Loop::Start(double seconds, double period, Fn fn) {
	Timer timer;
	timer.entry = std::make_shared<Timer::Entry>();
	timer.entry->fn = std::move(fn);
	timer.entry->loop = state;
	timer.entry->period = period;
	std::scoped_lock lock(state->mutex);
	timer.entry->due = {clock.Steady() + seconds, state->created++};
	state->timers.emplace(timer.entry->due, timer.entry);
	state->wake.notify_one();
	return timer;
}

bool Loop::IsCurrent() const { return thread == std::this_thread::get_id(); }

void Loop::Turn() {
	std::vector<Fn> posts;
	std::uint64_t end;
	{
		std::scoped_lock lock(state->mutex);
		posts.swap(state->posts);
		// Timers created from here on wait for the next turn; otherwise one that starts another
		// with no delay could keep this turn going forever.
		end = state->created;
	}
	for (Fn& post : posts) {
		Call(post);
		// Lets go of what the function holds before the next one runs.
		post = {};
	}

	const double now = clock.Steady();
	const auto takeDue = [&]() -> std::shared_ptr<Timer::Entry> {
		std::scoped_lock lock(state->mutex);
		const auto next = std::find_if(state->timers.begin(), state->timers.end(),
			[&](const auto& timer) { return timer.first.second < end; });
		if (next == state->timers.end() || next->first.first > now) return {};
		const auto entry = next->second;
		state->timers.erase(next);
		if (entry->period > 0) {
			const double onTime = entry->due.first + entry->period;
			// Keeps the beat when it can: due at 10 with period 1, it is next due at 11 if now is
			// 10.3, but at 13.5 if now is 12.5, skipping what was missed. The entry goes back
			// before its call, under its new key, so Cancel finds it even from within.
			entry->due.first = onTime > now ? onTime : now + entry->period;
			state->timers.emplace(entry->due, entry);
		}
		return entry;
	};
	while (const auto entry = takeDue()) Call(entry->fn);
}

std::optional<double> Loop::NextDue() const {
	std::scoped_lock lock(state->mutex);
	if (!state->posts.empty()) return clock.Steady();
	if (state->timers.empty()) return {};
	return state->timers.begin()->first.first;
}

void Loop::Run() {
	// The loop may have been made on another thread than the one that runs it.
	thread = std::this_thread::get_id();
	while (true) {
		Turn();
		// Held from these checks until the wait releases it, so no post or stop slips in unnoticed
		// between them.
		std::unique_lock lock(state->mutex);
		if (state->stopped) return;
		if (!state->posts.empty()) continue;
		if (state->timers.empty()) {
			state->wake.wait(lock);
		} else {
			const double seconds = state->timers.begin()->first.first - clock.Steady();
			state->wake.wait_for(lock, std::chrono::duration<double>(std::clamp(seconds, 0.0, 60.0)));
		}
	}
}

void Loop::Stop() {
	std::scoped_lock lock(state->mutex);
	state->stopped = true;
	state->wake.notify_one();
}
