#pragma once

#include "engine/render.h"
#include "game/core/time_window.h"
#include "game/net/card.h"
#include "game/ui/framework/tap_button.h"
#include "game/ui/widgets/text_label.h"

// The small picture of one card or monster. Tapped, a card shows its details.
class CardIcon : public TapButton {
public:
	static CardIcon& Create(Ref<GameObject> parent = {});
	static CardIcon& CreateEmpty(Ref<GameObject> parent = {});
	static CardIcon& Spawn(CardPtr, Ref<GameObject> parent = {});
	static CardIcon& CreateForMonster(int id, Ref<GameObject> parent = {}); // takes no taps

	void Clear(), SetCard(CardPtr), SetMonsterId(int);
	const CardPtr& GetCard() const { return card; }

	void SetTranslucent(bool), SetDarkened(bool), SetBrightness(float); // 0-1
	void Flash(bool fadeIn, float seconds, Fn done = {});
	void SetOverlay(bool visible, Colour);
	void CountDownTo(int time); // for what ends then, by the server's clock: tells how long it still lasts
	void SetBadge(int kind);    // 1-5, others hide it
	// In place of the monster; none: hides it. One that isn't square is squeezed into the square, unless it
	// may keep its shape.
	void SetPicture(std::shared_ptr<Texture>, bool keepsShape);

	Ref<Sprite> frame, face, picture, badge;
	Ref<SlicedSprite> overlay, flash;

	// Opens the details of the card, once `showDetails` is set by who can show them.
	static void ShowDetails(CardIcon&);
	static inline std::function<void(CardIcon&)> showDetails;

private:
	void ShowMonster(int id, int element);
	void ShowTimeLeft();

	CardPtr card;
	TimeWindow stay;
	Ref<TextLabel> timeLabel;
	Routine countdown;
};
