/*
 * Shows the team's hit points as a bar with a number, and counts damage and healing in two labels
 * of their own. ShowHitPoints moves bar and number and chooses the warning colours and the red
 * edge. Hits add up in one label until EndHits lets it rise. The turn's gathered recovery owns the
 * healing label until it is paid out, and countedUntil keeps ShowHeal from adding to it meanwhile.
 */
#include "game/battle/views/team/team_gauge.h"

#include "engine/particles.h"
#include "engine/prefab.h"
#include "engine/tween.h"
#include "game/battle/views/battle_layout.h"
#include "game/battle/views/battle_palette.h"
#include "game/battle/views/battle_sound.h"
#include "game/core/common.h"
#include "game/ui/effects/colour_grid.h"
#include "game/ui/effects/courses.h"
#include "game/ui/effects/glow.h"
#include "game/ui/effects/group_fader.h"
#include "game/ui/effects/motions.h"
#include "game/ui/effects/shake_effect.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <limits>

namespace {

constexpr Rect place = BattleLayout::teamGauge;
constexpr float middle = place.y + place.height / 2;
constexpr float lowShare = 0.2f, halfShare = 0.5f;

// Red at the edges of the screen, clear in the middle.
Renderer& AddDangerEdge(GameObject& view) {
	constexpr float width = screenSize.x, height = screenSize.y, near = 36, far = 100;
	const auto colourAt = [](Vec2 corner) {
		const Vec2 inset = glm::min(corner, screenSize - corner);
		const float least = std::min(inset.x, inset.y);
		// At the edge itself the opacity is 0.7, 36 inside it is 0.25, and from 100 on it is 0.
		// The grid has lines at just these distances.
		return Colour(0.9f, 0.08f, 0.12f, least == 0 ? 0.7f : least < far ? 0.25f : 0);
	};
	Renderer& edge = AddColourGrid(view, {0, near, far, width - far, width - near, width},
		{0, near, far, height - far, height - near, height}, BattleDepth::labels + 5, colourAt);
	// The material hides the whole edge without touching the colours of the grid, so SetLow has a
	// single value to fade.
	edge.OwnMaterial().colour.a = 0;
	return edge;
}

} // namespace

TeamGauge& TeamGauge::Create(GameObject& view) {
	GameObject& object = AddPart(view, "team gauge", 0, 0, BattleDepth::team - 40);
	auto& gauge = object.Add<TeamGauge>();
	constexpr float heart = 22; // what it covers
	gauge.bar =
		AddGaugeBar(object, {place.x + heart, place.y, place.width - heart, place.height}, 0, Look::good);
	const Vec2 side = BattleLayout::GetGaugeSidePoint();
	AddSprite(object, "battle/gems", "gem_6", side.x, side.y, -5).scale = Vec2(0.15f);
	gauge.number = AddLabel(object, "", place.x + place.width - 14, middle + 1, -5,
		{.size = Look::small - 4, .anchor = Anchor::Right, .shadow = true});
	const float front = BattleDepth::labels - BattleDepth::team;
	gauge.recovery = AddCountLabel<PulsingCountLabel>(object, 120, middle - 4, front, 36, Element::heal);
	gauge.recovery->sign = "+";
	gauge.damage = AddCountLabel<RisingCountLabel>(object, screenSize.x / 2, middle - 8, front, 48, 2);
	gauge.damage->sign = "-";
	// The edge belongs to the view, not to the gauge's object, so the shaking in ShowHit leaves it
	// still.
	gauge.danger = AddDangerEdge(view);
	return gauge;
}

