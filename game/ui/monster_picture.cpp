/*
 * Shows monsters by number, singly or as a team of up to three standing on shadows. AddTeam builds
 * on AddMonster, which leaves its sprite empty for a number of 0 or less, to be filled later by
 * ShowMonster.
 */
#include "game/ui/monster_picture.h"

#include "engine/texture.h"
#include "game/data/master.h"
#include "game/net/game_server.h"
#include "game/ui/texture_loader.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <array>
#include <fmt/format.h>

Sprite& AddMonster(GameObject& parent, float x, float y, float z, float size, int monster) {
	auto& sprite = AddPart(parent, "monster", x, y, z).Add<Sprite>();
	if (monster > 0) ShowMonster(sprite, monster, size);
	return sprite;
}

void ShowMonster(Sprite& sprite, int monster, float size) {
	const auto texture = TextureLoader::Get(fmt::format("monster_{}", monster));
	// Without a texture the sprite keeps what it showed before.
	if (!texture) return;
	sprite.Show(texture);
	sprite.FitTo(Vec2(size));
}

void AddTeam(GameObject& parent, float top, float end) {
	constexpr std::array<Vec3, 3> places{{{320, 0, 1}, {138, -16, 0.8f}, {502, -16, 0.8f}}}; // x, y, size
	std::vector<int> team;
	for (const CardPtr& card : GameServer::Player().ActiveTeam().Cards()) team.push_back(card->id);
	if (team.empty()) team.assign(master::firstTeam.begin(), master::firstTeam.end());
	// With 200 units between top and end, the middle monster gets 200 and those beside it 160.
	const float tallest = std::min(end - top, 230.0f);
	for (std::size_t i = 0; i < std::min(team.size(), places.size()); ++i) {
		const Vec3 place = places[i];
		Sprite& shadow = AddSprite(parent, Look::shapes, "dot", place.x, end + place.y - 6, 4);
		shadow.colour = {0, 0, 0, 0.4f};
		Sprite& body = AddMonster(parent, place.x, end + place.y, 3 - place.z, tallest * place.z, team[i]);
		body.anchor = Anchor::Lower;
		// Comes after the body, whose fitted width it needs.
		shadow.FitTo({0.7f * body.Size().x, 22 * place.z}, Fit::Stretch);
	}
}
