/*
 * Turns a battle effect, known by its name, into flights, prefabs, sounds and camera shakes.
 * ShowEffect is the way in: effects that need more than one prefab have a branch or a method of
 * their own and return early, and the rest are looked up in the table of plain ones. SpotOf
 * decides where an effect belongs and whether that place is in the layer's coordinates.
 * SkillStarted has to come before StrikeAll, which passes the stored skill id on to the volley.
 * StrikeAll in turn leaves behind the volley and its start time, by which hits are later held back
 * until their shot lands.
 */
#include "engine/engine.h"
#include "game/battle/rules/battle.h"
#include "game/battle/rules/enemy_attribute.h"
#include "game/battle/rules/skill.h"
#include "game/battle/views/battle_layout.h"
#include "game/battle/views/battle_sound.h"
#include "game/battle/views/member_place.h"
#include "game/battle/views/stage/banners.h"
#include "game/battle/views/stage/camera_moves.h"
#include "game/battle/views/stage/effects.h"
#include "game/battle/views/stage/enemy_view.h"
#include "game/battle/views/stage/flight_effect.h"
#include "game/battle/views/stage/stage_header.h"
#include "game/battle/views/stage/stage_view.h"
#include "game/core/game_text.h"
#include "game/ui/effects/effect_table.h"
#include "game/ui/effects/ribbon.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <fmt/format.h>
#include <stdexcept>

// What skills, statuses and attributes show by name.

namespace {

using namespace BattleLayout;

constexpr float flightSeconds = 0.4f;
constexpr Vec2 teamPlace{screenSize.x / 2, memberTop + memberSize / 2};
constexpr Vec2 gaugePlace{screenSize.x / 2, teamGauge.y + teamGauge.height / 2};
// Where an effect goes that names neither an enemy in view, nor a member, nor a cell.
constexpr Vec2 stagePlace{screenSize.x / 2, enemyGround * 0.6f};
// Element numbers end up in prefab names: a flight with moon spawns battle/shot_5.
constexpr int fire = 2, sun = 4, moon = 5;

// Those that are one prefab where they belong.
constexpr struct Plain {
	std::string_view name;
	const char* prefab;
	int element = -1; // the effect's own
} plain[] = {{"gemBurst", "burst"}, {"rise", "flash"}, {"revive", "flash", Element::heal},
	{"shield", "guard"}, {"shieldBreak", "shatter"}, {"waitingStreak", "gather"}, {"show", "spark"},
	{"strangeBoard", "gather", moon}, {"stance", "gather"}};

} // namespace

void StageView::PlaySound(std::string_view name) { PlayBattleSound(name); }

// The spot is worked out once, before the name is looked at, since nearly all branches start or
// end there.
void StageView::ShowEffect(const BattleEffect& effect) {
	const std::string_view name = effect.name;
	const Spot spot = SpotOf(effect);
	if (name == "turnsLeft") return header->ShowTurnsLeft(int(effect.amount));
	if (name == "limit") {
		// What is left of the team's strength burns down with the time.
		Fly(fire, Vec2(teamGauge.x + teamGauge.width, gaugePlace.y), GetGaugeSidePoint(), 2 * flightSeconds);
		return Banners::ShowNotice(*banners, GameText::Get("battle_limit"));
	}
	if (name == "strikeAll") return StrikeAll(effect.element);
	if (name == "enemyAction") return ShowActionOf(effect);
	if (name == "absorb") return Absorb(effect);
	if (name == "deathStrike") return StrikeFromDeath(effect);
	// Something is taken from the robbed member, or from the whole team if none is named. A heavy
	// shot goes out for 0.4 s; for a drain, a second flight starts back just as the first arrives,
	// so the whole takes 0.8 s. The delayed call copies both places because the locals are gone by
	// then.
	if (name == "drain" || name == "bind") {
		const Vec2 robbed = effect.member ? MemberPlace(*battle, *effect.member) : teamPlace;
		if (name == "drain") After(flightSeconds, [=, this] { Fly(sun, robbed, spot, flightSeconds); });
		return FlyAside(moon, spot, robbed, flightSeconds);
	}
	if (name == "charge")
		return FlyAside(
			sun, spot, effect.member ? MemberPlace(*battle, *effect.member) : teamPlace, effect.seconds);
	if (name == "feast") return Fly(moon, GetGaugeSidePoint(), spot, effect.seconds);
	if (name == "leech" || name == "heal")
		return Fly(Element::heal, spot, GetGaugeSidePoint(), effect.seconds);
	if (name == "sacrifice") return Sacrifice(effect);
	// No return here: the tie is drawn in addition, and the name then goes on to its row in the
	// table for the flash.
	if (name == "revive") TieToFallen(effect);
	if (name == "element") return ShowElementOf(effect);
	const auto known = std::ranges::find(plain, name, &Plain::name);
	// A name without a branch above or a row in the table ends here, so a new effect in the rules
	// needs one of the two.
	if (known == std::end(plain)) throw std::logic_error(fmt::format("no view knows the effect {}", name));
	const int element = known->element < 0 ? effect.element : known->element;
	// Without a cell the prefab appears once at the spot. With one it covers that cell, even if
	// the effect also names an enemy or a member, whom SpotOf would have preferred.
	if (effect.cell < 0) {
		Spawn(known->prefab, element, spot);
		return;
	}
	// The area reaches 0.2 of a cell beyond each edge: for column 2, row 1 it runs from 1.8 to 3.2
	// across and from 0.8 to 2.2 down.
	const Rect cells{
		PuzzleGem::ColumnOf(effect.cell) - 0.2f, PuzzleGem::RowOf(effect.cell) - 0.2f, 1.4f, 1.4f};
	Effects::Cover(
		Object(), known->prefab, element, Board(battle->board.rowCount).AreaOf(cells), BattleDepth::effects);
}

