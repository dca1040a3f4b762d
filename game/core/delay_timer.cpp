#include "game/core/delay_timer.h"

void DelayTimer::Start() {
	Stop(call);
	if (seconds <= 0) return Fire();
	call = After(seconds, [this] { Fire(); });
}

void DelayTimer::Finish(bool fired) {
	Stop(call);
	const Told tell = keep ? told : std::exchange(told, {});
	if (tell) tell(fired);
}