void TeamGauge::ShowHitPoints(float hp, float maxHp, float seconds) {
	most = maxHp;
	const float share = hp / maxHp;
	seconds > 0 ? bar->SetValue(share, seconds) : bar->SetValueNow(share);
	// The limits themselves belong to the worse colour: 1000 of 2000 is no longer good, and 400 of
	// 2000 is already a warning, in step with isNowLow below.
	bar->bar->colour = share > halfShare ? Look::good : share > lowShare ? Look::accent : Look::warning;
	// A count still under way must stop, or two would write the same number. The new one starts
	// from shownHp, the value last written, so the number doesn't jump.
	StopTweens(number->Object());
	Tween(number->Object()).Value(shownHp, hp, seconds, [this](float value) { WriteNumber(value); });
	// With no hit points left the team isn't low any more, and the red edge fades out.
	const bool isNowLow = hp > 0 && share <= lowShare;
	number->Mesh().colour = Look::text;
	if (isNowLow) Motion::CycleColours(number->Mesh(), {Look::text, BattlePalette::late}, 0.5f);
	SetLow(isNowLow);
}

void TeamGauge::WriteNumber(float hp) {
	shownHp = hp;
	number->SetText(Common::FormatNumber(int(hp)) + " / " + Common::FormatNumber(int(most)));
}

// A heartbeat, slow enough not to disturb.
void TeamGauge::SetLow(bool on) {
	// This is asked with each change of hit points. Without the early return, every change in the
	// low range would start the heartbeat anew.
	if (on == isLow) return;
	isLow = on;
	StopTweens(danger->Object());
	if (!on) {
		Tween(danger->Object()).Fade(0, 0.4f);
		return;
	}
	danger->OwnMaterial().colour.a = 1;
	Tween(danger->Object()).Fade(0.4f, 0.8f).Ease(Ease::InSine).Repeat(Repeat::BackAndForth);
}

void TeamGauge::SetPoisoned(bool on) {
	constexpr int count = 5;
	constexpr Colour venom{0.5f, 0.95f, 0.3f, 0.6f};
	constexpr Spray cloud{.sprite = "smoke",
		.count = 0,
		.speed = {10, 40},
		.size = {26, 60},
		.life = {0.9f, 1.6f},
		.spread = 85,
		.spin = {-40, 40},
		.rate = 1.5f};
	// The reference itself tells whether the team is shown as poisoned. It is emptied as soon as
	// the fading begins, so new clouds can come while the old ones still fade.
	if (on == bool(clouds)) return;
	if (!on) {
		GroupFader::FadeAway(*clouds, 0.6f);
		clouds = {};
		return;
	}
	clouds = AddPart(Object(), "clouds", 0, 0, -4);
	for (int i = 0; i < count; ++i) {
		// Each cloud sits in the middle of its fifth of the gauge, at 0.1, 0.3, 0.5, 0.7 and 0.9
		// of the width.
		const float x = place.x + place.width * (float(i) + 0.5f) / count;
		AddSpray(AddPart(*clouds, "cloud", x, middle), cloud, venom);
	}
}

void TeamGauge::ShowHit(float amount) {
	// A loss comes in negative, as from TeamView::Update: -120 adds 120, and the label puts its
	// own minus in front.
	damage->Add(-amount);
	ShakeEffect::Begin(Object(), 7, 4, 0.3f);
	PlayBattleSound("damage");
}

void TeamGauge::EndHits() { damage->StartRise(); }

void TeamGauge::ShowRecovery(float gathered) {
	constexpr float readSeconds = 0.5f;
	// Infinity holds back single heals while the sum gathers. At the payout the limit becomes the
	// present time, and since ShowHeal compares with <=, heals of that same moment still count as
	// told.
	countedUntil = gathered == 0 ? Time().Now() : std::numeric_limits<double>::infinity();
	gathered == 0 ? recovery->Settle(readSeconds) : recovery->ShowValue(gathered);
}

void TeamGauge::ShowHeal(float amount) {
	// The target is still the old one here, which is why the heal must be shown before the hit
	// points. Otherwise a heal that fills the bar would pass without sound or effect.
	if (bar->Target() < 1) {
		PlayBattleSound("heal");
		Prefab("battle/recovery_6").Spawn(Object(), BattleLayout::At({screenSize.x / 2, middle}, -6));
	}
	if (Time().Now() <= countedUntil) return;
	// Heals in quick succession add up, as each builds on the value the label is heading for.
	recovery->ShowValue(recovery->Target() + amount);
	recovery->Settle(1.2f);
}
