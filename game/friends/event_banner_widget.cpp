/*
 * Builds the event banner of a screen and switches it between running and not yet begun. Create
 * makes all the parts first, because SetState uses caption and glow without asking whether they
 * are there.
 */
#include "game/friends/event_banner_widget.h"

#include "engine/tween.h"
#include "game/core/game_text.h"
#include "game/ui/touch_box.h"
#include "game/ui/ui_parts.h"

EventBannerWidget& EventBannerWidget::Create(GameObject& screen) {
	constexpr float width = 196, height = 62;
	GameObject& object = AddPart(screen, "event", 432, 772, 400);
	AddTouchBox(object, {0, 0, width, height});
	auto& banner = object.Add<EventBannerWidget>();
	banner.glow = AddSprite(object, Look::shapes, "dot", 32, height / 2, 1);
	banner.glow->colour = Look::accent;
	AddFrame(object, "dialog", {0, 0, width, height}, 2);
	AddSprite(object, Look::common, "badge_drops", 32, height / 2, -1);
	TextStyle style{.size = Look::small - 2, .colour = Look::quiet, .anchor = Anchor::Left, .width = 124};
	banner.caption = AddLabel(object, "", 60, 20, -1, style);
	style.colour = Look::accent;
	style.size = Look::small; // the widest digits fit, too
	banner.countdown = AddLabel(object, "", 60, 42, -1, style);
	return banner;
}

void EventBannerWidget::SetState(State next) {
	// Setting the same state again does nothing, so the pulse is not restarted. The first call
	// gets through for either state, as the field starts at 0, which is neither.
	if (std::exchange(state, next) == next) return;
	caption->SetText(GameText::Get(next == Running ? "event_running" : "event_begins"));
	glow->SetEnabled(next == Running);
	// Stops the old pulse in both cases; for NotStarted none follows.
	StopTweens(glow->Object());
	if (next == Running)
		Tween(glow->Object()).Scale(1.35f, 0.8f).Ease(Ease::InSine).Repeat(Repeat::BackAndForth);
}
