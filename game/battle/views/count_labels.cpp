/*
 * Runs numbers towards their targets and animates the labels that carry them. CountTo sets a speed
 * and enables the component, Update adds to the shown value each frame, and at the target the
 * component disables itself. The labels built on this add their own timing: a delayed correction,
 * a sum that rises away, or a pulse that fades.
 */
#include "game/battle/views/count_labels.h"

#include "engine/tween.h"
#include "game/core/common.h"

#include <algorithm>
#include <cmath>

constexpr float popSeconds = 0.46f, settleSeconds = 0.3f;

// Larger by so much for an instant.
static void Pop(GameObject& object, float growth) {
	// The cosine falls from 1 to 0 over a quarter turn: with a growth of 0.8 the scale starts at
	// 1.8, is about 1.57 at half the share and ends at 1.
	const auto shrink = [&object, growth](float share) {
		object.SetLocalScale(Vec3(1 + growth * std::cos(share * 1.5707963f)));
	};
	Tween(object).Value(0, 1, popSeconds, shrink);
}

void CountingLabel::SetValue(float value) {
	shown = target = value;
	Write();
}

void CountingLabel::CountTo(float value, float seconds) {
	if (seconds <= 0) return SetValue(value);
	target = value;
	speed = (target - shown) / seconds;
	shown += speed * Time().Delta(); // nobody reads a 0 first
	SetEnabled(true);
	Write();
}

void CountingLabel::Update() {
	if (shown == target) return SetEnabled(false);
	shown += speed * Time().Delta();
	// A frame's step may pass the target, so the direction decides which side counts as arrived,
	// and the value is set to it exactly.
	if (speed < 0 ? shown <= target : shown >= target) {
		shown = target;
		SetEnabled(false);
	}
	Write();
}

void CountingLabel::Write() {
	const auto number = static_cast<long long>(shown);
	digits->Write(sign + (hasCommas ? Common::FormatNumber(int(number)) : std::to_string(number)));
}

void DamageCounter::Show(float worth, float damage, float room) {
	// The final number is written just to measure its width, then replaced by the one to be read
	// first.
	SetValue(damage);
	const float width = digits->Size().x;
	SetValue(worth);
	digits->maxWidth = room;
	if (std::trunc(worth) == std::trunc(damage)) return;

	constexpr float readSeconds = 0.5f, countSeconds = 0.5f;
	// Up to 2000 damage the limit is 1.5, at 41000 it is 1.7, and from 80000 on 1.9. The room may
	// allow less.
	const float grown = 1.5f + 0.4f * std::clamp((damage - 2000) / 78000, 0.0f, 1.0f);
	const float size = damage > worth ? std::clamp(room / width, 1.0f, grown) : 0.7f;
	After(readSeconds, [=, this] {
		CountTo(damage, countSeconds);
		Tween(Object()).Scale(size, countSeconds);
	});
}

void RisingCountLabel::Awake() { place = Object().LocalPosition(); }

void RisingCountLabel::Add(float amount) {
	constexpr float readSeconds = 1;
	if (std::trunc(Target() + amount) == 0) return;
	// A hit during the rise starts a new sum: the tweens must stop first, or they would go on
	// moving the label and reset it later.
	if (rising) {
		StopTweens(Object());
		Reset();
	}
	digits->colour.a = 1;
	CountTo(Target() + amount);
	Pop(Object(), 0.8f);
	Stop(waiting);
	waiting = After(readSeconds, [this] { StartRise(); });
}

// The last hit may only just have been added: it counts to the end before it fades.
void RisingCountLabel::StartRise() {
	constexpr float riseSeconds = 0.5f, fadeSeconds = 0.4f, speed = 96;
	if (rising || Target() == 0) return;
	rising = true;
	const float whole = riseSeconds + fadeSeconds;
	// The movement lasts through the fade as well: 96 a second for 0.9 seconds is 86.4.
	Tween(Object()).MoveY(place.y + speed * whole, whole);
	Tween(Object()).Fade(0, fadeSeconds).Ease(Ease::InSine).Delay(riseSeconds).Then([this] { Reset(); });
}

void RisingCountLabel::Reset() {
	rising = false;
	Object().SetLocalPosition(place);
	SetValue(0);
}

void PulsingCountLabel::ShowValue(float value, float seconds) {
	if (std::trunc(value) == 0) return Settle();
	// A fade begun by Settle must not go on, as its end would set the new number to 0.
	StopTweens(Object());
	digits->colour.a = 1;
	CountTo(value, seconds);
	constexpr float growth = 0.8f, overlap = 1.3f;
	// With a limit of 100 and a number 80 wide, 1.3 * 100 / 80 - 1 gives a growth of 0.625.
	const float room = digits->maxWidth > 0 ? overlap * digits->maxWidth / digits->Size().x - 1 : growth;
	Pop(Object(), std::clamp(room, 0.3f, growth));
}

void PulsingCountLabel::Settle(float delay) {
	Tween(Object()).Fade(0, settleSeconds).Delay(delay).Then([this] { SetValue(0); });
}
