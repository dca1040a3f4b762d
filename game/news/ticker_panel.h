#pragma once

#include "game/core/behaviour.h"
#include "game/news/ticker_feed.h"
#include "game/ui/widgets/text_label.h"

// The strip at the top of the map over which the notices run. It hides while there is none.
class TickerPanel : public BehaviourBase {
public:
	static TickerPanel& Create(GameObject& home, TickerFeed&);
	void Update() override;
	void Resume(), Pause(); // slides in, slides out
	bool IsShown() const { return isShown; }
	std::string Text() const; // all that is on its way

private:
	void Append();
	void Slide(float from, float to);

	TickerFeed* feed = nullptr; // the manager's: it outlives every home screen
	Ref<GameObject> strip;
	std::vector<Ref<TextLabel>> running; // from the left
	bool isShown = false;
	float pause = 0; // until it asks for notices again
};

// Keeps the line up to date while the map is shown.
class Ticker : public Manager<Ticker> {
public:
	Ticker();
	bool NeedsTick() const override { return true; }
	void Tick(float seconds) override;

	TickerFeed feed;
	Ref<TickerPanel> panel;

private:
	void Refresh();

	float age = 0; // of what the server told last
	std::vector<Connection> connections;
};
