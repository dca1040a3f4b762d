/*
 * Shows a celebration whose looks, sound and timing come from a table with a row for each kind.
 * Show spawns the prefab, fills the labels and calls Open, which dims what lies behind, lowers the
 * music, takes the Back handler and starts PlayIntro. Touches count once the intro and its reading
 * time are over, while Back works from the start. Close shrinks everything, destroys the object
 * and then calls onClose. The effects share `foremost`, so that just the one opened last hands
 * music and Back handler back.
 */
#include "game/ui/effects/pop_effect.h"

#include "engine/engine.h"
#include "engine/tween.h"
#include "game/core/local_settings.h"
#include "game/ui/effects/effect_table.h"
#include "game/ui/effects/letters.h"
#include "game/ui/effects/motions.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/touch_router.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/texture_loader.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <array>
#include <fmt/format.h>

namespace {

// A part grows to its size with an overshoot.
struct Pop {
	float size, seconds, delay;
};

// A light that breathes.
struct Glow {
	float from, to, seconds;
};

// The rows must stand in the order of PopEffect::Kind, because Open and PlayIntro use the kind as
// the index.
struct Celebration {
	const char* picture;
	float scale;
	int sound;
	const char* effect; // of its opening
	Pop shown, text;    // the picture, the words
	Glow disc, rays;
	Vec2 drift; // of the picture, to and fro
	float driftSeconds;
};

// By kind. A new card shows itself.
constexpr std::array<Celebration, 6> celebrations{{
	{"star", 4, SoundId::LevelUp, "confetti", {1, 0.4f, 0.4f}, {1, 0.35f, 0.1f}, {0.6f, 0, 0.8f},
		{0.45f, 0, 0.8f}, {0, 8}, 1.2f},
	{"diamond", 3, SoundId::Reveal, "burst", {1, 0.35f, 0.1f}, {1, 0.4f, 0.4f}, {0.5f, 0, 0.8f},
		{0.35f, 0.1f, 1.1f}, {3, 8}, 4},
	{"badge_2", 3, SoundId::Reveal, "confetti", {1.2f, 0.4f, 0.2f}, {1, 0.35f, 0.4f}, {1, 0.5f, 0.8f},
		{0.35f, 0.2f, 0.8f}, {1.5f, 5}, 2.5f},
	{"new", 1, SoundId::NewCard, "fountain", {1, 0.4f, 0.4f}, {1, 0.4f, 0.1f}, {0.8f, 0, 0.8f},
		{0.4f, 0.1f, 1.3f}, {0, 5}, 5},
	{"badge_5", 3, SoundId::Maximum, "whirl", {1, 0.4f, 0.2f}, {1, 0.4f, 0.2f}, {0, 0.25f, 0.8f},
		{0.35f, 0.1f, 0.8f}, {0, 10}, 3},
	{"badge_drops", 3, SoundId::Reveal, "ring", {1, 0.4f, 0.4f}, {1, 0.4f, 0.1f}, {0.7f, 0.2f, 0.7f},
		{0.3f, 0, 1.5f}, {0, 0}, 1},
}};

constexpr float closeSeconds = 0.2f, dimness = 0.86f, musicBelow = 0.35f;

const PopEffect* foremost = nullptr; // whose music and Back key it is

void Grow(GameObject& part, const Pop& pop) {
	// This is the object's scale; the sprite's own `scale`, which Open sets to fit the picture,
	// stays as it is.
	part.SetLocalScale({0, 0, 1});
	Tween(part).Scale(Vec3(pop.size), pop.seconds).Delay(pop.delay).Ease(Ease::OutBack);
}

} // namespace

PopEffect& PopEffect::Show(
	GameObject& parent, Kind kind, std::string title, std::string message, CardPtr card, Fn onClose) {
	auto& effect = Prefab("result/pop").Spawn<PopEffect>(parent, {0, 0, -250});
	effect.titleLabel->SetText(std::move(title));
	effect.messageLabel->SetText(std::move(message));
	effect.onClose = std::move(onClose);
	effect.Open(kind, std::move(card));
	return effect;
}

