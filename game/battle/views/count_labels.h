#pragma once

#include "game/battle/views/digits.h"
#include "game/core/behaviour.h"

// A number that runs to its new value instead of jumping there. It shows whole points.
class CountingLabel : public BehaviourBase {
public:
	static constexpr float countSeconds = 0.46f;

	Ref<Digits> digits;
	std::string sign;       // before the number
	bool hasCommas = false; // as 12,345, if it is white

	void SetValue(float), CountTo(float target, float seconds = countSeconds);
	float Target() const { return target; }

	void Update() override;

private:
	void Write();

	float shown = 0, target = 0, speed = 0;
};

// What a hit does to an enemy. When the element changes the damage, the number says first what the hit was
// worth; then it counts on and grows, or shrinks.
class DamageCounter : public CountingLabel {
public:
	void Show(float worth, float damage, float room); // in pixels, which it never leaves
};

// Damage to the team: sums up while hits come in, then rises and is gone, at the latest a second after the
// last one.
class RisingCountLabel : public CountingLabel {
public:
	void Add(float amount);
	void StartRise();

	void Awake() override;

private:
	void Reset();

	Vec3 place{0};
	bool rising = false;
	Routine waiting;
};

// What a turn gathers: a member's attack, the team's healing.
class PulsingCountLabel : public CountingLabel {
public:
	void ShowValue(float, float seconds = countSeconds);
	void Settle(float delay = 0); // fades, and counts from 0 the next time
};

// As AddDigits, without a number yet.
template <class Label>
Label& AddCountLabel(GameObject& parent, float x, float y, float z, float size, int element = Element::none) {
	Digits& digits = AddDigits(parent, x, y, z, size, element);
	auto& label = digits.Object().Add<Label>();
	label.digits = digits;
	return label;
}
