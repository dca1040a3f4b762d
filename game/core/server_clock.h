#pragma once

#include "game/core/service.h"

#include <cstdint>
#include <ctime>

class Clock;

// The server's time: told with every answer, carried on by this device's clock in between.
class ServerClock : public Service<ServerClock> {
public:
	explicit ServerClock(const Clock& device) : device(device) {}

	int Now() const; // seconds since 1970
	std::tm UtcNow() const;
	std::tm LocalNow() const;           // on the server's wall
	int DayOf(std::int64_t time) const; // counted from 1970, by that wall
	int Today() const { return DayOf(Now()); }

	void Set(int time);
	int Ahead() const; // seconds ahead of this device
	double zone = 0;   // the server's, in hours

private:
	const Clock& device;
	std::int64_t ahead = 0;
};
