/*
 * Lays ribbons with large text over the battle, with veils, tapes or confetti around them.
 * AddRibbon puts ribbon and text under one object, so that moving or scaling it carries both.
 * Notices and the last wave clean up after themselves through timers and the end of PassBy. The
 * veil and ribbon of ShowCleared and ShowPartyDown stay until their parent or panel goes.
 */
#include "game/battle/views/stage/banners.h"

#include "engine/engine.h"
#include "engine/texture.h"
#include "game/battle/views/battle_layout.h"
#include "game/battle/views/battle_palette.h"
#include "game/battle/views/stage/effects.h"
#include "game/core/game_text.h"
#include "game/ui/effects/group_fader.h"
#include "game/ui/effects/motions.h"
#include "game/ui/effects/parabola_mover.h"
#include "game/ui/effects/texture_columns.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <fmt/format.h>

namespace {

constexpr float middleX = screenSize.x / 2, stageY = 172, boardY = 400;

GameObject& AddRibbon(GameObject& parent, float y, float height, std::string text, int size, Colour colour) {
	GameObject& banner = AddPart(parent, "banner", middleX, y);
	auto& ribbon = AddSprite(banner, "battle/banners", "ribbon_6", 0, 0);
	// Wider than the screen, so its ends are out of sight while it stands in the middle.
	ribbon.FitTo({screenSize.x * 1.15f, height}, Fit::Stretch);
	AddLabel(banner, "", 0, 0, -1, {.size = size, .colour = colour, .shadow = true}).SetText(std::move(text));
	return banner;
}

// In from the right, slower past the middle, out to the left.
void PassBy(GameObject& banner, float seconds) {
	const auto pass = [&banner](float share) {
		const float t = 2 * share - 1, slow = t * t * t * t * t;
		// The fifth power is almost flat around 0, which holds the text in the middle; the small
		// linear part keeps it moving. At three quarters of the time it is only 7 % of a screen
		// past the middle. It starts and ends 1.2 screens away, where even the wide ribbon is out
		// of view.
		banner.SetLocalPosition(
			{middleX - (0.06f * t + 0.94f * slow) * screenSize.x * 1.2f, banner.LocalPosition().y, 0});
	};
	Tween(banner).Value(0, 1, seconds, pass).Then([&banner] { Destroy(banner); });
}

void DarkenAll(GameObject& parent, float alpha, float seconds) {
	auto& veil = AddWhite(parent, {0, 0, screenSize.x, screenSize.y}, 5, BattlePalette::Shade(0));
	Tween(veil.Object()).Fade(alpha, seconds);
}

// A striped tape that runs to one side.
void AddTape(GameObject& parent, float y, float way) {
	constexpr float height = 22, tilesASecond = 2;
	auto& tape = AddPart(parent, "tape", middleX, y).Add<Sprite>();
	tape.Show(Engine::Get().resources.Load<Texture>("pictures/warning"));
	// Read before FitTo stretches the tape, as the stripes are to keep their own size.
	const Vec2 tile = tape.Size();
	tape.FitTo({screenSize.x, height}, Fit::Stretch);
	FitTextureScale(tape, tile);
	Motion::Scroll(tape, {way * tilesASecond, 0});
	tape.After(1.2f, [&tape] { GroupFader::FadeAway(tape.Object(), 0.2f); });
}

} // namespace

void Banners::AddRibbonBehind(TextLabel& label) {
	constexpr float air = 1.9f, height = 58; // its ends fade out
	constexpr int ribbons = 6;
	const float width = std::max(air * label.MeasureWidth(label.Text()), 4 * height);
	Sprite& ribbon = AddSprite(*label.Object().Parent(), "battle/banners", "ribbon_1", 0, 0);
	// Takes the first ribbon that need not be stretched more than 1.3 times, or the last one if
	// none is long enough. A text 200 wide asks for 380, and so for a ribbon of at least 292.
	for (int i = 2; i <= ribbons && ribbon.Size().x < width / 1.3f; ++i)
		ribbon.Show(fmt::format("ribbon_{}", i));
	ribbon.FitTo({width, height}, Fit::Stretch);
}

void Banners::ShowNotice(GameObject& parent, std::string text) {
	PassBy(AddRibbon(parent, stageY, 74, std::move(text), 38, Look::text), 1.4f);
}

void Banners::ShowLastWave(GameObject& parent) {
	const Rect view{0, 0, screenSize.x, BattleLayout::boardTop};
	auto& veil = AddWhite(parent, view, 5, {0.75f, 0.05f, 0.1f, 0});
	Tween(veil.Object()).Fade(0.45f, 0.35f).Ease(Ease::InSine).Repeat(Repeat::BackAndForth);
	// The fade would go back and forth without end. 1.4 seconds are two full pulses of 0.7, so it
	// goes when the red is out, and the tapes end with it.
	Destroy(veil.Object(), 1.4f);
	AddTape(parent, stageY - 66, 1);
	AddTape(parent, stageY + 66, -1);
	PassBy(AddRibbon(parent, stageY, 96, GameText::Get("battle_last_wave"), 50, Look::accent), 1.5f);
}

void Banners::ShowCleared(GameObject& parent, const char* text) {
	DarkenAll(parent, 0.45f, 0.4f);
	GameObject& banner = AddRibbon(parent, stageY, 110, GameText::Get(text), 62, Look::accent);
	// Starts flat, and the tween opens it upwards and downwards.
	banner.SetLocalScale({1, 0, 1});
	Tween(banner).Scale({1, 1, 1}, 0.45f).Ease(Ease::OutBack);
	for (int i = 0; i < 7; ++i) {
		const float x = screenSize.x * (float(i) + 0.5f) / 7;
		auto& spray = Effects::AddSpray(AddPart(parent, "confetti", x, stageY, -1), 1 + i % 5, 9, 1.6f);
		// The steps run 0, 3, 6, 2, 5, 1, 4, so the bursts jump about instead of running from left
		// to right; the last starts after 1.47 seconds.
		spray.delay = 0.15f + 0.22f * float(i * 3 % 7);
		spray.lifetime = {0.8f, 1.5f};
		spray.gravity = 380;
	}
}

GameObject& Banners::ShowPartyDown(GameObject& parent) {
	// Holds veil and ribbon together, so that destroying it removes both.
	GameObject& panel = AddPart(parent, "party down");
	DarkenAll(panel, 0.6f, 0.6f);
	GameObject& banner = AddRibbon(panel, boardY, 104, GameText::Get("battle_party_down"), 52, Look::warning);
	// Taken before the ribbon is lifted by 560, as the place to which it falls. The hops start
	// only once it has landed.
	const float place = banner.LocalPosition().y;
	banner.SetLocalPosition({middleX, place + 560, 0});
	Tween(banner).MoveY(place, 0.4f).Ease(Ease::InCubic).Then([&banner] {
		banner.Add<ParabolaMover>().Hop(3, 0.28f, 2600);
	});
	return panel;
}
