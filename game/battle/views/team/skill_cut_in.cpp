/*
 * Stages three kinds of announcement with timed tweens on temporary objects. ShowSkillCutIn sends
 * a skill's name across the field, together with the monster on a band if it has a special model.
 * ShowPackCutIn stacks panels of the team and then reveals the caller, and ShowAlone reveals one
 * monster and can shatter it. None of them waits: they set up their delays and return, so the
 * steps fit together only through shared lengths such as enter, leave and packSeconds.
 */
#include "game/battle/views/team/skill_cut_in.h"

#include "engine/engine.h"
#include "engine/texture.h"
#include "engine/tween.h"
#include "game/battle/rules/battle.h"
#include "game/battle/rules/element.h"
#include "game/battle/views/battle_layout.h"
#include "game/battle/views/stage/banners.h"
#include "game/net/monster.h"
#include "game/ui/effects/colour_grid.h"
#include "game/ui/effects/courses.h"
#include "game/ui/effects/effect_table.h"
#include "game/ui/effects/group_fader.h"
#include "game/ui/effects/motions.h"
#include "game/ui/effects/shards.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <fmt/format.h>

namespace {

constexpr float enter = 0.18f, leave = 0.2f, readSeconds = 0.45f;
constexpr Vec2 bandPlace{screenSize.x / 2, 400};
constexpr float nameY = 32;         // above the enemies: what it does to them is seen
constexpr float packSeconds = 1.8f; // as long as the battle waits for it

// Comes in from the right, drifts on while it is read, and leaves to the left.
void PassThrough(GameObject& object, float delay, float stay, float drift = 0) {
	const Vec3 place = object.LocalPosition();
	// It waits a whole screen width to the right of its place until the delay is over.
	object.SetLocalPosition(place + Vec3(screenSize.x, 0, 0));
	Tween(object).MoveX(place.x, enter).Ease(Ease::OutCubic).Delay(delay);
	// The three legs follow one another by their delays alone: with delay 0 and stay 1 it is in at
	// 0.18, drifts until 1.18 and is gone at 1.38.
	Tween(object).MoveX(place.x - drift, stay).Ease(Ease::Linear).Delay(delay + enter);
	Tween(object).MoveX(place.x - screenSize.x, leave).Ease(Ease::InCubic).Delay(delay + enter + stay);
	Destroy(object, delay + enter + stay + leave);
}

// Slanting, and brightest in its middle.
void AddBand(GameObject& parent, Colour colour) {
	// The band is a fifth wider than the screen, so that its slanted ends stay outside.
	constexpr float right = screenSize.x * 0.6f, half = 165, slant = 5.4f;
	const Colour edge = colour * Colour(0.25f, 0.25f, 0.35f, 1),
				 middle = colour * Colour(0.8f, 0.8f, 0.9f, 1);
	const auto colourAt = [=](Vec2 corner) { return corner.y == 0 ? middle : edge; };
	auto& band = AddColourGrid(parent, {-right, right}, {-half, 0, half}, 0, colourAt);
	band.Object().SetLocalAngles({0, 0, slant});
}

void AddStreaks(GameObject& parent) {
	constexpr int count = 14;
	constexpr float reach = 480;
	Random& random = Engine::Get().random;
	// A speed and a delay of its own keep each streak out of step with the others. The runs repeat
	// without end, so the streaks last as long as their parent.
	for (int i = 0; i < count; ++i) {
		const float y = (float(i) - count / 2.0f) * 20;
		Sprite& streak = AddSprite(parent, Look::shapes, "streak", reach, y, -1);
		streak.scale = {-random.Range(3.0f, 7.0f), random.Range(0.4f, 1.2f)};
		streak.colour.a = 0.45f;
		Tween(streak.Object())
			.MoveX(-reach, random.Range(0.25f, 0.6f))
			.Ease(Ease::Linear)
			.Delay(random.Range(0.0f, 0.4f))
			.Repeat(Repeat::Restart);
	}
}

Sprite& AddFigure(GameObject& parent, const PlayerMonsterInstance& member, Vec2 place, float z) {
	auto& monster = AddPart(parent, "monster", place.x, place.y, z).Add<Sprite>();
	monster.Show(
		Engine::Get().resources.Load<Texture>(fmt::format("pictures/monster_{}", member.stats.monsterId)));
	return monster;
}

// It runs through a band in the colour of its element, which opens across the darkened screen.
void ShowMonster(GameObject& view, const PlayerMonsterInstance& member, float delay, float stay) {
	// The moment at which veil, band and monster all begin to leave.
	const float end = delay + enter + stay;
	Sprite& veil = AddWhite(
		view, {0, 0, screenSize.x, screenSize.y}, BattleDepth::banners - 20, {0.05f, 0.04f, 0.1f, 0});
	Tween(veil.Object()).Fade(0.6f, enter).Delay(delay);
	Tween(veil.Object()).Fade(0, leave).Delay(end);
	Destroy(veil.Object(), end + leave);

	GameObject& band = AddPart(view, "band", bandPlace.x, bandPlace.y, BattleDepth::banners - 25);
	AddBand(band, Element::colours[member.stats.element]);
	AddStreaks(band);
	// Flat at first, so that nothing of the band shows before it opens.
	band.SetLocalScale({1, 0, 1});
	Tween(band).Scale(1, enter).Ease(Ease::OutCubic).Delay(delay);
	Tween(band).Scale({1, 0, 1}, leave).Ease(Ease::InCubic).Delay(end);
	Destroy(band, end + leave);

	auto& monster = AddFigure(view, member, bandPlace + Vec2(60, 0), BattleDepth::banners - 30);
	monster.scale = Vec2(1.6f);
	// It comes 0.08 later and stays 0.08 shorter, so it still leaves with the band: delay + 0.08 +
	// enter + stay - 0.08 is end.
	PassThrough(monster.Object(), delay + 0.08f, stay - 0.08f, 90);
}

// Out of the dark into the light of its element, while that bursts around it.
Sprite& Reveal(GameObject& parent, const PlayerMonsterInstance& member, Vec2 place, float z) {
	constexpr float seconds = 0.45f, reach = 210;
	constexpr int bursts = 6, fountains = 3;
	const Colour colour = Element::colours[member.stats.element];
	auto& monster = AddFigure(parent, member, place, z);
	monster.scale = Vec2(2);
	// The sprite's own scale of 2 stays, and only the object's shrinks: the picture appears at
	// three times its size and settles at twice.
	monster.Object().SetLocalScale(Vec3(1.5f));
	Tween(monster.Object()).Scale(1, 0.3f).Ease(Ease::OutBack);
	monster.colour = {0.05f, 0.05f, 0.05f, 1};
	Motion::Tint(monster, Colour(1), seconds, 0);
	for (int i = 0; i < fountains; ++i)
		PlayEffect(
			"fountain", parent, {place.x + 130 * float(i - 1), place.y + reach, z - 0.5f}, colour, 0.9f);
	ScatterEffect("burst", parent, {place.x - reach, place.y - reach, 2 * reach, 2 * reach}, z + 0.5f, bursts,
		0.1f * bursts, {colour, Colour(1)}, 0.5f);
	return monster;
}

// From one side or the other; the monster drifts on while the panel stands.
void AddPackPanel(GameObject& pack, const PlayerMonsterInstance& member, int index, float height) {
	constexpr float slide = 0.22f, step = 0.07f, half = screenSize.x / 2, edge = 5;
	const float side = index % 2 ? -1 : 1;
	// It starts a screen width away from its final place, to the right for even numbers and to the
	// left for odd ones. Of five panels the second is centred at 0.3 of the screen's height.
	GameObject& panel =
		AddPart(pack, "panel", half + side * screenSize.x, (float(index) + 0.5f) * height, -1);
	// The monster is fitted to 1.7 times the panel's height and would reach over the neighbours
	// without this.
	panel.Add<ClipArea>().area = {-half, -height / 2, screenSize.x, height};
	const Colour colour = Element::colours[member.stats.element];
	AddColourGrid(panel, {-half, 0, half}, {-height / 2, height / 2}, 0, [&](Vec2 corner) {
		return colour * (corner.x == 0 ? Colour(0.85f, 0.85f, 0.95f, 1) : Colour(0.3f, 0.3f, 0.42f, 1));
	});
	for (const float y : {-height / 2, height / 2 - edge})
		AddWhite(panel, {-half, y, screenSize.x, edge}, -2, {1, 1, 1, 0.9f});
	auto& monster = AddFigure(panel, member, {side * 90, 24}, -1);
	monster.FitTo({0, height * 1.7f});
	Tween(monster.Object()).MoveX(side * 40, packSeconds).Ease(Ease::Linear);
	// The fifth panel sets off at 0.28 and stands at 0.5 seconds, well before the caller comes at
	// 0.85.
	Tween(panel).MoveX(half, slide).Ease(Ease::OutCubic).Delay(step * float(index));
}

} // namespace

