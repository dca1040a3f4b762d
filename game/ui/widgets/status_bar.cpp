/*
 * Moves bars at a screen's edge in and out and keeps the player's figures on the status bar up to
 * date. A new figure is written at once or run up by a tween. Count serves both coins and
 * diamonds, each with a number on show and a goal; stamina goes through TellStamina, which writes
 * the amount and the percent text though only one of them is visible. Before a part gets a new
 * tween its old one is stopped, so that the two don't write against each other.
 */
#include "game/ui/widgets/status_bar.h"

#include "engine/tween.h"
#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/net/game_server.h"
#include "game/ui/effects/letters.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/look.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/widgets/card_icon.h"
#include "game/ui/widgets/choice_menu.h"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>

namespace {

constexpr float countSeconds = 0.4f;

} // namespace

// Sliding

float EdgeBar::Slide(float to, float delay, Ease ease) {
	// A slide still under way would go on pulling the bar to its own goal.
	StopTweens(Object());
	Tween(Object()).MoveY(to, Look::slideSeconds).Delay(delay).Ease(ease);
	return delay + Look::slideSeconds;
}

float EdgeBar::SlideIn(float delay) { return Slide(shownY, delay, Ease::OutCubic); }

float EdgeBar::SlideOut(float delay) { return Slide(hiddenY, delay, Ease::InCubic); }

void EdgeBar::ShowNow() { PlaceAt(shownY); }

void EdgeBar::HideNow() { PlaceAt(hiddenY); }

void EdgeBar::PlaceAt(float y) {
	StopTweens(Object());
	const Vec3 place = Object().LocalPosition();
	Object().SetLocalPosition({place.x, y, place.z});
}

// Values

// Below the header, and on the map below the news; coins and diamonds side by side.
void StatusBar::ShowGain(TextLabel& label, int gain) {
	const Vec3 place = label.Object().LocalPosition();
	const float x = place.y > -40 ? 500 : 590;
	const float y = ScreenManager::CurrentScreenKind() == ScreenId::AreaMap ? 126 : 86;
	TextLabel& word = PopWord(*label.Object().Parent(), "+" + Common::FormatNumber(gain),
		{x, y, place.z - 100}, {.size = Look::small + 2, .colour = Look::good, .shadow = true}, 1.2f);
	const float width = word.MeasureWidth(word.Text()) + 28;
	AddFrame(word.Object(), "panel", {-width / 2, -18, width, 36}, 1); // a screen may say something there
}

void StatusBar::Init() {
	for (const Ref<TextLabel>& label : {nameLabel, levelLabel, coinLabel, diamondLabel}) label->SetText("");
	staminaText->SetVisible(true);
	staminaPercentText->SetVisible(false);
	HookStaminaToggle(*staminaToggle);
}

void StatusBar::HookStaminaToggle(TapButton& toggle) {
	toggle.onClick = [this] { ToggleStaminaText(); };
}

void StatusBar::ToggleStaminaText() {
	SoundManager::Se().Play(SoundId::OptionOn);
	showsPercent = !showsPercent;
	staminaText->SetVisible(!showsPercent);
	staminaPercentText->SetVisible(showsPercent);
}

void StatusBar::SetPlayerName(std::string name) {
	const auto fits = [this](const std::string& text) {
		return nameLabel->MeasureWidth(text) <= nameLabel->maxWidth;
	};
	// A long one loses its last words before it is cut.
	std::size_t end = name.size();
	while (end != name.npos && !fits(name.substr(0, end))) end = name.rfind(' ', end - 1);
	// npos here means that not even the first word fits; it is larger than any size, so the name
	// goes to the label whole. Otherwise "Anna Maria Long" may have come down to 10 characters or
	// to 4.
	if (end < name.size()) {
		name.resize(end);
		if (fits(name + "…")) name += "…";
	}
	if (name == nameLabel->Text()) return;
	nameLabel->SetText(std::move(name));
}

void StatusBar::SetLevel(int next) {
	// Stores the new level in any case; the text and the listener follow only a real change.
	if (std::exchange(level, next) == next) return;
	levelLabel->SetText(GameText::Format("status_level", {{"level", level}}));
	if (onLevelChanged) onLevelChanged();
}

