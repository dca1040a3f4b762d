/*
 * Shows what a card gains and lets its numbers run from the old state to the new. Show takes
 * snapshots of both cards and draws the old one; Play then starts CountUp, which goes through
 * experience and levels, then boosts and skill, then whatever stats are left. `work` is a copy
 * that climbs along, and the gauge is computed from it. Finished or skipped, the show passes
 * through End, which draws the final state and calls back. Preview draws that state without a run.
 */
#include "game/cards/power_up_result_panel.h"

#include "engine/prefab.h"
#include "engine/tween.h"
#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/net/game_server.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/effects/effect_table.h"
#include "game/ui/effects/motions.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/touch_box.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/press_effect.h"

#include <algorithm>

namespace {

constexpr float width = 610, height = 290;
// The first level takes its time; the more of them follow, the faster they go by.
constexpr float levelSeconds = 0.4f, haste = 0.82f, shortestLevel = 0.07f;
constexpr float statSeconds = 0.4f;
constexpr int ticks = 6; // in one run of a number
constexpr Rect boostPlace{432, 168, 150, 5};

std::array<int, 3> StatsOf(const Card& card) { return {card.Stat1(), card.Stat2(), card.Stat3()}; }

} // namespace

// Copies plain numbers, so `before` stays fixed as the point of comparison while `work` gains
// experience.
CardSnapshot::CardSnapshot(const Card& card)
	: level(card.Level()), maxLevel(card.maxLevel), exp(card.Exp()), cost(card.cost), boosts(card.boosts),
	  skill(card.activeSkillId), skillLevel(card.skillLevel), leaderSkill(card.leaderSkillId),
	  stats(StatsOf(card)) {}

void PowerUpResultPanel::Preview(const Card& from, const Card& to) {
	Show(from, to);
	ShowEnd();
}

void PowerUpResultPanel::Show(const Card& from, const Card& to) {
	// A count that still runs would go on writing into `work`, so it stops before the cards are
	// exchanged. Both snapshots must be set before the Show methods below, which compare with
	// them.
	Stop(counting);
	before = CardSnapshot(from);
	after = CardSnapshot(to);
	work = from;
	goal = to;
	icon->SetCard(std::make_shared<Card>(to));
	nameLabel->SetText(from.id == to.id
						   ? to.Name()
						   : GameText::Format("name_change", {{"from", from.Name()}, {"to", to.Name()}}));
	ShowLevel(before.level);
	ShowExperience(before.exp);
	ShowStats(before.stats);
	ShowExtra(before);
	ShowEvent();
}

// Now and then everything that is used up gives more.
void PowerUpResultPanel::ShowEvent() {
	const int event = GameServer::Player().profile->user.boost;
	// The event is mentioned only where experience was gained; a card that gets none shows no
	// plate.
	const bool counts = event > 0 && after.exp > before.exp;
	eventPlate->SetEnabled(counts);
	eventLabel->SetText(counts ? GameText::Get(event == 1 ? "event_half_more" : "event_twice") : "");
}

// The numbers

void PowerUpResultPanel::ShowLevel(int level) {
	const bool rose = level > before.level;
	levelLabel->SetText(rose ? GameText::Format("level_change", {{"from", before.level}, {"to", level}})
							 : GameText::Format("card_level_of", {{"level", level}, {"max", after.maxLevel}}),
		rose ? Look::good : Look::accent);
}

