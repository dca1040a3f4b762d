#include "game/road/team_parade.h"

#include "engine/tween.h"
#include "game/net/game_server.h"
#include "game/ui/effects/motions.h"
#include "game/ui/monster_picture.h"
#include "game/ui/ui_parts.h"

void AddTeamParade(GameObject& parent, float ground, float z) {
	const PlayerState& player = GameServer::Player();
	std::vector<CardPtr> team = player.ActiveTeam().Cards();
	if (const CardPtr helper = player.support ? player.support->FeaturedCard() : nullptr)
		team.push_back(helper);

	constexpr float size = 118;
	const float step = screenSize.x / float(team.size() + 1);
	for (std::size_t i = 0; i < team.size(); ++i) {
		Sprite& hero = AddMonster(parent, step * float(i + 1), ground, z - float(i), size, team[i]->id);
		hero.anchor = Anchor::Lower;
		const float hop = 0.28f + 0.03f * float(i % 3);
		Tween(hero.Object())
			.MoveY(26 - ground, hop)
			.Ease(Ease::OutCubic)
			.Delay(0.1f * float(i))
			.Repeat(Repeat::BackAndForth);
		Motion::LookAround(hero.Object(), 2 + 0.7f * float(i));
	}
}
