#pragma once

#include "game/net/card.h"
#include "game/ui/framework/tap_button.h"
#include "game/ui/widgets/label_button.h"

class CardDetailPanel;
class PageFlipper;

// A card in full size, over everything but dialogs.
class ItemRevealView : public BehaviourBase {
public:
	Ref<GameObject> window; // grows and shrinks
	Ref<Sprite> dim, picture, glow, flash;
	Ref<CardDetailPanel> details;
	Ref<PageFlipper> pages; // its numbers, its story
	Ref<LabelButton> closeButton, bookButton;
	Ref<TextLabel> bookText;

	void Setup(CardPtr);
	void RevealAt(Vec2 place, Fn onClosed); // design space
	// With a show that grows with the card's rarity: it comes out of its egg, else from below, …
	void Reveal(Ref<GameObject> egg, Fn onClosed);
	void RevealSettled(Fn onClosed); // … or is there already
	void Settle();                   // ends the opening at once
	void Close();
	bool IsOpen() const { return open; }
	void TurnPage(); // from its numbers to its story, and back

private:
	void Begin(Fn onClosed);
	void SetOpen(float share, Vec2 from);
	void ShowBook(bool);
	void BeginShow(Fn onClosed);
	Coroutine PlayRise(), PlaySettled();
	Coroutine Float(float seconds);
	void Lift(float share);
	void Burst(int sparks, float speed);

	CardPtr card;
	Fn onClosed;
	Routine rise; // the show for a new card
	Vec3 picturePlace{}, risesFrom{};
	bool open = false, closing = false, isNew = false, showsBook = false;
};

namespace ItemRevealer {

// All end with `onClosed`, when the player has closed them.
void ShowAt(CardPtr, Ref<GameObject> placeholder, Fn onClosed = {}); // grows out of its small picture
void Show(CardPtr, Ref<GameObject> egg, Fn onClosed);                // one that he has just got
void ShowCard(CardPtr, Fn onClosed);                                 // the same, without its way there

} // namespace ItemRevealer

void BuildItemReveal(GameObject& root);