void PowerUpResultPanel::ShowExperience(int exp, bool animate) {
	constexpr float left = 24, gap = 8;
	const int gained = exp - before.exp;
	const std::string from = Common::FormatNumber(before.exp), total = Common::FormatNumber(exp);
	totalLabel->SetText(gained > 0 ? GameText::Format("experience_change", {{"from", from}, {"to", total}})
								   : GameText::Format("experience_total", {{"exp", total}}));
	gainLabel->SetText(gained > 0 ? "+" + Common::FormatNumber(gained) : "");
	// The gain stands right behind the total, so the total's text must be set before it is
	// measured. A text 150 wide puts the gain at 24 + 150 + 8 = 182.
	const Vec3 place = gainLabel->Object().LocalPosition();
	gainLabel->Object().SetLocalPosition(
		{left + totalLabel->MeasureWidth(totalLabel->Text()) + gap, place.y, place.z});
	const bool highest = work->Level() >= work->maxLevel;
	// Progress is counted from the start of the level `work` has. If that is 1000, the span 400
	// and exp 1100, then 100 are done: the gauge shows 25 percent and 300 are left. The clamp
	// holds the ends while a run reaches the next level before `work` does.
	const int span = work->ExpSpanOfLevel(),
			  into = std::clamp(exp - work->ExpAtLevel(), 0, std::max(span, 0));
	// At the highest level, or with an empty span, the gauge is full; this also keeps the division
	// from a zero.
	const float percent = highest || span <= 0 ? 100 : 100.0f * into / span;
	gauge->SetPercent(percent, animate, 0.1f);
	percentLabel->SetText(highest ? GameText::Get("max_level")
								  : GameText::Format("status_percent", {{"percent", int(percent)}}));
	nextLabel->SetText(
		highest ? "" : GameText::Format("card_next", {{"exp", Common::FormatNumber(span - into)}}));
}

void PowerUpResultPanel::ShowStats(const std::array<int, 3>& stats) {
	for (std::size_t i = 0; i < stats.size(); ++i) {
		const int gain = stats[i] - before.stats[i];
		const StatLabels& labels = statLabels[i];
		labels.before->SetText(Common::FormatNumber(before.stats[i]));
		labels.arrow->SetText(gain == 0 ? "" : "→");
		labels.after->SetText(
			gain == 0 ? "" : Common::FormatNumber(stats[i]), gain > 0 ? Look::good : Look::text);
		labels.gain->SetText(gain == 0 ? "" : (gain > 0 ? "+" : "−") + Common::FormatNumber(std::abs(gain)),
			gain > 0 ? Look::good : Look::warning);
	}
}

void PowerUpResultPanel::ShowExtra(const CardSnapshot& now) {
	std::string text;
	const auto add = [&](const std::string& change) { text += (text.empty() ? "" : "  ") + change; };
	const auto compare = [&](const char* key, int from, int to, Colour colour) {
		if (to != from) add(Common::ColorText(GameText::Format(key, {{"from", from}, {"to", to}}), colour));
	};
	compare("cost_change", before.cost, now.cost, Look::text); // no gain
	const bool hasNewSkill = now.skill != before.skill, leadsAnew = now.leaderSkill != before.leaderSkill;
	// Levels of two different skills can't be compared, so the change is shown only if the skill
	// stayed. For a new skill the text below is chosen instead, with one of its own if its level
	// is lower than the old one's.
	if (!hasNewSkill) compare("skill_change", before.skillLevel, now.skillLevel, Look::accent);
	if (hasNewSkill || leadsAnew)
		add(GameText::Get(!hasNewSkill                         ? "skill_new_leader"
						  : leadsAnew                          ? "skill_new_both"
						  : now.skillLevel < before.skillLevel ? "skill_new_first"
															   : "skill_new"));
	const int boosts = now.boosts - before.boosts;
	if (boosts != 0) // beside others there is no room for what they do
		add("+" + (text.empty() ? Card::BoostText(boosts) : GameText::FormatCount(boosts, "card_boost")));
	extraLabel->SetText(std::move(text));
	newSkill->SetActive(hasNewSkill || leadsAnew);
	boostGauge->SetActive(now.boosts != before.boosts);
	ShowBoosts(float(now.boosts));
}

void PowerUpResultPanel::ShowBoosts(float boosts) {
	// The share becomes the bar's horizontal scale, so it is kept between 0 and 1 even if the card
	// holds more than the most.
	const float share = std::clamp(boosts / float(master::mostBoosts), 0.0f, 1.0f);
	boostShare->SetLocalScale({share, 1, 1});
}

// The show

void PowerUpResultPanel::Play(Fn then) {
	// Until End takes it away, the callback also marks that the show is running; Skip relies on
	// this.
	onFinished = std::move(then);
	counting = StartCoroutine(CountUp());
}