void ShowPackCutIn(GameObject& view, const Battle& battle, const PlayerMonsterInstance* caller) {
	constexpr float callerComes = 0.85f;
	const auto& members = battle.rules.members;
	const int count = std::min(int(members.size()), 5);
	GameObject& pack = AddPart(view, "pack", 0, 0, BattleDepth::banners - 20);
	// The panels share the full height, so fewer members get higher ones; members after the fifth
	// get none.
	for (int i = 0; i < count; ++i) AddPackPanel(pack, *members[i], i, screenSize.y / float(count));
	Destroy(pack, packSeconds);

	// This runs 0.85 seconds after the function has returned, so the caller must still exist then.
	// The pack itself stands until 1.8.
	pack.Add<GroupFader>().After(callerComes, [&pack, caller] {
		const Vec2 middle = screenSize / 2.0f;
		Sprite& flash = AddWhite(pack, {0, 0, screenSize.x, screenSize.y}, -20, {1, 1, 1, 0.9f});
		Tween(flash.Object()).Fade(0, 0.35f);
		AddWhite(pack, {0, 0, screenSize.x, screenSize.y}, -10, {0.05f, 0.04f, 0.1f, 0.55f});
		if (!caller) return;
		GameObject& band = AddPart(pack, "band", middle.x, middle.y, -12);
		AddBand(band, Element::colours[caller->stats.element]);
		AddStreaks(band);
		Reveal(pack, *caller, middle, -14);
	});
	// The fade starts at 1.6 seconds and is through just as the pack is destroyed.
	pack.Get<GroupFader>()->After(packSeconds - leave, [&pack] { pack.Get<GroupFader>()->FadeOut(leave); });
}

