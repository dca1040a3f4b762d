#pragma once

#include "platform/database.h"

#include <atomic>
#include <condition_variable>
#include <memory>
#include <mutex>

// Requests are carried out one after the other, but all that wait for their turn share one write to the disk.
class Turns {
public:
	explicit Turns(Database& database) : database(database) {}

	std::unique_lock<std::mutex> Take();
	// Within a turn: all of it or nothing. It lasts once the turn has ended well.
	void Atomically(const Fn& body);
	// Ends the turn as soon as all that was done or seen in it is on the disk. False: it could not be
	// written, and nothing of it counts.
	bool End(std::unique_lock<std::mutex>&);

	std::mutex mutex; // for whoever only looks something up

private:
	struct Write {
		int turns = 0;
		bool isOver = false, succeeded = false;
	};

	Database& database;
	std::atomic<int> waiting = 0;
	std::shared_ptr<Write> write; // that is open
	std::condition_variable written;
};