// Each pass runs to the next level or to the goal, whichever is nearer. From 950 with a level at
// 1000 and a goal of 1300, the first step is 50. The level is read again after each step, because
// it decides whether the stats and the sound follow.
Coroutine PowerUpResultPanel::CountUp() {
	float seconds = levelSeconds;
	while (work->Exp() < after.exp && work->Level() < work->maxLevel) {
		const int from = work->Exp(), level = work->Level();
		const int step = std::min(work->ExpAtNextLevel(), after.exp) - from;
		// Without progress the loop would never end.
		if (step < 1) break;
		// A value left from the last run could be higher than this run ever gets, and would
		// silence it.
		lastTick = -1;
		const auto show = [this, from, step](float value) {
			Tick(value, float(step));
			ShowExperience(from + int(value));
		};
		Tween(Object()).Value(0, float(step), seconds, show).Ease(Ease::Linear);
		co_await Seconds(seconds);

		// The tween shows whole numbers on the way; this puts `work` exactly on the step's end,
		// from which the next pass starts.
		work->SetExp(from + step);
		ShowExperience(work->Exp());
		if (work->Level() == level) continue;
		SoundManager::Se().Play(SoundId::LevelUp);
		ShowLevel(work->Level());
		ShowStats(StatsOf(*work));
		PressEffect::Pop(levelLabel->Object());
		if (onLevelUp) onLevelUp();
		co_await Seconds(seconds / 2);
		// The runs last 0.4 seconds, then 0.328, then about 0.269; after the ninth new level they
		// stay at 0.07.
		seconds = std::max(seconds * haste, shortestLevel);
	}
	if (after.boosts > before.boosts || after.skillLevel > before.skillLevel) {
		SoundManager::Se().Play(after.boosts >= master::mostBoosts ? SoundId::Maximum : SoundId::Reveal);
		// This sets the boost bar to its end already; FillBoosts then runs it again from the old
		// share.
		ShowExtra(after);
		Motion::TapPop(extraLabel->Object());
		co_await FillBoosts();
	}
	co_await CountStats();
	End();
}

Coroutine PowerUpResultPanel::FillBoosts() {
	constexpr float seconds = 0.4f;
	const auto show = [this](float boosts) { ShowBoosts(boosts); };
	Tween(Object()).Value(float(before.boosts), float(after.boosts), seconds, show).Ease(Ease::OutCubic);
	co_await Seconds(seconds);
	// If only the skill level rose, the wait is kept but there is no burst.
	if (after.boosts == before.boosts) co_return;
	// The burst sits at the right end of the filled part, so the bar's scale must have its final
	// value by now.
	const float end = boostPlace.x + boostPlace.width * boostShare->LocalScale().x;
	const Vec3 place{end, boostPlace.y + boostPlace.height / 2, -20};
	PlayEffect("burst", Object(), place, Look::accent, 0.4f);
}

// Boosts, and a new form, change them without a level.
Coroutine PowerUpResultPanel::CountStats() {
	// Starts from what the levels have already brought `work`, so just the rest is counted. From
	// 100 to 130, a share of 0.5 shows 115. Without a difference there is neither a sound nor a
	// wait.
	const std::array<int, 3> from = StatsOf(*work);
	if (from == after.stats) co_return;
	SoundManager::Se().Play(SoundId::GaugeFills);
	const auto show = [this, from](float share) {
		std::array<int, 3> now = from;
		for (std::size_t i = 0; i < now.size(); ++i) now[i] += int((after.stats[i] - from[i]) * share);
		ShowStats(now);
	};
	Tween(Object()).Value(0, 1, statSeconds, show).Ease(Ease::OutCubic);
	co_await Seconds(statSeconds);
}

void PowerUpResultPanel::Tick(float value, float span) {
	// A run of 120 ticks at steps of at least 20. As lastTick starts at -1, the first comes at 19.
	if (value - lastTick < span / ticks) return;
	lastTick = value;
	SoundManager::Se().Play(SoundId::Experience);
}

void PowerUpResultPanel::Skip() {
	if (!onFinished) return;
	Stop(counting);
	End();
}

void PowerUpResultPanel::End() {
	// A tween that still runs would write over the final numbers, so they stop first.
	StopTweens(Object());
	ShowEnd();
	// The callback is taken out before it is called, so it is told once, and it may start another
	// show without its new callback being lost.
	if (const Fn tell = std::exchange(onFinished, {})) tell();
}

void PowerUpResultPanel::ShowEnd() {
	// ShowExperience reads level and span from `work`, so the goal has to be in place before it.
	work = goal;
	ShowLevel(after.level);
	ShowExperience(after.exp);
	ShowStats(after.stats);
	ShowExtra(after);
}

