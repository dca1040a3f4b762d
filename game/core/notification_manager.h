#pragma once

#include "game/core/event_hub.h"
#include "game/core/manager_root.h"

#include <functional>
#include <string>

// Why the player is notified; all notifications of one kind are removed together.
enum class NotificationKind { Reminder = 0, EventEntry = 1, Server = 3 };

struct NotificationRecord {
	std::string text;
	NotificationKind kind;
	int fireTime; // Unix seconds
	int endTime;  // from then on nobody is told any more; 0: never
};

// What the player should be told when its time comes, never at night. The desktop tells it, and
// DesktopReminders see to what comes after the game has ended.
class NotificationManager : public Manager<NotificationManager> {
public:
	NotificationManager();

	// All count from the next Reschedule. One of the same text replaces the other.
	void Add(std::string text, int fireTime, NotificationKind kind, int endTime = 0);
	void RemoveText(const std::string& text);
	void RemoveKind(NotificationKind kind);
	void Clear() { pending.clear(); }

	void Reschedule(); // schedules nothing while the player has notifications off
	void CancelAll() { scheduled.clear(); }
	const std::vector<NotificationRecord>& Scheduled() const { return scheduled; }

	bool NeedsTick() const override { return true; }
	void Tick(float seconds) override;
	std::function<void(const std::string& text)> show; // else the desktop's own service does

private:
	std::vector<NotificationRecord> pending, scheduled;
	float elapsed = 0;
	const Connection optionChanged, loggedIn;
};
