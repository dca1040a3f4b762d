/*
 * Fills the pause menu and tells what the battle has yielded so far. Going on and back both just
 * hide the shade, while the list of finds is worked out anew from the running battle each time it
 * is opened.
 */
#include "game/road/pause_screen.h"

#include "game/core/game_text.h"
#include "game/net/monster.h"
#include "game/road/battle_scene.h"
#include "game/ui/dialogs/dialog_builder.h"
#include "game/ui/framework/screen_cover.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/widgets/menu_catalogue.h"

#include <fmt/format.h>
#include <map>

namespace {

// What the fallen have left, also in this wave, and their coins.
std::string TellFound(const BattleController& rules) {
	std::vector<Drop> drops = rules.found;
	// Coins still lying on the field are added to the total: 300 and a drop of 50 make 350.
	// Amounts within found are not added.
	int coins = rules.coinTotal;
	for (const FieldDrop& left : rules.fieldObjects) {
		drops.push_back(left.drop);
		if (left.drop.kind == Drop::Amount) coins += left.drop.amount;
	}
	// Gathers equal monsters by id: two give one line with "2 × ", a single one has no number.
	std::map<int, int> monsters;
	for (const Drop& drop : drops)
		if (drop.kind == Drop::Card) ++monsters[drop.item];
	std::string told = GameText::FormatCount(coins, "pause_coin");
	for (const auto& [id, count] : monsters)
		told += fmt::format("\n{}{}", count > 1 ? fmt::format("{} × ", count) : "", Monster(id).Name());
	return told;
}

void ShowFound() {
	DialogBuilder box(GameText::Get("pause_found"), TellFound(BattleScene::Current()->battle->rules));
	box.centerMessage = true;
	DialogBuilder::Show(std::move(box));
}

} // namespace

bool PauseScreen::Prepare() {
	BuildList(MenuCatalogue::MakeRows(
		MenuCatalogue::pause, {{"pause_go_on", {ScreenShade::Hide}}, {"pause_found", {ShowFound}},
								  {"pause_give_up", {BattleScene::GiveUp}}}));
	// Styles a row of the finished list, so BuildList has to come first.
	list->Pool().front()->Get<MenuRow>()->SetButtonStyle(MenuRow::ButtonStyle::Main);
	return MenuListScreen::Prepare();
}

void PauseScreen::OnBack() {
	SoundManager::Se().Play(SoundId::Back);
	ScreenShade::Hide();
}

void BuildPauseScreen(GameObject& root) {
	auto& screen = root.Add<PauseScreen>();
	screen.titleKey = "screen_150010";
	screen.usesHeader = screen.usesMenu = false;
}
