#pragma once

#include "game/core/manager_root.h"
#include "game/data/requests/account.h"
#include "game/friends/event_banner_widget.h"

// The event that the server has announced: something that everybody may fetch once while it runs.
class TimedEventManager : public Manager<TimedEventManager> {
public:
	TimedEventManager();
	bool NeedsTick() const override { return true; }
	void Tick(float seconds) override;

	void SetEvent(const GameJSON::TimedEvent&);
	bool HasEvent() const { return event.id != 0; }
	bool IsRunning() const, IsOver() const;
	int SecondsToStart() const, SecondsToEnd() const;
	void Claim();

	std::string description;
	bool isClaimed = false;

private:
	void RefreshBanner();
	void TakeNext();     // if another one has been announced
	void Remind() const; // after each answer: a login forgets all reminders
	void AskForNext();

	GameJSON::TimedEvent event;
	Ref<EventBannerWidget> banner;
	float elapsed = 0;
	int quietSeconds = 0; // until the server is asked again
	std::vector<Connection> connections;
};