void StatusBar::SetPortrait(const CardPtr& card) {
	if (card == portrait->GetCard()) return;
	portrait->SetCard(card);
	portrait->onClick = [this] {
		SoundManager::Se().Play(SoundId::Confirm);
		// Put together at the tap, so the screen open at that moment decides whether the way to
		// the team is offered.
		std::vector<TimedAction> ways{
			{GameText::Get("portrait_details"), [this] { CardIcon::ShowDetails(*portrait); }}};
		if (ScreenManager::CurrentScreenKind() != ScreenId::Team) {
			ways.push_back({GameText::Get("portrait_change"), [] { UiCamera::GoToScreen(ScreenId::Team); }});
		}
		ChoiceMenu::Show(std::move(ways));
	};
}

void StatusBar::ShowCoins(int count) { Count(*coinLabel, coins, count, 0); }

void StatusBar::CountCoinsTo(int count) { Count(*coinLabel, coins, count, countSeconds); }

void StatusBar::SetCountNow(int count) { Count(*diamondLabel, diamonds, count, 0); }

void StatusBar::CountTo(int count) { Count(*diamondLabel, diamonds, count, countSeconds); }

void StatusBar::Count(TextLabel& label, Number& number, int goal, float seconds) {
	const int before = std::exchange(number.goal, goal);
	// Without a duration it goes on even for the same goal, which ends a count under way.
	if (seconds > 0 && goal == before) return; // it is there, or on its way
	StopTweens(label.Object());
	// By the share of the way: large numbers don't fit a float's steps.
	const auto show = [&label, &number, from = number.shown, goal](float share) {
		// From 1000 to 1500, a share of 0.5 gives 1250. `from` is the number that was on show, so
		// a count cut short goes on from there.
		number.shown = from + int(std::lround((double(goal) - from) * share));
		label.SetText(Common::FormatNumber(number.shown));
	};
	// A negative goal counts as not set yet: the first value appears at once and without a gain.
	if (seconds == 0 || before < 0) return show(1);
	// The gain is measured between goals, not from the number on show, which may still be on its
	// way.
	if (goal > before) ShowGain(label, goal - before);
	Tween(label.Object()).Value(0, 1, seconds, show);
}

void StatusBar::SetStamina(float max, float current) {
	stamina = current;
	staminaMax = max;
	// Ends a count begun by AddStamina, which would overwrite this amount.
	StopTweens(staminaText->Object());
	TellStamina(stamina);
	gauge->SetPercent(max > 0 ? current / max * 100 : 0, true, countSeconds);
}

void StatusBar::TellStamina(float now) {
	const int percent = staminaMax > 0 ? int(now * 100 / staminaMax) : 0;
	staminaText->SetText(GameText::Format(
		"status_stamina", {{"now", Common::FormatNumber(int(now))}, {"max", int(staminaMax)}}));
	// With 25 points missing at 180 seconds each and 60 waited, 4440 seconds are left, or 74
	// minutes, which gives a time of 1:14. With nothing missing the minutes are 0 or less, and the
	// text without a time is taken.
	const float seconds = (staminaMax - now) * float(GameServer::Player().secondsPerPoint) - waited;
	const int minutes = int(std::ceil(seconds / 60));
	const char* text = minutes >= 60 ? "status_filling_long"
					   : minutes > 0 ? "status_filling"
									 : "status_percent";
	staminaPercentText->SetText(
		GameText::Format(text, {{"percent", percent}, {"minutes", minutes},
								   {"time", fmt::format("{}:{:02}", minutes / 60, minutes % 60)}}));
}

void StatusBar::SetWaited(int seconds) {
	waited = float(seconds);
	TellStamina(stamina);
}

void StatusBar::SetExperience(int intoLevel, int span) {
	// A span of 0 shows a full bar.
	const float share = span > 0 ? std::clamp(float(intoLevel) / float(span), 0.0f, 1.0f) : 1;
	StopTweens(*experience);
	Tween(*experience).Scale({share, 1, 1}, countSeconds).Ease(Ease::OutCubic);
}

void StatusBar::AddStamina(float delta) {
	const float before = stamina;
	// Stops at the maximum but keeps what is already above it: 95 of 100 plus 10 gives 100, while
	// 120 stays 120.
	SetStamina(staminaMax, std::min(before + delta, std::max(staminaMax, before)));
	// SetStamina has just written the new amount, so the old one is put back for the count to
	// start from. The tween must come after that call, which stops tweens on this label.
	TellStamina(before);
	Tween(staminaText->Object()).Value(before, stamina, countSeconds, [this](float now) {
		TellStamina(now);
	});
}
