#pragma once

#include <string>

// A time from when to when something is there, in seconds of the server's clock.
struct TimeWindow {
	int start = 0, end = 0; // an end of 0: for ever

	bool IsOpen() const;               // also at its first and last second
	int Remaining() const;             // seconds; 0 while it is closed, or has no end
	std::string RemainingText() const; // in days, hours or minutes; empty when there is nothing to wait for
};
