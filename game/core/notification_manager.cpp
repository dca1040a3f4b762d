#include "game/core/notification_manager.h"

#include "game/core/local_settings.h"
#include "game/core/watchdog.h"

NotificationManager::NotificationManager()
	: optionChanged(EventHub::notificationOption.Connect([this] { Reschedule(); })),
	  loggedIn(EventHub::loggedIn.Connect([this] { Reschedule(); })) {}

void NotificationManager::Add(std::string text, int fireTime, NotificationKind kind) {
	const int hour = Watchdog::FromUnixSeconds(fireTime).tm_hour;
	if (hour >= 1 && hour <= 6) return;
	pending.push_back({std::move(text), kind, fireTime});
}

void NotificationManager::RemoveKind(NotificationKind kind) {
	std::erase_if(pending, [kind](const auto& record) { return record.kind == kind; });
}

void NotificationManager::Reschedule() {
	CancelAll();
	if (LocalSettings::Instance().notifications) scheduled = pending;
}
