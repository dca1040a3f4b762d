#pragma once

#include "engine/scheduler.h"

// One delayed call that can still be changed or called off. Whoever waits for it hears which it was.
class DelayTimer : public CoroutineHost {
public:
	using Told = std::function<void(bool fired)>;

	DelayTimer(Scheduler& time, float seconds, Told told)
		: CoroutineHost(time), seconds(seconds), told(std::move(told)) {}

	void Start(); // anew, if it runs already; without a delay it fires at once
	void Fire() { Finish(true); }
	void Cancel() { Finish(false); }
	void SetDuration(float value) { seconds = value; } // from the next start on
	void SetCallback(Told value) { told = std::move(value); }

	bool keep = false; // tells after every start, else once

private:
	void Finish(bool fired);

	float seconds;
	Told told;
	Routine call;
};
