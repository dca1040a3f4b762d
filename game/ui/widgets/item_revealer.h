#pragma once

#include "game/net/card.h"
#include "game/ui/framework/tap_button.h"
#include "game/ui/widgets/label_button.h"

class CardDetailPanel;
class PageFlipper;

// What others do meanwhile: as it begins to open, once it stands, as it begins to close, once it is gone.
struct RevealSteps {
	Fn opening, opened, closing, closed;
};

// A card in full size, over everything but dialogs.
class ItemRevealView : public BehaviourBase {
public:
	Ref<GameObject> window; // grows and shrinks
	Ref<Sprite> dim, picture, glow, flash;
	Ref<CardDetailPanel> details;
	Ref<PageFlipper> pages; // its numbers, its story
	Ref<LabelButton> closeButton, bookButton;
	Ref<TextLabel> bookName, bookText;
	Ref<SlicedSprite> bookFrame; // as high as its text

	void Setup(CardPtr);
	// Grows on its way from one place of the design space to another, where it stays.
	void OpenBetween(Vec2 from, Vec2 to, RevealSteps);
	// With a show that grows with the card's rarity: it comes out of its egg, else from below, …
	void Reveal(Ref<GameObject> egg, RevealSteps);
	void RevealSettled(RevealSteps); // … or is there already
	void Settle();                   // ends the opening at once
	void Touch(), TouchPaper();      // does so, then closes
	void TurnPage();                 // from its numbers to its story, and back

private:
	void Begin(RevealSteps);
	void ListenToBack();
	void SetOpen(float share, Vec2 from);
	void Close();
	void ShowBook(bool);
	void BeginShow(RevealSteps);
	Coroutine PlayRise(), PlaySettled();
	Coroutine Float(float seconds);
	void Lift(float share);
	void Burst(int sparks, float speed);

	CardPtr card;
	RevealSteps steps;
	Vec2 place = screenSize / 2.0f; // where it stands
	Routine rise;                   // the show for a new card
	Vec3 picturePlace{}, risesFrom{};
	double openSince = 0;
	bool open = false, closing = false, isNew = false, showsBook = false;
};

namespace ItemRevealer {

void ShowAt(CardPtr, Ref<GameObject> placeholder);    // grows out of its small picture
void Show(CardPtr, Ref<GameObject> egg, RevealSteps); // one that the player has just got
void ShowCard(CardPtr, RevealSteps);                  // the same, without its way there

} // namespace ItemRevealer

void BuildItemReveal(GameObject& root);
