#include "game/ui/monster_picture.h"

#include "engine/texture.h"
#include "game/ui/texture_loader.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <fmt/format.h>

Sprite& AddMonster(GameObject& parent, float x, float y, float z, float size, int monster) {
	auto& sprite = AddPart(parent, "monster", x, y, z).Add<Sprite>();
	if (monster > 0) ShowMonster(sprite, monster, size);
	return sprite;
}

void ShowMonster(Sprite& sprite, int monster, float size) {
	const auto texture = TextureLoader::Get(fmt::format("monster_{}", monster));
	if (!texture) return;
	sprite.scale = Vec2(1);
	sprite.Show(texture);
	sprite.scale = Vec2(size / std::max(sprite.Size().x, sprite.Size().y));
}
