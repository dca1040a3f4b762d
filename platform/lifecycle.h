#pragma once

#include "platform/signal.h"

// What the window goes through; the engine reports it, everyone may listen. Losing the focus alone is
// nothing.
class Lifecycle {
public:
	Signal<> didBecomeActive, willResignActive, didEnterBackground, willEnterForeground, willTerminate;

	Signal<> memoryWarning; // whoever holds much should let go of it

	void Start(); // once services and SDKs exist
	void Minimise();
	void Restore();
	void Quit(); // the loop should go on turning for up to three seconds, for last transfers
	bool InBackground() const { return state == State::Background; }

private:
	enum class State { New, Active, Background, Ended } state = State::New;
};
