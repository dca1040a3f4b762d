#pragma once

#include "platform/loop.h"

// One delayed call that can still be changed or called off. Whoever waits for it hears which it was.
class DelayTimer {
public:
	using Told = std::function<void(bool fired)>;

	explicit DelayTimer(Loop& loop) : loop(loop) {}

	void SetDuration(double value) { seconds = value; } // from the next start on
	void SetCallback(Told value) { told = std::move(value); }
	void Start(); // anew, if it runs already; without a duration it fires at once
	void Fire() { Finish(true); }
	void Cancel() { Finish(false); }

	bool keep = false; // tells after every start, else once

private:
	void Finish(bool fired);

	Loop& loop;
	double seconds = 1;
	Told told;
	Timer call;
};
