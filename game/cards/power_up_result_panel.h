#pragma once

#include "game/net/card.h"
#include "game/ui/widgets/card_icon.h"
#include "game/ui/widgets/percent_gauge.h"
#include "game/ui/widgets/slide_panel.h"
#include "game/ui/widgets/text_label.h"

#include <array>
#include <optional>

// The numbers of a card that this panel shows.
struct CardSnapshot {
	int level = 0, maxLevel = 0, exp = 0, cost = 0, boosts = 0;
	int skill = 0, skillLevel = 0, leaderSkill = 0;
	std::array<int, 3> stats{}; // hit points, attack, recovery

	CardSnapshot() = default;
	explicit CardSnapshot(const Card&);
};

// A card beside what it becomes. Played, its numbers run from the old to the new, one level at a time.
class PowerUpResultPanel : public SlidePanel {
public:
	void Preview(const Card& before, const Card& after); // at once
	void Show(const Card& before, const Card& after);    // as it was; then Play, once
	void Play(Fn onFinished);
	void Skip(); // to the end

	Fn onLevelUp; // at each new level

	Ref<CardIcon> icon;
	Ref<TextLabel> nameLabel, levelLabel, totalLabel, gainLabel, nextLabel, percentLabel, extraLabel;
	Ref<TextLabel> eventLabel; // how much more everything gives today
	Ref<SlicedSprite> eventPlate;
	Ref<PercentGauge> gauge;
	struct StatLabels {
		Ref<TextLabel> before, arrow, after, gain;
	};
	std::array<StatLabels, 3> statLabels;
	Ref<GameObject> newSkill;               // leads to its details
	Ref<GameObject> boostGauge, boostShare; // the way to all the boosts that it can hold

private:
	Coroutine CountUp();
	Coroutine CountStats();
	void ShowLevel(int level);
	void ShowExperience(int exp, bool animate = false);
	void ShowStats(const std::array<int, 3>&);
	void ShowExtra(const CardSnapshot&);
	void ShowEvent();
	void ShowBoosts(float boosts);
	Coroutine FillBoosts();
	void Tick(float value, float span);
	void End(), ShowEnd();

	std::optional<Card> work, goal; // goes from the old card to the new one
	CardSnapshot before, after;
	Fn onFinished;
	Routine counting;
	float lastTick = -1;
};

void BuildPowerUpResultPanel(GameObject& root);
