#pragma once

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
