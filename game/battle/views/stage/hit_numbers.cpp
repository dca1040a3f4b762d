/*
 * Throws the numbers of hits and healing from an enemy's body to free places in its column.
 * FindRoom measures the column, NextPlace picks a place and Throw dresses a pooled number for the
 * flight. Quick hits by one attacker go to a running sum instead. Begin must come first, as it
 * gives the pool and the column.
 */
#include "game/battle/views/stage/hit_numbers.h"

#include "engine/engine.h"
#include "engine/tween.h"
#include "game/battle/rules/battle_tallies.h"
#include "game/battle/views/battle_layout.h"
#include "game/ui/effects/parabola_mover.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <fmt/format.h>

namespace {

constexpr float gap = 12; // to the neighbours' numbers
constexpr float depth = BattleDepth::labels - BattleDepth::enemies;
constexpr float readSeconds = 1.25f, fadeSeconds = 0.25f;

} // namespace

void HitNumbers::RegisterPrefab() {
	Prefab::Register("battle/number", [](GameObject& root) {
		root.Add<ParabolaMover>();
		AddCountLabel<DamageCounter>(root, 0, 0, 0, 1);
	});
}

void HitNumbers::Begin(std::shared_ptr<ObjectPool> ofAll, Vec2 free, int ofEnemy) {
	pool = std::move(ofAll);
	column = free;
	slot = ofEnemy;
}

// Six hits of one turn find room over an enemy that has some to both sides.
HitNumbers::Free HitNumbers::FindRoom() const {
	// A column of 200 has two lanes, digits of 34 and 88 for each number. There are at least two
	// levels, because NextPlace takes remainders by one less.
	constexpr float wideColumn = 150, mostWidth = 240;
	const float whole = column.y - column.x;
	const int lanes = whole > wideColumn ? 2 : 1;
	const float size = std::clamp(whole * 0.17f, 24.0f, 42.0f);
	const float high =
		std::clamp(1.25f * height, 140.0f, BattleLayout::enemyGround - BattleLayout::headerHeight);
	return {size, lanes, std::max(int(high / (1.15f * size)), 2),
		std::min(whole / float(lanes) - gap, mostWidth)};
}

// The first of a while over its head, the next ones to both sides below. In a full row there is one beside
// the other, and neighbours keep two lines apart.
Vec2 HitNumbers::NextPlace() {
	const auto [size, lanes, levels, room] = FindRoom();
	const double now = Time().Now();
	// Each throw restarts the clock, so the count goes back to zero only after a pause longer than
	// the reading time.
	if (now - std::exchange(lastThrow, now) > readSeconds) thrown = 0;
	const int taken = isHeadFree ? 0 : 1;
	const int count = thrown++ + (lanes > 1 ? taken : 0);
	const bool isAside = lanes > 1 && count > 0;
	// With two lanes the throws go to the top middle, then left and right on level 1, left and
	// right on level 2, and so on. If the head is taken, they begin at the left. One lane of five
	// free levels gives slot 1 the levels 2, 3, 4, 0.
	const int level = lanes == 1 ? taken + (2 * slot + count) % (levels - taken)
					  : isAside  ? 1 + (count - 1) / 2 % (levels - 1)
								 : 0;
	const float side = isAside ? (count % 2 ? -0.5f : 0.5f) : 0;
	return {(column.x + column.y) / 2 + side * (room + gap), 1.15f * size * (float(levels - level) - 0.3f)};
}

DamageCounter& HitNumbers::Throw(Vec2 to, float seconds, float size, int element) {
	constexpr float hopSeconds = 0.4f, gravity = 2400, large = 2, shrinkSeconds = 0.22f;
	const Vec3 feet = Object().LocalPosition();
	GameObject& number = pool->Take();
	number.SetLocalPosition(feet + Vec3(0, height / 2, depth));
	number.SetLocalScale(Vec3(large));
	Tween(number).Scale(1, shrinkSeconds).Ease(Ease::OutCubic);
	auto& mover = *number.Get<ParabolaMover>();
	mover.Launch(
		feet + Vec3(to, depth), hopSeconds, gravity, [&mover] { mover.Hop(2, hopSeconds / 2, gravity / 2); });

	DamageCounter& counter = *number.GetInTree<DamageCounter>().front();
	// A pooled number comes back faded out and with its last look, so alpha, size and element are
	// set each time.
	counter.Object().SetLocalScale(Vec3(1));
	counter.digits->colour.a = 1;
	counter.digits->scale = Vec2(size / Digits::height);
	counter.digits->SetElement(element);
	// Holds the pool weakly: it may be gone before the fade ends, and then nothing is given back.
	const auto giveBack = [pool = std::weak_ptr(pool), &number] {
		if (const auto owner = pool.lock()) owner->Give(number);
	};
	Tween(counter.Object()).Fade(0, fadeSeconds).Delay(seconds).Then(giveBack);
	return counter;
}

void HitNumbers::ShowHit(const HitOnEnemy& hit) {
	constexpr double pause = 0.4; // within a volley
	const double now = Time().Now();
	// Measured from the last hit, not the first, so a volley may last as long as its hits stay
	// less than 0.4 seconds apart. Hits without an attacker never form one.
	const bool isOfVolley = hit.hit.attacker && hit.hit.attacker == last.attacker && now - last.time < pause;
	last.time = now;
	if (isOfVolley) return AddToVolley(hit);

	const Free room = FindRoom();
	DamageCounter& counter = Throw(NextPlace(), readSeconds, room.size, hit.hit.element);
	counter.Show(hit.shown, hit.damage, room.width);
	last.attacker = hit.hit.attacker;
	last.damage = hit.damage;
	last.number = counter;
}

// Its own number is gone at once, but for what it adds to the sum.
void HitNumbers::AddToVolley(const HitOnEnemy& hit) {
	constexpr float passSeconds = 0.2f, smaller = 0.7f, larger = 1.3f;
	const Free room = FindRoom();
	if (!sum) {
		const float highest = BattleLayout::enemyGround - BattleLayout::headerHeight - larger * room.size;
		sum = AddCountLabel<RisingCountLabel>(Object(), (column.x + column.y) / 2,
			-std::min(height + room.size, highest), depth - 1, larger * room.size, hit.hit.element);
		sum->digits->maxWidth = column.y - column.x;
	}
	if (last.number) Tween(last.number->Object()).Fade(0, fadeSeconds / 2);
	// Forgotten at once, so that a third hit can't fade a number which the pool has meanwhile lent
	// to another.
	last.number = {};
	sum->digits->SetElement(hit.hit.element);
	// The first hit's damage joins here once: after 300, a hit of 200 adds 500 and the next of 100
	// adds 100.
	sum->Add(hit.damage + std::exchange(last.damage, 0.0f));
	const float aside = Engine::Get().random.Range(-0.4f, 0.4f);
	Throw({aside * (column.y - column.x), room.size}, passSeconds, smaller * room.size, hit.hit.element)
		.SetValue(hit.damage);
}

// Takes its place in the same count as hits, but leaves a volley's memory alone.
void HitNumbers::ShowHealing(float amount) {
	const Free room = FindRoom();
	DamageCounter& counter = Throw(NextPlace(), readSeconds, room.size, Element::heal);
	counter.digits->maxWidth = room.width;
	counter.digits->Write(fmt::format("+{}", WholePart(amount)));
}
