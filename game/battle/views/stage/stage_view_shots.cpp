/*
 * Shows shots, hits, healing and drops as the battle reports them, and holds the helpers that turn
 * a spot into something visible. Shoot spawns a shot through Spawn, and Fly or FlyAside sends it
 * on its way. EnemyHit either passes a hit straight to Land or holds it back until the matching
 * shot of the volley comes down. Handlers that concern an enemy look up its view first and show
 * nothing without one. Tokens of drops are kept in a list from their appearance until they are
 * collected.
 */
#include "engine/engine.h"
#include "game/battle/rules/battle.h"
#include "game/battle/views/battle_layout.h"
#include "game/battle/views/battle_sound.h"
#include "game/battle/views/member_place.h"
#include "game/battle/views/stage/banners.h"
#include "game/battle/views/stage/camera_moves.h"
#include "game/battle/views/stage/drop_token.h"
#include "game/battle/views/stage/effects.h"
#include "game/battle/views/stage/enemy_view.h"
#include "game/battle/views/stage/flight_effect.h"
#include "game/battle/views/stage/stage_header.h"
#include "game/battle/views/stage/stage_view.h"
#include "game/core/game_text.h"
#include "game/ui/effects/emitters.h"
#include "game/ui/effects/letters.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <fmt/format.h>

namespace {

using namespace BattleLayout;

constexpr float chargeSeconds = 0.4f, dropDelay = 0.3f;
constexpr float dropDepth = BattleDepth::effects + 50;
constexpr Vec2 teamPlace{screenSize.x / 2, memberTop + memberSize / 2};
constexpr Vec2 gaugePlace{screenSize.x / 2, teamGauge.y + teamGauge.height / 2};

} // namespace

// --- Shots and hits

StageView::Spot StageView::SpotOf(const EnemyView& view) const {
	// From the object's position, with y upwards, to the layout's, with y downwards, and up to the
	// middle of the body: at y -400 with a middle of 100 the spot is at 300. The flag says that
	// the place belongs to the layer.
	const Vec3 place = view.Object().LocalPosition();
	return {{place.x, -place.y - view.Middle()}, true};
}

// Places on the layer are converted to where they appear outside it; others already are such
// places.
Vec2 StageView::Seen(Spot spot) const { return spot.isOnLayer ? layer->Seen(spot.place) : spot.place; }

Vec2 StageView::PlaceOnBoard(Vec2 cell) const { return CellCentre(cell.x, cell.y, battle->board.rowCount); }

// Effect and element make up the name, so "gather" with 5 is battle/gather_5. The flag of the spot
// chooses the parent, because its place only makes sense in that parent's coordinates.
GameObject& StageView::Spawn(const char* effect, int element, Spot spot) {
	const Prefab prefab(fmt::format("battle/{}_{}", effect, element));
	return prefab.Spawn(spot.isOnLayer ? layer->Object() : Object(), At(spot.place, BattleDepth::effects));
}

// A shot starts outside the layer, hence Seen for its origin. A target on the layer stays in the
// layer's coordinates, and the flight is given the layer to go with it. The caller still has to
// start the flight.
FlightEffect& StageView::Shoot(int element, Spot from, Spot to) {
	auto& flight = *Spawn("shot", element, Seen(from)).Get<FlightEffect>();
	if (to.isOnLayer) flight.layer = layer;
	return flight;
}

void StageView::Fly(int element, Spot from, Spot to, float seconds) {
	Shoot(element, from, to).Fly({to.place.x, -to.place.y}, seconds);
}

// An enemy's shot is a heavy one.
void StageView::FlyAside(int element, Spot from, Spot to, float seconds) {
	// Scaled before it starts, which is why this doesn't go through Fly.
	FlightEffect& shot = Shoot(element, from, to);
	constexpr float heavy = 1.5f;
	shot.Object().SetLocalScale(Vec3(heavy));
	ScaleEmitters(*shot.trail->Object().Parent(), heavy, heavy); // what it leaves behind doesn't grow with it
	shot.FlyAside({to.place.x, -to.place.y}, seconds);
}

void StageView::MemberCharged(const PlayerMonsterInstance& member, int element, Vec2 centre) {
	Fly(element, PlaceOnBoard(centre), MemberPlace(*battle, member), chargeSeconds);
}

void StageView::RecoveryCharged(float, int element, Vec2 centre) {
	Fly(element, PlaceOnBoard(centre), GetGaugeSidePoint(), chargeSeconds);
}

// A shot has one of three origins: another enemy, whose shot is heavy and goes aside; the
// attacking member; or, with neither, the side of the gauge. Without a view of the target there
// isn't even a sound.
void StageView::TeamShot(const ShotAtEnemy& shot) {
	const auto target = Find(&shot.enemy), shooter = Find(shot.from);
	if (!target) return;
	PlayBattleSound("shot");
	const Spot goal = SpotOf(*target);
	if (shooter) return FlyAside(shot.hit.element, SpotOf(*shooter), goal, shot.seconds);
	const auto attacker = shot.hit.attacker;
	Fly(shot.hit.element, attacker ? MemberPlace(*battle, *attacker) : GetGaugeSidePoint(), goal,
		shot.seconds);
}

// What strikes all is seen where a shot of the volley comes down.
void StageView::EnemyHit(const HitOnEnemy& hit) {
	const auto view = Find(&hit.enemy);
	// Held back only if the enemy is in view, the hit came at the very moment the volley was
	// fired, and it asks for no effect of its own.
	if (!view || volleyStart != Time().Now() || hit.hit.showEffect) return Land(hit);
	// LandsAt counts from the volley's start, which is now, so it serves as the delay directly.
	// The hit is only a reference, so its parts are copied and put together again in the order of
	// its fields; the enemy is kept by address and has to exist until then.
	After(volley.LandsAt(SpotOf(*view).place.x),
		[this, enemy = &hit.enemy, own = hit.hit, shown = hit.shown, damage = hit.damage, first = hit.first] {
			Land({*enemy, own, shown, damage, first});
		});
}

