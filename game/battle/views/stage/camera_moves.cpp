#include "game/battle/views/stage/camera_moves.h"

#include "engine/engine.h"

#include <cmath>
#include <numbers>

void CameraMoves::Start() { home = cameras->rig->LocalPosition(); }

void CameraMoves::Shake(float reach) {
	constexpr float seconds = 0.6f;
	const auto shake = [=, this](float left) {
		Random& random = Engine::Get().random;
		const Vec3 off{random.Range(-1.0f, 1.0f), random.Range(-1.0f, 1.0f), 0};
		cameras->rig->SetLocalPosition(home + off * reach * left);
	};
	StopTweens(cameras->rig);
	Tween(cameras->rig).Value(1, 0, seconds, shake);
}

void CameraMoves::Walk(float seconds) {
	constexpr float steps = 4, height = 0.07f;
	const auto step = [this](float share) {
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
}
