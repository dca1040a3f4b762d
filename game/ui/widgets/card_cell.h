#pragma once

#include "game/ui/widgets/card_icon.h"
#include "game/ui/widgets/kind_icon.h"
#include "game/ui/widgets/text_label.h"

class CardCell;

struct IconData {
	enum Kind { EmptySlot, OwnCard, Nothing, Reward25, Reward27, CardOfId, Reward28, CardOfId2, Object };
	int kind = Nothing, value = 0;
	std::shared_ptr<Card> card;
	std::function<void(const IconData&, CardCell&)> onShown;

	IconData() = default;
	IconData(int kind, int value); // kinds 5 and 7 make the card of the id `value`
	explicit IconData(std::shared_ptr<Card>);
};

// A square of a card list or team strip.
class ListIcon : public TapButton {
public:
	std::function<void(int, int)> onTapped; // called once at most
	float homeX = 0;

	void RememberHomeX();
	float SlideOut(float delay), SlideIn(float delay); // seconds
	void FireTapped(int a, int b);
	virtual void Enable() = 0;
	virtual void Disable() = 0;
	virtual void Refresh() {}
};

class CardCell : public ListIcon {
public:
	Ref<Sprite> frame, badge, element, subElement, teamMark, linkMark;
	Ref<TextLabel> valueLabel, numberLabel;
	Ref<GameObject> body, cover;
	bool selectable = true, tappable = true;

	void SetData(IconData), SetCard(std::shared_ptr<Card>);
	const IconData& Data() const { return data; }
	void ShowSortValue(int kind); // 0 level, 1–3 stats, 4–6 further values, 7 none
	void SetTranslucent(bool), SetDarkened(bool), SetMarker(bool);
	void ResetMarks();
	void Enable() override;
	void Disable() override;
	void Refresh() override;

private:
	IconData data;
	std::shared_ptr<Card> card;
	Ref<CardIcon> cardView;
	Ref<KindIcon> rewardPicture;
};
