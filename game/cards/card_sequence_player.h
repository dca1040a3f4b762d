#pragma once

#include "game/ui/framework/tap_button.h"

// How fast shows of cards are, and how they sound, as the player chose: one of three.
struct CardPace {
	float speed, pitch;
	static const CardPace& Chosen();
	static void PlaySound(int id, float pitch = 1);
};

// The pace of a show of cards: as fast as the player chose, and three times that while he touches the screen.
// What stands there to be looked at gives way to a touch, or by itself.
class CardSequencePlayer : public BehaviourBase {
public:
	Ref<TapButton> touch; // covers the show

	void Begin(), End();
	Coroutine WaitToGoOn(float seconds); // with no end to it when 0
	void PlaySound(int id, float pitch = 1) { CardPace::PlaySound(id, pitch); }

	void OnDisable() override { End(); }

private:
	void SetSpeed(float);

	Connection released;
	bool runs = false, waits = false, touched = false;
};
