/*
 * Puts the player's team on the ground as a row of hopping, looking-about pictures. AddTeamParade
 * gathers the active team's cards, adds the helper's card at the end if there is one, and works
 * out a place and size for each. AddHero then builds one picture with its shadow and ties both to
 * a single tween.
 */
#include "game/road/team_parade.h"

#include "engine/tween.h"
#include "game/net/game_server.h"
#include "game/ui/effects/motions.h"
#include "game/ui/monster_picture.h"
#include "game/ui/ui_parts.h"

#include <algorithm>

namespace {

// One of them, with a shadow that shrinks while it is in the air.
void AddHero(GameObject& parent, Vec3 place, float size, int monster, int number, bool hops) {
	constexpr float height = 26;
	Sprite& shadow = AddSprite(parent, Look::shapes, "dot", place.x, place.y - 4, place.z + 0.5f);
	shadow.colour = {0, 0, 0, 0.45f};
	Sprite& hero = AddMonster(parent, place.x, place.y, place.z, size, monster);
	hero.anchor = Anchor::Lower;
	// The width is known only once the picture exists, so x is clamped here and both objects are
	// placed again by the steps below.
	constexpr float margin = 6;
	const float reach = hero.Size().x / 2 + margin; // nobody leaves the picture
	place.x = std::clamp(place.x, reach, screenSize.x - reach);
	shadow.Object().SetLocalPosition({place.x, 4 - place.y, place.z + 0.5f});
	shadow.FitTo({0.72f * hero.Size().x, 0.16f * size}, Fit::Stretch);

	// Three slightly different speeds, 0.28, 0.31 and 0.34, keep neighbours from hopping in step.
	const float hop = 0.28f + 0.03f * float(number % 3);
	const auto jump = [&hero, &shadow, place](float share) {
		hero.Object().SetLocalPosition({place.x, height * share - place.y, place.z});
		shadow.Object().SetLocalScale(Vec3(1 - 0.25f * share));
	};
	Motion::LookAround(hero.Object(), 2 + 0.7f * float(number));
	// Without hops the jump is applied once at 0, which still sets the clamped place.
	if (!hops) return jump(0);
	Tween(hero)
		.Value(0, 1, hop, jump)
		.Ease(Ease::OutCubic)
		.Delay(0.1f * float(number))
		.Repeat(Repeat::BackAndForth);
}

} // namespace

void AddTeamParade(GameObject& parent, float ground, float z, ParadeStyle style) {
	const PlayerState& player = GameServer::Player();
	std::vector<CardPtr> team = player.ActiveTeam().Cards();
	if (const CardPtr helper = player.support ? player.support->FeaturedCard() : nullptr)
		team.push_back(helper);

	const int count = int(team.size());
	const bool isLarge = style != ParadeStyle::Waiting;
	// For five waiting cards the step is a sixth of the width, so they stand at 1/6, 2/6, 3/6, 4/6
	// and 5/6 of it.
	const float step = screenSize.x / (float(count) + (isLarge ? 0.6f : 1));
	for (int i = 0; i < count; ++i) {
		const float x = screenSize.x / 2 + step * (float(i) - float(count - 1) / 2);
		const bool isBehind = isLarge && i % 2 == 0;
		const float size = !isLarge ? 118 : isBehind ? 156 : 182;
		// Each later one is 1 nearer than the one before; its shadow, 0.5 behind it, still falls
		// in front of its predecessor.
		const Vec3 place{x, isBehind ? ground - 84 : ground, z + (isBehind ? 20.0f : 0.0f) - float(i)};
		AddHero(parent, place, size, team[i]->id, i, style != ParadeStyle::Retreat);
	}
}
