/*
 * Puts the changes of several requests into one open transaction, which a single commit writes for
 * all of them.
 */
#include "server/turns.h"

#include <stdexcept>

std::unique_lock<std::mutex> Turns::Take() {
	++waiting;
	std::unique_lock turn(mutex);
	--waiting;
	return turn;
}

void Turns::Atomically(const Fn& body) {
	if (!write) {
		if (!database.Begin()) throw std::runtime_error("players.db cannot be written");
		write = std::make_shared<Write>();
	}
	const bool done = database.Transaction([&] {
		body();
		return true;
	});
	if (!done) throw std::runtime_error("players.db cannot be written");
}

bool Turns::End(std::unique_lock<std::mutex>& turn) {
	constexpr int most = 64;
	const auto mine = write;
	if (!mine) return true;
	// While others queue, this turn sleeps and frees the mutex for them. After 63 sleepers the
	// next one commits, however many still wait.
	if (waiting > 0 && ++mine->turns < most) {
		written.wait(turn, [&] { return mine->isOver; });
		return mine->succeeded;
	}
	write = nullptr;
	mine->succeeded = database.Commit();
	mine->isOver = true;
	written.notify_all();
	return mine->succeeded;
}
