/*
 * Fits a sprite over everything a camera sees and builds the paths of sounds, which differ in
 * prefix between bundles and built-in resources: effect 7 is "se_7" or "effects/7".
 */
#include "game/ui/game_util.h"

#include <fmt/format.h>

void GameUtil::FitSpriteToCamera(const Camera& camera, Sprite& sprite) {
	const Vec3 middle = camera.ScreenToWorld(camera.ViewportToScreen({0.5f, 0.5f, 0}));
	sprite.FitTo(camera.SeenAt(0), Fit::Cover);
	// Only x and y follow the camera; the sprite's own depth stays.
	sprite.Object().SetPosition({middle.x, middle.y, sprite.Object().Position().z});
}

std::string GameUtil::MusicPath(int id, bool fromBundle) {
	return fmt::format("{}{}", fromBundle ? "bgm_" : "music/", id);
}

std::string GameUtil::SePath(int id, bool fromBundle) {
	return fmt::format("{}{}", fromBundle ? "se_" : "effects/", id);
}
