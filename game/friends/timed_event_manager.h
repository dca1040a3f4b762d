#pragma once

#include "game/core/manager_root.h"
#include "game/data/requests/account.h"
#include "game/ui/framework/tap_button.h"
#include "game/ui/widgets/text_label.h"

// On the map: how long an event still runs, or when it begins. A touch fetches what it gives.
class EventBannerWidget : public TapButton {
public:
	enum State { Running = 1, NotStarted = 3 };
	static EventBannerWidget& Create(GameObject& screen);
	void SetState(State);
	void SetCountdown(const std::string& text) { countdown->SetText(text); }

private:
	Ref<TextLabel> caption, countdown;
	Ref<Sprite> glow;
	int state = 0;
};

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

	GameJSON::TimedEvent event;
	Ref<EventBannerWidget> banner;
	float elapsed = 0;
	std::vector<Connection> connections;
};
