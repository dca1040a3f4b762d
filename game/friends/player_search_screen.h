#pragma once

#include "engine/input.h"
#include "game/net/player_records.h"
#include "game/ui/framework/screen_base.h"

// 130001: finds a player by his number, and tells the player's own.
class PlayerSearchScreen : public ScreenBase {
public:
	void OnShown() override;
	void Update() override;
	void OnLeave() override { keyboard.reset(); }
	void OnSideButton1() override; // shares the own number
	void OnSideButton2() override; // searches

	void Press(std::string_view key); // a digit, or "" to take one back
	static std::string Clean(const std::string& typed);

	Ref<TextLabel> field;

private:
	void Show(const std::string& typed);

	std::shared_ptr<TextEntry> keyboard; // listens as long as the screen is there
	std::string number;
};

void BuildPlayerSearchScreen(GameObject& root);
