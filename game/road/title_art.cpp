/*
 * Draws the title picture that stands behind the first screens and keeps one status line on it.
 * Show spawns the picture from its registered prefab, or reuses the one in current, and then tries
 * to add the falling things of the build's variant. Update removes the picture once a battle or
 * another screen has taken over. RegisterTitleArt has to run before the first Show, since both the
 * picture and its variants are found by prefab path.
 */
#include "game/road/title_art.h"

#include "engine/engine.h"
#include "game/core/game_constants.h"
#include "game/net/game_server.h"
#include "game/ui/effects/glow.h"
#include "game/ui/effects/tilt_motion.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/scenery.h"
#include "game/ui/ui_parts.h"
#include "platform/text.h"

#include <array>
#include <cmath>
#include <fmt/format.h>

namespace {

// The one picture that Show and SetStatus share; Show spawns another only while this is empty.
Ref<TitleArt> current;

constexpr float behindScreens = 3000;

void AddHero(GameObject& root, int monster, float x, float y, float z, float scale, float breath) {
	GameObject& object = AddPart(root, "hero", x, y, z);
	auto& hero = object.Add<Sprite>();
	hero.Show(Engine::Get().resources.Load<Texture>(fmt::format("pictures/monster_{}", monster)));
	hero.anchor = Anchor::Lower;
	hero.scale = Vec2(scale);
	// At depth 30 the travel is 18, at depth 15 it is 39, so the front hero shifts most when the
	// device tilts.
	object.Add<TiltMotion>().travel = 60 - 1.4f * z; // the nearer, the farther
	Tween(object).Scale({1.02f, 0.97f, 1}, breath).Ease(Ease::InSine).Repeat(Repeat::BackAndForth);
}

// Falls through the whole picture, and has done so for long when the title comes up.
void AddFalling(GameObject& root, const Spray& things, Colour colour) {
	constexpr int places = 7;
	constexpr float untilTheGround = 12, step = 0.1f;
	for (int i = 0; i < places; ++i) {
		const float x = screenSize.x * (float(i) + 0.5f) / places;
		Particles& particles = AddSpray(AddPart(root, "sky", x, -30, 12), things, colour);
		particles.Play();
		// Runs 12 seconds ahead in small steps, so the first frame already has things all the way
		// down and not just at the top edge.
		for (float time = 0; time < untilTheGround; time += step) particles.Advance(step);
	}
}

// Registration and lookup both build the path here, so they can't drift apart.
std::string VariantPath(std::string_view variant) { return fmt::format("title/variant/{}", variant); }

} // namespace

// Known from the server by the time there are buttons, not yet when the game starts.
void TitleArt::ShowVariant() {
	// The variants are registered in lower case, so the name is lowered before the lookup. An
	// unknown or still missing variant finds no prefab, and the next Show tries again; once one is
	// spawned it is kept.
	const Prefab prefab(VariantPath(Lower(GameConstants::BuildVariant())));
	if (!variant && prefab) variant = prefab.Spawn(Object());
}

void TitleArt::Show() {
	if (!current)
		current = Prefab("title/art").Spawn<TitleArt>(*UiCamera::RootTransform(), {0, 0, behindScreens});
	current->ShowVariant();
}

void TitleArt::Update() {
	const int screen = ScreenManager::CurrentScreenKind();
	// Kind 0 counts as the title too, so the picture stays while no screen is up yet.
	const bool isOver = GameServer::Player().inBattle || (screen != 0 && screen != ScreenId::TitleLogin);
	if (isOver) return Destroy(Object());
	status->SetVisible(!ScreenManager::IsModal()); // a question stands before it
}

// Without a picture the text is dropped, so callers needn't check.
void TitleArt::SetStatus(std::string text) {
	if (current) current->status->SetText(std::move(text));
}

static void BuildTitleArt(GameObject& root) {
	constexpr int shapes = 6;
	constexpr float middle = screenSize.x / 2;
	AddScenery(root, {0, 0, screenSize.x, screenSize.y}, 100, 7, 0.6f);

	// The elements stand in an arc over the name.
	for (int i = 0; i < shapes; ++i) {
		// The angles run from -0.575 to 0.575 radians. The first gem lands about 228 left of the
		// middle at y 156, the third near the top at y 88. Below, 57 turns radians roughly into
		// degrees.
		const float angle = (i - (shapes - 1) / 2.0f) * 0.23f;
		const float x = middle + 420 * std::sin(angle), y = 525 - 440 * std::cos(angle);
		Sprite& gem = AddSprite(root, "battle/gems", fmt::format("gem_{}", i + 1), x, y, 10);
		gem.scale = Vec2(0.36f);
		gem.Object().SetLocalAngles({0, 0, -angle * 57});
		// Local y counts upwards while y here counts down, so -y + 10 is 10 above the resting
		// place. The growing duration lets the gems drift out of step.
		Tween(gem.Object()).MoveY(-y + 10, 0.9f + 0.12f * i).Ease(Ease::InSine).Repeat(Repeat::BackAndForth);
	}
	Sprite& name = AddSprite(root, "ui/title", "logo", middle, 244, 8);
	Tween(name.Object()).Scale(1.03f, 1.6f).Ease(Ease::InSine).Repeat(Repeat::BackAndForth);
	AddLabel(root, "game_motto", middle, 350, 8, {.size = 30, .shadow = true});

	AddHero(root, 39, 322, 622, 30, 0.92f, 1.1f);
	AddHero(root, 33, 518, 655, 25, 0.85f, 0.9f);
	AddHero(root, 2, 130, 660, 20, 0.9f, 1.0f);
	AddHero(root, 20, 340, 666, 15, 0.45f, 0.8f);

	// Update uses status without a check, so it has to be set here, even with an empty text.
	root.Add<TitleArt>().status = AddLabel(root, "", middle, 900, 5, {.size = Look::small, .shadow = true});
}

void RegisterTitleArt() {
	constexpr Vec3 down{0.15f, -1, 0};
	Prefab::Register("title/art", BuildTitleArt);
	const auto add = [](std::string_view variant, const Spray& things, Colour colour) {
		// Spray and colour are captured by copy, so falling can be changed for the next variant
		// without touching those already added. Autumn thus keeps the sprite set for spring.
		Prefab::Register(VariantPath(variant), [=](GameObject& root) { AddFalling(root, things, colour); });
	};
	Spray falling{.count = 0, .speed = {60, 110}, .life = {10, 16}, .way = down, .spread = 12, .rate = 0.4f};
	falling.sprite = "dot";
	falling.size = {8, 20};
	add("winter", falling, {1, 1, 1, 0.85f});
	falling.sprite = "shape_3";
	falling.size = {12, 20};
	add("spring", falling, {1, 0.78f, 0.86f, 0.9f});
	falling.size = {16, 28};
	add("autumn", falling, {0.93f, 0.55f, 0.2f, 0.9f});
}
