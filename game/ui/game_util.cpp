#include "game/ui/game_util.h"

#include "engine/engine.h"

#include <algorithm>
#include <fmt/format.h>

std::string GameUtil::MusicPath(int id, bool fromBundle) {
	return fmt::format("{}{}", fromBundle ? "bgm_" : "music/", id);
}

std::string GameUtil::SePath(int id, bool fromBundle) {
	return fmt::format("{}{}", fromBundle ? "se_" : "effects/", id);
}

Sprite& GameUtil::FitSpriteToCamera(
	const Camera& camera, std::shared_ptr<Texture> picture, Ref<GameObject> parent) {
	const float depth = camera.nearPlane;
	const Vec3 lower = camera.ScreenToWorld({0, 0, depth}),
			   upper = camera.ScreenToWorld(Vec3(screenSize, depth));
	const Vec2 view = glm::abs(Vec2(upper - lower));

	GameObject& object = GameObject::Create("picture", parent);
	auto& sprite = object.Add<Sprite>();
	sprite.Show(std::move(picture));
	const Vec2 fit = view / sprite.Size();
	sprite.scale = Vec2(std::max(fit.x, fit.y));
	return sprite;
}