void PopEffect::Open(Kind kind, CardPtr card) {
	const Celebration& what = celebrations[kind];
	SoundManager::Se().Play(what.sound);
	if (const auto own = card ? TextureLoader::Get(fmt::format("monster_{}", card->id)) : nullptr) {
		picture->Show(own);
		// The longer side comes to 260: a picture of 520 by 400 gets the scale 0.5. Without a
		// card, or with no picture found for it, the kind's own picture is used below.
		picture->scale = Vec2(260 / std::max(picture->Size().x, picture->Size().y));
	} else {
		picture->Show(Engine::Get().resources.Load<Atlas>(Look::common), what.picture);
		picture->scale = Vec2(what.scale);
	}

	light = card ? KindTint(card->racialType) : Look::accent;
	dim->colour.a = 0;
	Tween(dim->Object()).Fade(dimness, Look::slideSeconds);
	// A later effect simply overwrites this, and from then on GiveWay does nothing for the earlier
	// one.
	foremost = this;
	BgmPlayer& music = SoundManager::Bgm();
	music.FadeVolume(musicBelow * music.Level());
	// The handler is kept outside the effect, so it holds a Ref and tests it instead of relying on
	// `this`.
	ScreenManager::SetBackHandler2([self = Ref(this)] {
		if (self) self->Close();
	});
	const bool comesOnce = kind == LevelUp || kind == Area;
	if (comesOnce) { // fireworks, behind all there is to read
		const std::vector<Colour> colours{Look::accent, {0.5f, 0.8f, 1, 1}, {1, 0.5f, 0.7f, 1}};
		ScatterEffect("burst", Object(), {90, 130, 460, 420}, 15, 6, 2, colours, 0.6f);
	}
	const float readSeconds = comesOnce ? 1 : 0;
	// The button has no onClick until here, so a hasty touch during the intro can't close the
	// effect unread.
	const auto letGo = [this] {
		hint->SetVisible(true);
		touch->onClick = [this] { Close(); };
	};
	PlayIntro(kind, [=, this] { After(readSeconds, letGo); });
}

void PopEffect::PlayIntro(Kind kind, Fn onDone) {
	const Celebration& what = celebrations[kind];
	// The light grows without the picture's delay, so it is there before the picture pops up in
	// it.
	Grow(rays->Object(), {1, what.shown.seconds, 0});
	Grow(picture->Object(), what.shown);
	Grow(messageLabel->Object(), what.text);
	titleLabel->SetVisible(false);
	After(what.text.delay, [this] {
		titleLabel->SetVisible(true);
		SpellOut(*titleLabel);
	});
	// `what` may be captured by reference, since it lies in the constant table and outlasts every
	// timer.
	After(what.shown.delay, [this, &what] { PlayEffect(what.effect, *middle, {0, 0, -1}, light, 1.5f); });
	const auto breathe = [](GameObject& object, const Glow& glow, std::vector<Ref<Sprite>> lights) {
		// The tween calls this long after PlayIntro has returned, so the list of lights is moved
		// into it.
		const auto shine = [lights = std::move(lights)](float alpha) {
			for (const Ref<Sprite>& light : lights) light->colour.a = alpha;
		};
		Tween(object).Value(glow.from, glow.to, glow.seconds, shine).Repeat(Repeat::BackAndForth);
	};
	std::vector<Ref<Sprite>> beams;
	for (GameObject* ray : rays->Object().Children()) beams.push_back(ray->Get<Sprite>());
	// The disc and its beams breathe apart, each with its own range and pace, though both tweens
	// run on the same object.
	breathe(rays->Object(), what.disc, {rays});
	breathe(rays->Object(), what.rays, std::move(beams));
	Motion::Spin(rays->Object(), 22.5f);

	const auto end = [this, &what, onDone = std::move(onDone)] {
		if (what.drift != Vec2(0)) Motion::Sway(picture->Object(), what.drift, what.driftSeconds);
		if (onDone) onDone();
	};
	// Waits for the later of picture and words. For LevelUp the picture ends at 0.4 + 0.4 = 0.8
	// seconds and the words at 0.1 + 0.35 = 0.45, so it ends at 0.8; Open then adds a second for
	// reading.
	After(std::max(what.shown.delay + what.shown.seconds, what.text.delay + what.text.seconds), end);
}

