#include "game/ui/framework/tutorial.h"

#include "engine/engine.h"
#include "engine/tween.h"
#include "game/core/local_settings.h"
#include "game/net/game_server.h"
#include "game/ui/look.h"

#include <algorithm>

namespace {

constexpr int lastGuidedStep = 50;
bool done = false;

} // namespace

bool ProgressStep::IsActive() {
	if (done) return false;
	const auto& profile = GameServer::Player().profile;
	const LocalSettings& settings = LocalSettings::Instance();
	if (settings.loginValue <= 1 || !profile || profile->userId == 1) return true;
	done = settings.tutorialStep > lastGuidedStep;
	return !done;
}

int ProgressStep::Get() { return std::min<int>(LocalSettings::Instance().tutorialStep, finished); }

void ProgressStep::Set(int step) { LocalSettings::Instance().tutorialStep = step; }

void ProgressStep::Advance() { Set(Get() + 1); }

void ProgressStep::Reset() {
	done = false;
	Set(0);
}

GuidePointer& GuidePointer::Create(Vec3 point) {
	Hide();
	current = Prefab("ui/pointer").Spawn<GuidePointer>(point);
	return *current;
}

void GuidePointer::Play() {
	const Vec3 place = Object().LocalPosition();
	Tween(Object()).MoveY(place.y - 16, 0.5f).Ease(Ease::InSine).Repeat(Repeat::BackAndForth);
}

void GuidePointer::Hide() {
	if (current) Destroy(current->Object());
	current = {};
}
