/*
 * Answers each question afresh against the server's clock, so a window opens and closes without
 * anything having to update it.
 */
#include "game/core/time_window.h"

#include "game/core/common.h"

bool TimeWindow::IsOpen() const {
	const int now = Common::GetServerUnixTime();
	return now >= start && (end == 0 || now <= end);
}

int TimeWindow::Remaining() const { return IsOpen() && end != 0 ? end - Common::GetServerUnixTime() : 0; }

std::string TimeWindow::RemainingText() const { return Remaining() > 0 ? Common::GetTimeLeftText(end) : ""; }
