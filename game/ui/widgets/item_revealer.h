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
	Ref<Sprite> dim, picture, glow;
	Ref<CardDetailPanel> details;
	Ref<PageFlipper> pages; // its numbers, its story
	Ref<LabelButton> closeButton, bookButton;
	Ref<TextLabel> bookText;

	void Setup(CardPtr);
	void RevealAt(Vec2 place, Fn onClosed); // design space
	void Reveal(Fn onClosed);               // with a show that grows with the card's rarity
	void Settle();                          // ends the opening at once
	void Close();
	bool IsOpen() const { return open; }
	void TurnPage(); // from its numbers to its story, and back

private:
	void Begin(Fn onClosed);
	void SetOpen(float share, Vec2 from);
	void ShowBook(bool);
	Coroutine PlayRise();
	void Burst(int sparks, float speed);

	CardPtr card;
	Fn onClosed;
	Routine rise; // the show for a new card
	Vec3 picturePlace{};
	bool open = false, closing = false, isNew = false, showsBook = false;
};

namespace ItemRevealer {

// Both end with `onClosed`, when the player has closed them.
void ShowAt(CardPtr, Ref<GameObject> placeholder, Fn onClosed = {}); // grows out of its small picture
void Show(CardPtr, Fn onClosed);                                     // one that he has just got

} // namespace ItemRevealer

void BuildItemReveal(GameObject& root);
