#pragma once

#include "game/cards/card_work.h"
#include "game/cards/power_up_result_panel.h"
#include "game/net/game_catalogue.h"
#include "game/ui/framework/screen_base.h"
#include "game/ui/widgets/card_cell.h"
#include "game/ui/widgets/dim_text_button.h"

// A card, what it would become, and the others that this takes. All that it costs and brings stands here
// before it happens.
class CardWorkScreen : public ScreenBase {
public:
	Ref<PowerUpResultPanel> preview;
	Ref<SlidePanel> materials;
	std::array<Ref<CardCell>, 5> places;
	Ref<TextLabel> price, hint;

	bool Prepare() override;
	float TransitionIn() override;
	float TransitionOut() override;

protected:
	virtual void ShowWork(const Card& base) = 0;
	void ShowPrice(int coins);
	static bool CanPay(int coins); // else it is told
	// Sends the request; then `screen` shows what has become of the card.
	static void Send(std::function<void(int card, std::vector<int> materials, Fn, std::function<void(int)>)>,
		const std::vector<CardPtr>& materials, const char* refusal, int screen);
};

// 100003: one card takes in up to five others.
class PowerUpScreen : public CardWorkScreen {
public:
	void OnBack() override;        // gives the materials back
	void OnSideButton1() override; // another card
	void OnSideButton2() override; // merge

protected:
	void ShowWork(const Card& base) override;
};

// 100006: a card takes its next form, for the monsters that this needs.
class EvolutionScreen : public CardWorkScreen {
public:
	Ref<DimTextButton> way; // to where a missing one lives

	void OnSideButton2() override;
	void GoThere();

protected:
	void ShowWork(const Card& base) override;

private:
	void TellWhereToFind(int monster);
	std::string NamesOfMissing() const;
	std::vector<CardWork::Need> FindLeftOut() const;

	std::vector<CardPtr> used;
	FloorPtr home; // of the missing one that he reads about
};

void BuildPowerUpScreen(GameObject& root);
void BuildEvolutionScreen(GameObject& root);
