#pragma once

#include "game/ui/look.h"
#include "game/ui/widgets/card_icon.h"
#include "game/ui/widgets/kind_icon.h"
#include "game/ui/widgets/list_entry.h"
#include "game/ui/widgets/text_label.h"

class CardCell;

// What a cell shows.
struct IconData {
	enum Kind {
		EmptySlot,
		OwnCard,
		Nothing,
		MoreRoom, // a place that the card box can grow by
		Reward,
		CardOfKind, // a preview of the monster `value`
		Unknown,
		RewardCard, // the same as a reward
		Picture     // the numbered picture `value`
	};
	Kind kind = Nothing;
	int value = 0;
	CardPtr card;
	std::function<void(const IconData&, CardCell&)> onShown;

	IconData() = default;
	IconData(Kind kind, int value = 0);
	explicit IconData(CardPtr card) : kind(OwnCard), card(std::move(card)) {}
};

// A square of a list: a card, reward or empty place with its marks and one value.
class CardCell : public ListEntry {
public:
	CardCell() { hiddenX = -640; }
	bool selectable = true, tappable = true;
	static constexpr float noteMargin = 9;

	void Enable();
	void SetData(IconData);
	const IconData& Data() const { return data; }
	enum class Value { Level, HitPoints, Attack, Recovery, SalePrice, MergeExperience, Rarity, None };
	void ShowSortValue(Value); // below the picture
	void SetTranslucent(bool), SetDarkened(bool), SetMarker(bool);
	void SetSelected(bool);
	void SetTypeShown(bool);                             // the sign of its type, where types matter
	void SetNote(std::string text, Colour = Look::text); // in the picture's corner; empty: none
	void ResetMarks();

	Ref<CardIcon> cardView;
	Ref<KindIcon> picture;
	Ref<Sprite> subElement, favourite, teamMark, typeMark, marker;
	Ref<Sprite> familyMark; // of one family with the card that is powered up: it gives more
	Ref<TextLabel> valueLabel, noteLabel;
	Ref<SlicedSprite> notePlate, selection;

private:
	void ShowCard(CardPtr);

	IconData data;
};
