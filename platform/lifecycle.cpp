/*
 * Turns reports about the window into signals; the state decides which calls count, so a repeated
 * one raises nothing. Quitting while active raises the background signals before willTerminate.
 */
#include "platform/lifecycle.h"

void Lifecycle::Start() {
	if (std::exchange(state, State::Active) != State::New) return;
	didBecomeActive.Raise();
}

void Lifecycle::Minimise() {
	if (state != State::Active) return;
	state = State::Background;
	willResignActive.Raise();
	didEnterBackground.Raise();
}

void Lifecycle::Restore() {
	if (state != State::Background) return;
	state = State::Active;
	willEnterForeground.Raise();
	didBecomeActive.Raise();
}

void Lifecycle::Quit() {
	if (state == State::Ended) return;
	Minimise();
	state = State::Ended;
	willTerminate.Raise();
}