void StageView::Land(const HitOnEnemy& hit) {
	// Looked up again, as the view may have gone while a hit was held back.
	const auto view = Find(&hit.enemy);
	if (!view) return;
	view->ShowHit(hit);
	// Without an effect, or if the view refuses another burst of this element, the hit shows its
	// result and makes a plain sound.
	if (!hit.hit.showEffect || !view->MayBurst(hit.hit.element)) return PlayBattleSound("hit");
	PlayBattleSound(fmt::format("clip_{}", hit.hit.element));
	const Vec2 middle = SpotOf(*view).place;
	// A square between 120 and 210 whatever the body's height: one of 300 still gets 210.
	const float size = std::clamp(view->Body().Size().y, 120.0f, 210.0f);
	const auto flash = [&](float size, float aside) {
		Effects::Cover(layer->Object(), hit.first ? "spark" : "burst", hit.hit.element,
			{middle.x - size / 2 + aside, middle.y - size / 2, size, size}, BattleDepth::effects);
	};
	flash(size, 0);
	if (!hit.first) return;
	camera->Shake(0.02f);
	constexpr float largeWidth = 3;
	if (hit.enemy.stats.unit->width < largeWidth) return;
	// Two flashes of half the size beside the first: with 210 they are 105 wide and stand 105 to
	// either side of the middle.
	for (const float side : {-1, 1}) flash(size / 2, side * size / 2);
}

void StageView::EnemyHealed(const EnemyInstance& enemy, float amount) {
	const auto view = Find(&enemy);
	if (!view) return;
	view->ShowHealing(amount);
	Spawn("burst", Element::heal, SpotOf(*view));
}

void StageView::EnemyActing(const EnemyInstance& enemy) {
	if (const auto view = Find(&enemy)) view->Body().Lunge();
}

void StageView::EnemyShot(const ShotAtTeam& shot) {
	const auto view = Find(&shot.enemy);
	if (!view) return;
	PlayBattleSound("shot");
	FlyAside(shot.element, SpotOf(*view), teamPlace, shot.seconds);
}

void StageView::TeamHit(float damage, const EnemyInstance*, int element) {
	Spawn("spark", element, teamPlace);
	// Damage counts as a negative change here; zero or more gives the spark without the shake.
	if (damage < 0) camera->Shake(0.05f);
}

// Who was well before the last enemies' blow, and hardly stands after it, is told so.
void StageView::TeamHpChanged(float change) {
	// The first enemy stands for what is shown at present, so the signs are redone only when the
	// ward has changed. The test for an empty list must come first, as front() needs an element.
	if (!enemies.empty() && AreAllWarded() != enemies.front()->isWarded) SignsChanged();
	const BattleTeam& team = battle->team;
	const bool isLast = battle->rules.waveIndex == battle->rules.waveCount;
	// Strength before the blow is hp - change. With 1000 at the most, a change of -500 that leaves
	// 80 qualifies: 580 was above half and 80 is below a tenth. A team at zero gets no such
	// notice.
	const bool isClose = team.hp > 0 && team.hp < 0.1f * team.maxHp && team.hp - change > 0.5f * team.maxHp;
	if (isLast && isClose) Banners::ShowNotice(*banners, GameText::Get("battle_close_call"));
}

void StageView::TeamDodged() {
	constexpr float seconds = 0.75f, rise = 40;
	Spawn("guard", Element::none, teamPlace);
	auto& label = PopWord(Object(), GameText::Get("battle_miss"), {gaugePlace, BattleDepth::labels},
		{.size = 44, .shadow = true}, seconds / 2);
	// Object y runs upwards, so the goal lies 40 above the start: from -700 to -660 for a gauge at
	// 700.
	Tween(label.Object()).MoveY(rise - gaugePlace.y, seconds).Ease(Ease::OutCubic);
}

// --- What the enemies leave

void StageView::CoinsChanged() {
	header->ShowCoins(battle->rules.coinTotal);
	header->ShowDrops(battle->rules.dropCount);
}

void StageView::DropSpawned(const FieldDrop& drop) {
	// waveIndex counts from 1, the list from 0.
	const auto& wave = battle->setup.waves[battle->rules.waveIndex - 1];
	// Taken from the set-up of the wave, so the place doesn't depend on the enemy's view.
	const float x = PlaceInRow(drop.enemySlot, wave[drop.enemySlot]).centre;
	// A battle that is being resumed shows its drops without the pause. The drop is copied for the
	// delayed call.
	After(battle->state.resumePending ? 0 : dropDelay, [this, drop, x] {
		auto& token = AddPart(Object(), "drop", x, enemyGround, dropDepth).Add<DropToken>();
		token.Build(drop);
		drops.push_back(token);
		PlayBattleSound("drop");
	});
}

void StageView::DropCollected(const FieldDrop& drop) {
	const auto slotOf = [](const auto& token) { return token->EnemySlot(); };
	// A token is known by the slot of the enemy that left it. If there is none, nothing happens;
	// otherwise Collect has to come before erase, which ends the iterator.
	const auto token = std::ranges::find(drops, drop.enemySlot, slotOf);
	if (token == drops.end()) return;
	(*token)->Collect();
	drops.erase(token);
}
