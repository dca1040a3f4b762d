/*
 * Moves the enemies' camera by tweens. Shake acts on the rig while Walk and Ride place the view's
 * object locally, so a shake can go along with either.
 */
#include "game/battle/views/stage/camera_moves.h"

#include "engine/engine.h"
#include "game/ui/effects/shake_effect.h"

#include <cmath>
#include <numbers>

void CameraMoves::Shake(float reach) { ShakeEffect::Begin(*cameras->rig, reach, 10, 0.6f); }

void CameraMoves::Walk(float seconds, bool hurries) {
	constexpr float height = 0.07f;
	const auto step = [this, steps = hurries ? 7.0f : 4.0f](float share) {
		// 0 at both ends and 1 halfway, so the bobbing swells and dies away with the view back at
		// its origin.
		const float pace = 4 * share * (1 - share);
		const float up = std::abs(std::sin(share * steps * std::numbers::pi_v<float>));
		cameras->view->Object().SetLocalPosition({0, height * up * pace, 0});
	};
	Tween(cameras->view->Object()).Value(0, 1, seconds, step);
}

void CameraMoves::Ride(float seconds) {
	GameObject& camera = cameras->view->Object();
	camera.SetLocalPosition({0, -0.35f, 2.4f});
	Tween(camera).MoveLocal({0, 0, 0}, seconds).Ease(Ease::OutCubic);
	// Meanwhile the enemy itself stands nearer to it, and looms before its landscape.
	const auto loom = [&frame = *cameras->enemies->Get<BattleViewFrame>()](float nearer) {
		// Restored at each step, so that the depth counts from the initial frame and doesn't add
		// up.
		frame.RestoreInitialFrame();
		frame.AddViewDepth(-nearer);
	};
	Tween(*cameras->enemies).Value(0.9f, 0, seconds, loom).Ease(Ease::OutCubic);
}
