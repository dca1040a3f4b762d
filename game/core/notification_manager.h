#pragma once

#include "game/core/event_hub.h"
#include "game/core/manager_root.h"

#include <string>

// Why the player is notified; all notifications of one kind are removed together.
enum class NotificationKind { Reminder = 0, EventEntry = 1, Server = 3 };

struct NotificationRecord {
	std::string text;
	NotificationKind kind;
	int fireTime; // Unix seconds
};

// What the player should be told while the game is closed, never at night. A desktop has no service for that:
// the list stands ready for one.
class NotificationManager : public Manager<NotificationManager> {
public:
	NotificationManager();

	// Both count from the next Reschedule.
	void Add(std::string text, int fireTime, NotificationKind kind);
	void RemoveKind(NotificationKind kind);
	void Clear() { pending.clear(); }

	void Reschedule(); // schedules nothing while the player has notifications off
	void CancelAll() { scheduled.clear(); }
	const std::vector<NotificationRecord>& Scheduled() const { return scheduled; }

private:
	std::vector<NotificationRecord> pending, scheduled;
	const Connection optionChanged, loggedIn;
};
