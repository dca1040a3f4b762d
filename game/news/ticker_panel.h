#pragma once

#include "game/core/behaviour.h"
#include "game/news/ticker_feed.h"
#include "game/ui/widgets/text_label.h"

#include <set>

// The strip at the top of the map over which the notices run. It hides while there is none.
class TickerPanel : public BehaviourBase {
public:
	// The feeds take turns.
	static TickerPanel& Create(GameObject& home, std::vector<TickerFeed*> feeds);
	void Update() override;
	void Resume(), Pause(); // slides in, slides out
	bool IsShown() const { return isShown; }
	std::string Text() const; // all that is on its way

private:
	void Append();
	void Slide(float from, float to);

	std::vector<TickerFeed*> feeds; // the manager's: they outlive every home screen
	Ref<GameObject> strip;
	std::vector<Ref<TextLabel>> running; // from the left
	std::size_t turn = 0;                // whose it is
	bool isShown = false;
	float pause = 0.5f; // until it asks for notices; at first the newest are still on their way
};

// Keeps the line up to date while the map is shown.
class Ticker : public Manager<Ticker> {
public:
	Ticker();
	bool NeedsTick() const override { return true; }
	void Tick(float seconds) override;

	void TellSuccess(std::string text);

	TickerFeed feed;
	TickerFeed successes{{}, true, 0}; // of the player and his friends, the newest first
	Ref<TickerPanel> panel;

private:
	void Refresh();
	void TellOfFriends();
	void FollowPlayer(); // another one of this device has his own successes and friends

	std::set<std::string> told; // what friends have found
	int owner = 0;              // whom the successes are told

	float age = 0; // of what the server told last
	std::vector<Connection> connections;
};
