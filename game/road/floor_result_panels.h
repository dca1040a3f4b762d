#pragma once

#include "game/net/monster.h"
#include "game/ui/widgets/card_icon.h"
#include "game/ui/widgets/percent_gauge.h"
#include "game/ui/widgets/slide_panel.h"
#include "game/ui/widgets/text_label.h"

class OwnPlayerRecord;

// What was earned on a floor, in numbers.
class FloorResultPanel : public SlidePanel {
public:
	Ref<TextLabel> floorName, coins, points, experience, level, next;
	Ref<TextLabel> pointsReason, diamonds;
	Ref<PercentGauge> bar;

	void ShowRewards(int coins, int points, bool morePoints = false); // more: a friend has helped
	void ShowExperienceGain(int gain);
	void ShowPlayer(const OwnPlayerRecord&); // level and the way to the next
};

// What the enemies left behind: closed at first, then turned over one by one.
class FloorDropPanel : public SlidePanel {
public:
	Ref<SlicedSprite> frame;

	void SetDrops(std::vector<DropEntry>);
	int Count() const { return int(drops.size()); }
	CardPtr CardOf(int index) const { return drops[index].card; } // null: coins
	Ref<GameObject> PlaceOf(int index) const { return places[index]; }
	float Announce(int index); // something new is about to break out of it; seconds until it does
	void Reveal(int index);
	void LetTouch(); // now they may be looked at: a touch before was to hurry

private:
	std::vector<DropEntry> drops;
	std::vector<Ref<GameObject>> places;
};

void BuildFloorResultPanel(GameObject& root);
void BuildFloorDropPanel(GameObject& root);
