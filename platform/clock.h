#pragma once

#include <cstdint>
#include <string>

// Real time in seconds. The game's own time, which pauses and scales, belongs to the engine.
class Clock {
public:
	virtual ~Clock() = default;
	virtual double Now() const;    // since 1970
	virtual double Steady() const; // for durations; never jumps

	std::int64_t NowMs() const;
	std::string LocalDay() const; // "2013-11-05"
	double NextMidnight() const;  // since 1970; days of 23 and 25 hours exist
	double UtcOffset() const;     // of the local time zone, now
};