// An enemy without a view only loses its own movement; the gathering and the orbit are still shown
// at whatever spot SpotOf falls back to.
void StageView::ShowActionOf(const BattleEffect& effect) {
	if (const auto view = Find(effect.enemy)) {
		view->ShowAction();
		view->Body().Lunge();
	}
	const Spot spot = SpotOf(effect);
	Spawn("gather", effect.element, spot);
	PlayEffect("orbit", layer->Object(), {spot.place, BattleDepth::effects}, Effects::Tint(effect.element));
}

// The team's strength gathers in one of them, glows there and breaks out.
void StageView::Sacrifice(const BattleEffect& effect) {
	// Three equal parts in time: with 1.5 seconds the lights fly until 0.5, the glow gathers from
	// 0.5, and the flash and its sound come at 1.0. The lights start 200 to the left of the
	// gauge's middle, at it and 200 to the right. Delayed calls hold copies of element and spot,
	// not the effect itself.
	const int element = effect.member ? effect.member->stats.element : moon;
	const Spot spot = SpotOf(effect);
	const float third = effect.seconds / 3;
	constexpr int lights = 3;
	for (int i = 0; i < lights; ++i)
		Fly(moon, Vec2(gaugePlace.x + 200 * float(i - 1), gaugePlace.y), spot, third);
	After(third, [=, this] { Spawn("gather", element, spot); });
	After(2 * third, [=, this] {
		PlayBattleSound(fmt::format("clip_{}", element));
		Spawn("flash", element, spot);
	});
}

// Whoever brings another one back reaches out for it.
void StageView::TieToFallen(const BattleEffect& effect) {
	constexpr float seconds = 1.6f, width = 22;
	constexpr Colour love{1, 0.5f, 0.78f, 1};
	const auto view = Find(effect.enemy);
	const auto& attribute = effect.enemy ? effect.enemy->stats.attribute : nullptr;
	const auto twin = attribute ? Find(attribute->GetBonds().twin) : nullptr;
	// The bolt needs both ends in view and a twin that is still hidden, so it has to be drawn
	// before the twin is shown again. Otherwise the effect is left with its flash alone.
	if (!view || !twin || !twin->Enemy().isHidden) return;
	const Vec2 from = SpotOf(*view).place, to = SpotOf(*twin).place;
	Bolt::Strike(
		layer->Object(), {from, BattleDepth::effects}, {to, BattleDepth::effects}, love, seconds, width);
}

void StageView::ShowElementOf(const BattleEffect& effect) {
	const auto view = Find(effect.enemy);
	if (!view) return;
	constexpr float changeSeconds = 1;
	view->ShowElement(effect.element);
	const Spot spot = SpotOf(effect);
	Spawn("gather", effect.element, spot);
	// The view has already changed its element by now; the burst follows a second later. The
	// element is copied, as the effect is only a reference and may not last that long.
	After(changeSeconds, [this, spot, element = effect.element] { Spawn("burst", element, spot); });
}

// Gems fly up from the board into its mouth.
void StageView::Absorb(const BattleEffect& effect) {
	// Flight times grow from 0.3 to 0.5 s in steps of 0.05, so the gems set off together but
	// arrive one by one. Their starting points alternate between the first two rows.
	constexpr int gems = 5;
	for (int i = 0; i < gems; ++i)
		Fly(effect.element, PlaceOnBoard({float(i) + 0.5f, float(i % 2)}), SpotOf(effect),
			0.3f + 0.05f * float(i));
	ShowActionOf(effect);
}

// With all it has left, while time stands almost still.
void StageView::StrikeFromDeath(const BattleEffect& effect) {
	const Spot spot = SpotOf(effect);
	if (const auto view = Find(effect.enemy)) view->Body().Shatter();
	PlayBattleSound("burst");
	Spawn("flash", effect.element, spot);
	// Shoot only creates the shot, which leaves room to enlarge it before the flight starts. The
	// target's y is negated because the layout counts downwards and object positions upwards.
	FlightEffect& shot = Shoot(effect.element, spot, teamPlace);
	shot.Object().SetLocalScale(Vec3(3));
	shot.Fly({teamPlace.x, -teamPlace.y}, flightSeconds);
	camera->Shake(0.08f);
}

// Kept for StrikeAll, where the id chooses the pattern of the volley.
void StageView::SkillStarted(const PlayerMonsterInstance&, const ActiveSkill& used, float) {
	skill = used.id;
}

// The start time serves as a mark: EnemyHit treats a hit as part of this volley only if it arrives
// at exactly the same Time().Now().
void StageView::StrikeAll(int element) {
	volleyStart = Time().Now();
	volley = Volley::Fire(layer->Object(), element, skill);
	camera->Shake(0.05f);
}

// The first match wins: an enemy with a view, then a member, then a cell, then the middle of the
// stage. An enemy whose view is gone therefore falls through to the others. Only the enemy's spot
// is surely in the layer's coordinates.
StageView::Spot StageView::SpotOf(const BattleEffect& effect) const {
	if (const auto view = Find(effect.enemy)) return SpotOf(*view);
	if (effect.member) return MemberPlace(*battle, *effect.member);
	if (effect.cell >= 0)
		return PlaceOnBoard({PuzzleGem::ColumnOf(effect.cell), PuzzleGem::RowOf(effect.cell)});
	return stagePlace;
}
