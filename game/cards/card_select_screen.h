/*
 * Declares a list screen that remembers its choice by uid instead of by card, so that Prepare can
 * check it against the box as it is now and drop what has gone.
 */
#pragma once

#include "game/ui/framework/card_list_screen_base.h"

#include <set>

// 100012: sells cards. A touch chooses one, or takes it back.
class CardSelectScreen : public CardListScreenBase {
public:
	CardSelectScreen();
	Ref<TextLabel> sum;

	bool Prepare() override;
	std::vector<IconData> BuildCardEntries() override;
	void ConfigureCell(const IconData&, CardCell&) override;
	void OnEntryChosen(const IconData&, CardCell&) override;
	std::string_view Obstacle(const Card& card) const override { return WhyNotFree(card); }
	void OnSideButton2() override;

private:
	std::vector<CardPtr> Chosen() const;
	void ShowSum();

	std::set<int> chosen; // uids
};

void BuildCardSelectScreen(GameObject& root);
