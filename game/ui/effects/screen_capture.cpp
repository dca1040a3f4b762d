/*
 * Decodes a screenshot, shows it on a sprite with a camera of its own, and lets GroupFader fade
 * both.
 */
#include "game/ui/effects/screen_capture.h"

#include "engine/camera.h"
#include "engine/engine.h"
#include "engine/texture.h"
#include "game/ui/effects/group_fader.h"
#include "game/ui/game_util.h"

void FreezeScreen(float seconds) {
	auto picture = DecodeImage(Engine::Get().Screenshot());
	if (!picture) return;            // nothing can be seen
	constexpr float farAway = 20000; // no other camera looks there
	GameObject& still = GameObject::Create("still picture");
	still.SetLocalPosition({farAway, 0, 0});
	auto& eye = still.Add<Camera>();
	eye.SetOrthographic(screenSize.y / 2);
	// The sprite sits on the camera's own object, at depth 0, so the near plane has to lie behind
	// it.
	eye.nearPlane = -1;
	eye.farPlane = 1;
	eye.order = 1000;
	auto& sprite = still.Add<Sprite>();
	sprite.Show(std::make_shared<Texture>(std::move(*picture)));
	GameUtil::FitSpriteToCamera(eye, sprite);
	GroupFader::FadeAway(still, seconds);
}