void ShowAlone(GameObject& view, const PlayerMonsterInstance& member, bool shatters) {
	constexpr float stand = 1.25f;
	const Vec2 middle = screenSize / 2.0f;
	GameObject& root = AddPart(view, "alone", 0, 0, BattleDepth::banners - 20);
	AddWhite(root, {0, 0, screenSize.x, screenSize.y}, 0, {0.05f, 0.04f, 0.1f, 0.6f});
	Sprite& monster = Reveal(root, member, middle, -14);
	Motion::Hover(monster.Object(), 14, 60);
	auto& shards = AddPart(root, "shards", 0, 0, -15).Add<Shards>();
	auto& fader = root.Add<GroupFader>();
	// The two values are copied because the parameters are gone when this runs. The references
	// lead to objects under root, which stands until 1.8 seconds.
	fader.After(stand, [&, shatters, colour = Element::colours[member.stats.element]] {
		if (shatters) {
			// The pieces are made from the monster's sprite before it is hidden, and take its
			// place.
			shards.Break(monster, {.cut = {5, 5, 0.45f}, .gravity = 900, .seconds = 0.9f});
			monster.SetEnabled(false);
			PlayEffect("burst", root, {screenSize.x / 2, screenSize.y / 2, -16}, colour);
		}
		// Only 0.55 seconds are left here, so the shards, set to last 0.9, fade while they still
		// fly.
		fader.FadeOut(packSeconds - stand);
	});
	Destroy(root, packSeconds);
}

void ShowSkillCutIn(GameObject& view, const PlayerMonsterInstance& member, int skillId, float seconds) {
	const float delay = member.specialModel ? 0.4f : 0;
	// With a special model all is over after exactly `seconds`: 2 gives 0.4 + 0.18 + 1.22 + 0.2.
	// It has to be more than 0.86, or the monster's stay is no longer positive. Otherwise the name
	// begins to leave 0.45 after `seconds` and is gone 0.2 later.
	const float stay = member.specialModel ? seconds - delay - enter - leave : readSeconds + seconds - enter;
	if (member.specialModel) ShowMonster(view, member, delay, stay);

	const float y = member.specialModel ? bandPlace.y + 150 : nameY;
	GameObject& name = AddPart(view, "skill name", screenSize.x / 2, y, BattleDepth::banners - 40);
	auto& label = AddLabel(name, "", 0, 0, -1, {.size = Look::title, .shadow = true});
	label.SetText(NormalSkill(skillId).Name());
	Banners::AddRibbonBehind(label);
	PassThrough(name, delay, stay);
}
