/*
 * Puts the object at a random one of its places, sizes it by its height there and runs an endless
 * tween that chooses the frame picture. Its alpha starts at 0 and is changed by FadeIn and FadeOut
 * alone, which run beside the frame tween.
 */
#include "game/ui/widgets/animated_badge.h"

#include "engine/engine.h"
#include "engine/tween.h"
#include "game/net/game_server.h"

#include <algorithm>
#include <cmath>

void AnimatedBadge::ShowAtRandomPlace() {
	StopTweens(Object());
	SetActive(!places.empty());
	if (places.empty()) return;
	const auto& [at, scale] = Engine::Get().random.PickAnyElement(places);
	// A place at y 300 gets 0.7 and one at y 975 gets 1.
	const float nearness = 0.7f + (at.y - 300) / 2250; // what is higher up is farther away
	Object().SetLocalPosition({at.x, -at.y, depth});
	Object().SetLocalScale({scale * nearness, 1});

	const auto& profile = GameServer::Player().profile;
	const bool hasNews = profile && (profile->user.news1 || profile->user.news2 || profile->user.news3);
	companion->SetEnabled(hasNews);
	mark->SetActive(hasNews);
	SetAlpha(0);
	Tween(Object()).Value(0, 1, 0.8f, [this](float share) { ShowFrame(share); }).Repeat(Repeat::BackAndForth);
}

void AnimatedBadge::ShowFrame(float share) {
	const std::size_t count = frameNames.size();
	// The share can reach 1, which would point past the end: with 4 names 0.5 gives 2, and 1 gives
	// 4, cut to 3.
	const std::string& name = frameNames[std::min(std::size_t(share * float(count)), count - 1)];
	frame->Show(name);
	companion->Show(name + "_letter");
}

void AnimatedBadge::SetAlpha(float alpha) {
	for (Renderer* part : Object().GetInTree<Renderer>()) TintOf(*part).a = alpha;
}

void AnimatedBadge::Fade(float from, float to, float seconds) {
	Tween(Object()).Value(from, to, seconds, [this](float alpha) { SetAlpha(alpha); });
}

void AnimatedBadge::FadeIn(float seconds) { Fade(0, 1, seconds); }

void AnimatedBadge::FadeOut(float seconds) { Fade(1, 0, seconds); }