void BuildPowerUpResultPanel(GameObject& root) {
	auto& panel = root.Add<PowerUpResultPanel>();
	const auto left = [&](float x, float y, int size, Colour colour, float room) -> TextLabel& {
		return AddLabel(
			root, "", x, y, -2, {.size = size, .colour = colour, .anchor = Anchor::Left, .width = room});
	};
	const auto right = [&](float x, float y, int size, Colour colour) -> TextLabel& {
		return AddLabel(root, "", x, y, -2, {.size = size, .colour = colour, .anchor = Anchor::Right});
	};
	AddFrame(root, "panel", {0, 0, width, height});
	panel.icon = Prefab("ui/card_icon").Spawn<CardIcon>(root, {74, -76, -2});
	panel.nameLabel = left(142, 36, Look::title - 4, Look::text, 0);
	panel.nameLabel->fitScaleWidth = 440; // two names
	panel.levelLabel = left(142, 72, Look::body, Look::accent, 260);
	panel.nextLabel = right(582, 74, Look::small, Look::quiet);
	panel.gauge = AddGauge(AddPart(root, "experience", 122, 90, -8), {24, 10, 432, 22}, {480, 42});
	panel.percentLabel = AddLabel(root, "", 362, 110, -18, {.size = Look::small, .shadow = true});
	panel.totalLabel = left(24, 152, Look::small, Look::quiet, 0);
	// Begins where the total does; ShowExperience moves it behind the text.
	panel.gainLabel = left(24, 152, Look::small + 2, Look::good, 0);
	panel.eventPlate = AddFrame(root, "plate", {36, 104, 76, 30}, -14);
	panel.eventLabel = AddLabel(root, "", 74, 119, -15, {.size = Look::small});
	panel.extraLabel = right(582, 152, Look::small + 2, Look::accent);
	panel.extraLabel->fitScaleWidth = 265;
	panel.newSkill = AddPart(root, "new skill", 0, 0, -3);
	AddTouchBox(*panel.newSkill, {392, 134, 200, 36});
	// Holds the icon alone, which Show has given the new card, so the details are those of the
	// result.
	panel.newSkill->Add<TapButton>().onClick = [icon = panel.icon] {
		SoundManager::Se().Play(SoundId::Confirm);
		CardIcon::ShowDetails(*icon);
	};
	GameObject& boosts = AddPart(root, "boosts", boostPlace.x, boostPlace.y, -2);
	AddWhite(boosts, {0, 0, boostPlace.width, boostPlace.height}, 0, {1, 1, 1, 0.16f});
	panel.boostGauge = boosts;
	// The bar is only 5 high, so its touch area is widened to 190 by 49.
	AddTouchBox(boosts, {-20, -34, boostPlace.width + 40, boostPlace.height + 44});
	boosts.Add<TapButton>().onClick = [] {
		SoundManager::Se().Play(SoundId::Confirm);
		DialogBuilder::Show(DialogPresets::Notice("boosts", {}, {{"limit", master::mostBoosts}}));
	};
	// Its origin is the bar's left end, so scaling it lets the share grow to the right.
	panel.boostShare = AddPart(boosts, "share", 0, 0, -1);
	AddWhite(*panel.boostShare, {0, 0, boostPlace.width, boostPlace.height}, 0, Look::accent);

	constexpr std::array captions{"hit_points", "attack", "recovery"};
	// The captions follow the order of CardSnapshot's stats, since ShowStats fills the rows by
	// index. The rows stand at 188, 222 and 256.
	for (std::size_t i = 0; i < captions.size(); ++i) {
		const float y = 188 + 34 * i;
		AddLabel(root, captions[i], 24, y, -2,
			{.size = Look::small + 2, .colour = Look::quiet, .anchor = Anchor::Left});
		panel.statLabels[i].before = right(290, y, Look::small + 4, Look::text);
		panel.statLabels[i].arrow =
			AddLabel(root, "", 318, y, -2, {.size = Look::small + 4, .colour = Look::quiet});
		panel.statLabels[i].after = right(420, y, Look::small + 4, Look::text);
		panel.statLabels[i].gain = right(540, y, Look::small + 4, Look::good);
	}
}
