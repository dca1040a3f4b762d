#pragma once

#include "game/ui/framework/tap_button.h"

class Card;

// The small picture of one card or monster. A tap on a card opens its details.
class CardIcon : public TapButton {
public:
	static CardIcon& Create(Ref<GameObject> parent = {});
	static CardIcon& CreateEmpty(Ref<GameObject> parent = {});
	static CardIcon& Spawn(std::shared_ptr<Card>, Ref<GameObject> parent = {});
	static CardIcon& CreateForMonster(int monsterId, Ref<GameObject> parent = {});

	void Clear(), SetMonsterId(int), SetCard(std::shared_ptr<Card>);
	const std::shared_ptr<Card>& GetCard() const { return card; }

	void SetTranslucent(bool), SetDarkened(bool), SetBrightness(float);
	void Flash(bool fadeIn, float seconds, Fn done = {});
	void SetOverlay(bool visible, Colour);
	void SetBadge(int kind); // 1–5, others hide it
	void SetPicture(std::shared_ptr<Texture>, bool fitWide);
	Coroutine PlayPop(), PlayPopAndNotify(Fn done);

	Ref<Sprite> face, picture, badge, overlay, flash, frame;

	static std::string AtlasFor(int monsterId), SpriteFor(int monsterId);

private:
	void ShowMonster(int id), OnTap();

	std::shared_ptr<Card> card;
};
