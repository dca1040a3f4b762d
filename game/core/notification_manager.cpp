/*
 * Keeps what the player is to be told and shows it when due. Add and the removals change only the
 * pending list; Reschedule copies it to the scheduled one, also after a login or a change of the
 * option. Tick shows from the scheduled list and clears what is due from both.
 */
#include "game/core/notification_manager.h"

#include "engine/engine.h"
#include "game/core/common.h"
#include "game/core/local_settings.h"
#include "game/core/watchdog.h"
#include "platform/desktop_notifications.h"
#include "platform/platform.h"

NotificationManager::NotificationManager()
	: optionChanged(EventHub::notificationOption.Connect([this] { Reschedule(); })),
	  loggedIn(EventHub::loggedIn.Connect([this] { Reschedule(); })) {}

void NotificationManager::Add(std::string text, int fireTime, NotificationKind kind, int endTime) {
	// Comes before the check of the hour, so a new time at night also drops the old record.
	RemoveText(text);
	const int hour = Watchdog::FromUnixSeconds(fireTime).tm_hour;
	// Leaves out 01:00 to 06:59.
	if (hour >= 1 && hour <= 6) return;
	pending.push_back({std::move(text), kind, fireTime, endTime});
}

void NotificationManager::RemoveText(const std::string& text) {
	std::erase_if(pending, [&](const auto& record) { return record.text == text; });
}

void NotificationManager::RemoveKind(NotificationKind kind) {
	std::erase_if(pending, [kind](const auto& record) { return record.kind == kind; });
}

void NotificationManager::Reschedule() {
	CancelAll();
	if (LocalSettings::Instance().notifications) scheduled = pending;
}

static void ShowOnDesktop(const std::string& text) {
	const Platform& platform = Engine::Get().platform;
	// The job takes copies of both strings, as it may outlive this call.
	platform.workers.Run(
		[name = platform.application.Info("CFBundleDisplayName"), text] { NotifyDesktop(name, text); });
}

void NotificationManager::Tick(float seconds) {
	elapsed += seconds;
	// Looks at the lists about once a second, not each frame.
	if (elapsed < 1) return;
	elapsed = 0;
	const int now = Common::GetServerUnixTime();
	const auto isDue = [now](const NotificationRecord& record) { return record.fireTime <= now; };
	const auto isOver = [now](const NotificationRecord& record) {
		return record.endTime != 0 && record.endTime <= now;
	};
	// `show` must not call Reschedule or CancelAll, which would change the list during this loop.
	for (const NotificationRecord& record : scheduled)
		if (isDue(record) && !isOver(record)) show ? show(record.text) : ShowOnDesktop(record.text);
	std::erase_if(scheduled, isDue);
	// Otherwise the next Reschedule would bring it back.
	std::erase_if(pending, isDue); // told or not, its time is over
}