void PopEffect::ShowNumber(int number) {
	PopNumber(picture->Object(), number, {0, 5, -1}, {.size = 32, .colour = Look::onAccent});
}

void PopEffect::GiveWay() {
	// Also makes a second call harmless: after Close has given way, OnDestroy finds another value
	// here and returns.
	if (foremost != this) return;
	foremost = nullptr;
	SoundManager::Bgm().FadeIn();
	ScreenManager::SetBackHandler2({});
}

void PopEffect::OnDestroy() {
	if (LocalSettings::Exists()) GiveWay(); // else the game has ended
}

void PopEffect::Close() {
	// Touch and Back can both lead here, even during the closing tween; the first call sets the
	// flag and later ones return.
	if (std::exchange(isClosing, true)) return;
	SoundManager::Se().Play(SoundId::Confirm);
	const auto end = [this] {
		TouchRouter::Rest();
		// Comes before onClose, so that a Back handler set in there isn't cleared again.
		GiveWay();
		Destroy(Object());
		if (onClose) onClose();
	};
	Tween(dim->Object()).Fade(0, closeSeconds);
	Tween(*middle).Scale({0, 0, 1}, closeSeconds).Ease(Ease::InCubic).Then(end);
}

// Builds the tree that Show later spawns. What pops hangs below `middle`, so Close can shrink it
// with one scale, while `dim` stays outside and keeps covering the screen. Its collider and button
// make the whole screen one touch target.
void BuildPopEffect(GameObject& root) {
	constexpr float centre = screenSize.x / 2, height = 400;
	constexpr int rayCount = 12;
	auto& effect = root.Add<PopEffect>();
	effect.dim = AddWhite(root, {0, 0, screenSize.x, screenSize.y}, 20, {0.05f, 0.04f, 0.12f, 0});
	effect.dim->Object().Add<BoxCollider>();
	effect.touch = effect.dim->Object().Add<TapButton>();

	GameObject& middle = AddPart(root, "middle", centre, height);
	effect.middle = middle;
	effect.rays = AddSprite(middle, Look::shapes, "dot", 0, 0, 10);
	effect.rays->colour = {1, 0.85f, 0.4f, 0.5f};
	effect.rays->scale = Vec2(3.4f);
	for (int i = 0; i < rayCount; ++i) {
		Sprite& ray = AddSprite(effect.rays->Object(), Look::shapes, "ray", 0, 0, 1, Anchor::Lower);
		ray.colour = {1, 0.85f, 0.4f, 0.35f};
		ray.scale = Vec2(1.4f, 2.4f);
		// Twelve rays stand 30 degrees apart, each anchored at its lower end and so turned about
		// the common centre.
		ray.Object().SetLocalAngles({0, 0, 360.0f / rayCount * i});
	}
	effect.picture = AddSprite(middle, Look::common, "star", 0, 0, -2);
	effect.titleLabel =
		AddLabel(middle, "", 0, 180, -4, {.size = Look::title + 10, .colour = Look::accent, .shadow = true});
	effect.titleLabel->fitScaleWidth = 600; // a name is never cut
	effect.messageLabel = AddLabel(
		middle, "", 0, 222, -4, {.anchor = Anchor::Upper, .width = 540, .wraps = true, .shadow = true});
	effect.hint = AddLabel(middle, "dialog_hint", 0, 505, -4, {.size = Look::small, .colour = Look::quiet});
	effect.hint->SetVisible(false); // until a touch counts
}
