#pragma once

#include "game/ui/framework/card_list_screen_base.h"

// 100004: what the chosen card is to take in, up to five others. A touch chooses one, or takes it back.
class CardPickScreen : public CardListScreenBase {
public:
	CardPickScreen();
	Ref<TextLabel> sum;

	void Initialize() override;
	bool Prepare() override;
	void OnShown() override;
	void OnBack() override;
	std::vector<IconData> BuildCardEntries() override;
	void ConfigureCell(const IconData&, CardCell&) override;
	void OnEntryChosen(const IconData&, CardCell&) override;
	std::string_view Obstacle(const Card&) const override;
	void OnSideButton2() override { ScreenBase::OnBack(); }

private:
	void ShowSum();

	std::array<CardPtr, 5> before; // what had been chosen when he came
};

void BuildCardPickScreen(GameObject& root);
