#pragma once

#include "game/cards/card_sequence_player.h"
#include "game/cards/power_up_result_panel.h"
#include "game/ui/framework/screen_base.h"
#include "game/ui/widgets/orbit_ring.h"

// The screens that show what a card has become: others are drawn into it, it shines, and its numbers run from
// the old to the new. A touch hurries them while it lasts, and ends the counting.
class CardShow : public ScreenBase {
public:
	Ref<Sprite> hero, glow;
	Ref<PowerUpResultPanel> numbers;
	Ref<TextLabel> headline, hint;
	Ref<TapButton> touch;
	Ref<CardSequencePlayer> player;

	bool Prepare() override;
	float TransitionIn() override;
	void OnShown() override;
	void OnLeave() override;
	void OnBack() override; // first ends the show
	void OnSideButton1() override;
	void OnTouch();

protected:
	virtual void Change() {} // at the height of the show
	virtual std::string Headline() const = 0;
	void ShowMonster(int id);
	void Burst(int sparks, float speed);

	CardPtr after;

private:
	Coroutine Play();
	void Hurry();
	void StartCounting();
	void SetFlash(float amount);
	void Finish();
	void Celebrate();

	void AddGuests(), TakeIn(GameObject&guest);

	Ref<OrbitRing> guests; // the cards that it takes in; a touch on one brings it at once
	Routine show;
	enum class Part { Show, Numbers, Over } part = Part::Show;
};

// 100009: after a merge.
class PowerUpResultScreen : public CardShow {
public:
	static constexpr const char* seenKey = "has_powered_up"; // of PrefsStore
	void OnEnter() override;
	void OnSideButton2() override; // once more

protected:
	std::string Headline() const override;
};

// 100011: the old form becomes the new one.
class EvolutionResultScreen : public CardShow {
public:
	bool Prepare() override;
	void OnSideButton2() override; // how it looks from near

protected:
	void Change() override;
	std::string Headline() const override;
};

void BuildPowerUpResultScreen(GameObject& root);
void BuildEvolutionResultScreen(GameObject& root);
