#pragma once

#include "game/core/manager_root.h"

#include <string>

// Why a notification is shown; all of one kind are removed together.
enum class NotificationKind { Reminder = 0, EventEntry = 1, Server = 3 };

struct NotificationRecord {
	std::string text;
	NotificationKind kind;
	int fireTime; // Unix seconds
};

// What the system should tell the player while the game is closed; never at night.
class NotificationManager : public Manager<NotificationManager>, public IEventListener {
public:
	NotificationManager();

	// Counts from the next Reschedule.
	void Add(std::string text, int fireTime, NotificationKind kind);
	void RemoveKind(NotificationKind kind);
	void RemoveText(std::string_view text);
	void Clear() { pending.clear(); }
	const std::vector<NotificationRecord>& Pending() const { return pending; }

	// Hands the system the current list; nothing while the player has notifications off.
	void Reschedule();
	void CancelAll();

	void OnEvent(int id, const std::any& arg1, const std::any& arg2) override;

protected:
	// A desktop has no such service: nothing is shown.
	virtual void ScheduleOne(const NotificationRecord&) {}

private:
	std::vector<NotificationRecord> pending;
};
