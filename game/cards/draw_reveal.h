#pragma once

#include "game/cards/card_sequence_player.h"
#include "game/cards/draw_light.h"
#include "game/ui/widgets/text_label.h"

// One drawn card comes out of its ball. The light rises step by step to the card's rarity, and nobody knows
// where it will stop.
class DrawReveal : public BehaviourBase {
public:
	enum class Pace { Slow, Brief }; // brief: only the rare ones take their time

	Coroutine Play(DrawnCard, Pace);
	void ShowAtOnce(const DrawnCard&);
	void Clear();

	Ref<CardSequencePlayer> player;
	Ref<Sprite> glow, ball, picture, flash;
	Ref<GameObject> light, words, newMark; // the light turns
	std::vector<Ref<Sprite>> rays;
	Ref<TextLabel> name, kind;
	std::vector<Ref<Sprite>> stars;

private:
	Coroutine Brighten(int rarity, Pace);
	Coroutine Open(DrawnCard, Pace);
	void SetLight(int rarity);
	void SetCard(const DrawnCard&);
};

DrawReveal& AddReveal(GameObject& parent, Vec2 middle, CardSequencePlayer&);
