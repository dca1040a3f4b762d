#include "game/ui/effects/pop_effect.h"

#include "engine/engine.h"
#include "engine/tween.h"
#include "game/ui/effects/effect_table.h"
#include "game/ui/effects/letters.h"
#include "game/ui/effects/motions.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/texture_loader.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <array>
#include <fmt/format.h>

namespace {

// How it comes: what pops when, how the light behind it breathes, and where it drifts to and fro.
struct Intro {
	float pictureDelay, textDelay;
	float lightFrom, lightTo, lightSeconds;
	Vec2 drift;
	float driftSeconds;
};

struct Celebration {
	const char* picture;
	float scale;
	int sound;
	const char* effect; // of its opening
	Intro intro;
};

// By kind. A new card shows itself.
constexpr std::array<Celebration, 6> celebrations{{
	{"star", 4, SoundId::LevelUp, "confetti", {0.4f, 0.1f, 0.6f, 0, 0.8f, {0, 8}, 1.2f}},
	{"diamond", 3, SoundId::Reveal, "burst", {0.1f, 0.4f, 0.5f, 0, 0.8f, {3, 8}, 4}},
	{"badge_2", 3, SoundId::Reveal, "confetti", {0.2f, 0.4f, 1, 0.5f, 0.8f, {1.5f, 5}, 2.5f}},
	{"new", 1, SoundId::NewCard, "orbit", {0.1f, 0.1f, 0.8f, 0, 0.8f, {0, 5}, 5}},
	{"badge_5", 3, SoundId::Maximum, "beam", {0.2f, 0.2f, 0, 0.25f, 0.8f, {0, 10}, 3}},
	{"badge_drops", 3, SoundId::Reveal, "ring", {0, 0.1f, 0.7f, 0.2f, 0.7f, {0, 0}, 1}},
}};

constexpr float popSeconds = 0.4f, closeSeconds = 0.2f, dimness = 0.86f;

void Pop(GameObject& part, float delay) {
	part.SetLocalScale({0, 0, 1});
	Tween(part).Scale(Vec3(1), popSeconds).Delay(delay).Ease(Ease::OutBack);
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
		picture->scale = Vec2(260 / std::max(picture->Size().x, picture->Size().y));
	} else {
		picture->Show(Engine::Get().resources.Load<Atlas>(Look::common), what.picture);
		picture->scale = Vec2(what.scale);
	}

	dim->colour.a = 0;
	Tween(dim->Object()).Fade(dimness, Look::slideSeconds);
	const Intro& intro = what.intro;
	Pop(rays->Object(), 0);
	Pop(picture->Object(), intro.pictureDelay);
	Pop(messageLabel->Object(), intro.textDelay);
	titleLabel->SetVisible(false);
	After(intro.textDelay, [this] {
		titleLabel->SetVisible(true);
		SpellOut(*titleLabel);
	});
	if (kind == LevelUp || kind == Area) { // fireworks, behind all there is to read
		const std::vector<Colour> colours{Look::accent, {0.5f, 0.8f, 1, 1}, {1, 0.5f, 0.7f, 1}};
		ScatterEffect("burst", Object(), {90, 130, 460, 420}, 15, 6, 2, colours, 0.6f);
	}
	After(intro.pictureDelay, [this, &what] { PlayEffect(what.effect, *middle, {0, 0, -1}, Look::accent, 1.5f); });
	After(std::max(intro.pictureDelay, intro.textDelay) + popSeconds,
		[this] { touch->onClick = [this] { Close(); }; });
	const auto breathe = [this](float light) { rays->colour.a = light; };
	Tween(rays->Object())
		.Value(intro.lightFrom, intro.lightTo, intro.lightSeconds, breathe)
		.Repeat(Repeat::BackAndForth);
	Tween(picture->Object())
		.MoveLocal(picture->Object().LocalPosition() + Vec3(intro.drift, 0), intro.driftSeconds)
		.Ease(Ease::InSine)
		.Repeat(Repeat::BackAndForth);
	Motion::Spin(rays->Object(), 22.5f);
}

void PopEffect::Close() {
	SoundManager::Se().Play(SoundId::Confirm);
	touch->onClick = nullptr;
	const auto end = [this] {
		Destroy(Object());
		if (onClose) onClose();
	};
	Tween(dim->Object()).Fade(0, closeSeconds);
	Tween(*middle).Scale({0, 0, 1}, closeSeconds).Ease(Ease::InCubic).Then(end);
}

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
		ray.Object().SetLocalAngles({0, 0, 360.0f / rayCount * i});
	}
	effect.picture = AddSprite(middle, Look::common, "star", 0, 0, -2);
	effect.titleLabel =
		AddLabel(middle, "", 0, 180, -4, {.size = Look::title + 10, .colour = Look::accent, .shadow = true});
	effect.titleLabel->fitScaleWidth = 600; // a name is never cut
	effect.messageLabel = AddLabel(
		middle, "", 0, 222, -4, {.anchor = Anchor::Upper, .width = 540, .wraps = true, .shadow = true});
	AddLabel(middle, "dialog_hint", 0, 505, -4, {.size = Look::small, .colour = Look::quiet});
}
