/*
 * Fires or cancels one delayed call; unless kept, the callback is cleared before it runs, so it
 * may set another.
 */
#include "game/core/delay_timer.h"

void DelayTimer::Start() {
	if (seconds <= 0) return Fire();
	call = loop.After(seconds, [this] { Fire(); });
}

void DelayTimer::Finish(bool fired) {
	call.Cancel();
	const Told tell = keep ? told : std::exchange(told, {});
	if (tell) tell(fired);
}
