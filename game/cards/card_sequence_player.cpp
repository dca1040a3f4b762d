/*
 * Sets the time scale of a show between Begin and End, faster while a finger is down. During
 * WaitToGoOn a touch ends the wait instead of raising the speed.
 */
#include "game/cards/card_sequence_player.h"

#include "engine/engine.h"
#include "game/core/local_settings.h"
#include "game/ui/framework/touch_router.h"
#include "game/ui/sound/sound_manager.h"

#include <algorithm>
#include <array>

static constexpr float hurry = 3;

const CardPace& CardPace::Chosen() {
	static constexpr std::array<CardPace, 3> paces{{{1.2f, 0.8f}, {1, 1}, {0.8f, 1.2f}}};
	const int option = LocalSettings::Instance().animationSpeed;
	// A stored option outside the table takes the nearest end: 7 gives the entry at 2, and -1 the
	// one at 0.
	return paces[std::clamp(option, 0, int(paces.size()) - 1)];
}

void CardPace::PlaySound(int id, float pitch) {
	SoundManager::Se().PlayWithPitch(id, pitch * Chosen().pitch);
}

void CardSequencePlayer::Begin() {
	runs = true;
	waits = false;
	SetSpeed(1);
	touch->onTouchDown = [this](Vec2) {
		if (waits)
			touched = true;
		else if (runs)
			SetSpeed(hurry);
	};
	released = TouchRouter::touchEnded.Connect([this] { // a cancelled touch, too
		if (runs) SetSpeed(1);
	});
}

void CardSequencePlayer::End() {
	// Finish, OnLeave and OnDisable may each come here; after the first call the rest do nothing.
	if (!std::exchange(runs, false)) return;
	released = {};
	Time().scale = 1;
}

// Option 2 under a finger gives 3 * 0.8 = 2.4.
void CardSequencePlayer::SetSpeed(float speed) { Time().scale = speed * CardPace::Chosen().speed; }

Coroutine CardSequencePlayer::WaitToGoOn(float seconds) {
	waits = true;
	touched = false;
	for (float time = 0; !touched && (seconds == 0 || time < seconds); time += Time().Delta())
		co_await NextFrame();
	waits = false;
}
