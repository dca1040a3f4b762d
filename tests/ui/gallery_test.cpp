/*
 * Draws screens, dialogs and effects offscreen and saves pictures for people to look at; there are
 * no expectations on what they show. Sample screens are registered as prefabs under their numbers,
 * and stage.Show then opens them by number. Dialogs go through one helper that closes the last
 * box, waits, opens the next and takes the picture. The effects are shot at fixed ages, so that
 * pictures from different runs can be compared.
 */
#include "game/data/requests/gifts.h"
#include "game/net/game_server.h"
#include "game/ui/dialogs/channel_confirm_dialog.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/dialogs/dialog_window.h"
#include "game/ui/effects/effect_gallery.h"
#include "game/ui/framework/grid_list_screen.h"
#include "game/ui/framework/menu_list_screen.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/login_bonus_calendar.h"
#include "game/ui/widgets/team_panels.h"
#include "tests/ui/ui_stage.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

namespace {

// Thirty rows that mix what a row can hold: every fourth has a long text, the icons alternate, and
// every third has a count, so 12 has both a long text and a count.
class SomeRows : public MenuListScreen {
public:
	bool Prepare() override {
		std::vector<RowPointer> records;
		for (int i = 1; i <= 30; ++i) {
			auto record = std::make_shared<RowRecord>();
			record->text = GameText::Get("player_" + std::to_string(i)) +
						   (i % 4 ? "" : " of the very long and winding names");
			record->icon = i % 2 ? "star" : "stamina";
			record->count = i % 3 ? 0 : i;
			records.push_back(record);
		}
		BuildList(records);
		SetHeader(true, "Newest first");
		return MenuListScreen::Prepare();
	}
	void OnListItemSelected(MenuRow&) override {}
};

// Seventy cards, enough to scroll, whose second number runs from 1 to 30 and starts again: the
// card for i = 69 gets 1 + 69 % 30 = 10. The two special cells close the list.
class SomeCards : public GridListScreen {
public:
	std::vector<IconData> BuildEntries() override {
		std::vector<IconData> cards;
		for (int i = 0; i < 70; ++i) cards.emplace_back(std::make_shared<Card>(i + 1, 1 + i % 30));
		cards.emplace_back(IconData::EmptySlot);
		cards.emplace_back(IconData::MoreRoom);
		return cards;
	}
	void ConfigureCell(const IconData&, CardCell& cell) override {
		cell.ShowSortValue(CardCell::Value::Level);
	}
	void OnCellTapped(const IconData&, CardCell&) override {}
	std::vector<TimedAction> BuildSortMenu() override {
		return {{"Newest first", {}, true}, {"Attack", {}}, {"Experience as material", {}}};
	}
};

// Gives either list screen the same title and both side buttons. As a template it yields a plain
// function for each screen class, which is what gets registered as the prefab.
template <class Screen> void BuildScreen(GameObject& root) {
	auto& screen = root.Add<Screen>();
	screen.titleKey = "screen_100001";
	screen.sideKey1 = "screen_100012";
	screen.sideKey2 = "screen_100003";
	screen.mainSideButton = 2;
	screen.usesSideButton1 = screen.usesSideButton2 = true;
}

} // namespace

class SomePanels : public ScreenBase {
public:
	void OnEnter() override {
		TeamCards team;
		// Four different cards: 3, 16, 29 and 42, with 7 to 10 as their second number. The detail
		// panel below shows the one in slot 1, which is 16.
		for (int i = 0; i < 4; ++i) team.slots[i] = std::make_shared<Card>(3 + 13 * i, 7 + i);
		Prefab("ui/team").Spawn<TeamSummaryPanel>(Object(), {15, -180, 0}).SetTeam(team, 20);
		Prefab("ui/card_detail").Spawn<CardDetailPanel>(Object(), {15, -510, 0}).Show(team.slots[1]);
	}
};

// Writes pictures to look at: one screen and one dialog of every kind.
TEST(Gallery, ShowsEveryWidget) {
	UiStage stage(Display::Offscreen);
	Prefab::Register("screen/30001", BuildScreen<SomeRows>);
	Prefab::Register("screen/100001", BuildScreen<SomeCards>);

	Prefab::Register("screen/120001", [](GameObject& root) {
		auto& screen = root.Add<SomePanels>();
		screen.titleKey = "screen_120001";
		screen.usesMenu = false;
	});

	stage.Show(120001);
	stage.Shoot("panels");
	stage.Show(30001);
	stage.Shoot("rows");
	stage.Show(100001);
	stage.Shoot("cards");
	// The cast holds only because screen 100001, registered above as SomeCards, was shown just
	// before. Another order of these lines would break it.
	ChoiceMenu::Show(static_cast<SomeCards*>(ScreenManager::CurrentScreen())->BuildSortMenu());
	stage.Run(0.4f);
	stage.Shoot("choices");
	ChoiceMenu::Close();

	// The first wait lets the old box finish closing, the second lets the new one finish opening;
	// without them a picture would catch both in motion.
	const auto shoot = [&](const char* name, const Fn& show) {
		DialogBuilder::CloseCurrent();
		stage.Run(0.6f);
		show();
		stage.Run(0.6f);
		stage.Shoot(name);
	};
	// Returns a function that holds its own copy of the box, since shoot opens it only after the
	// old one has gone.
	const auto show = [](DialogBuilder box, DialogType type = DialogType::Normal) {
		return [=] { DialogBuilder::Show(box, type); };
	};
	DialogBuilder three("Three ways", "Long words wrap between words, and the window grows with what it has "
									  "to say. It never cuts anything off.");
	// With the button that a titled box brings along, these make three.
	three.AddButton("Left").AddButton("Right");
	shoot("dialog_confirm", show(DialogPresets::StaminaOffer({}, {})));
	shoot("dialog_notice", show(DialogPresets::StaminaFull(), DialogType::Notice));
	shoot("dialog_waiting", [] {
		DialogBuilder::Show(DialogPresets::Waiting());
		DialogWindow::ForwardToAlternate(5, 10);
	});
	// The waiting window has a place of its own beside the current dialog, so it is closed
	// separately before the next picture.
	DialogWindow::CloseAlternate();
	shoot("dialog_tip", [] {
		DialogBuilder::Show(DialogPresets::ModeTwoNotice());
		// The tip is photographed in the state in which the game could already go on but leaves it
		// standing to be read.
		DialogWindow::ContinueAfterWaiting({});
	});
	DialogWindow::CloseAlternate();
	shoot("dialog_three", show(three, DialogType::Unfold));
	shoot("dialog_login",
		[] { DialogBuilder::Show(ChannelConfirmDialog("login_change", "ZQ", "Pixtal", {})); });
	shoot("dialog_places", [] { DialogPresets::AskBoxPlaces([](int) {}); });
	shoot("dialog_calendar", [] {
		namespace Rewards = GameJSON::Rewards;
		DialogBuilder box;
		box.title = "Seven days";
		box.SetContent(LoginBonusCalendar::Create(
			{.today = 3,
				.days = {{Rewards::Coins, 3000, true}, {Rewards::Stamina, 5}, {Rewards::Diamonds, 1},
					{Rewards::FriendPoints, 400}, {Rewards::Coins, 10000}, {Rewards::Diamonds, 2},
					{Rewards::OneCard, 56}}})
						   .Object());
		box.AddButton("");
		DialogBuilder::Show(std::move(box));
	});
	stage.Run(1.5f);
	// Taken once more 1.5 seconds later and under the same name, when the calendar has had time to
	// settle.
	stage.Shoot("dialog_calendar");
	// A fixed point on the screen: whoever changes the calendar's layout has to move it along.
	stage.Tap({449, 503}); // the monster of the last day
	stage.Run(1);
	stage.Shoot("dialog_calendar_monster");
}

// All effects at the same moments of their lives.
TEST(Gallery, ShowsEveryEffect) {
	UiStage stage(Display::Offscreen);
	Ref<EffectGallery> gallery;
	// The scene's function fills the local reference, so gallery must live as long as the scene
	// may be loaded, and it is used only after the short run that follows LoadScene.
	Scene::Register("effects", [&gallery] { gallery = EffectGallery::Open(); });
	stage.engine.LoadScene("effects");
	stage.Run(0.1f);
	gallery->PlayAll();
	float age = 0;
	for (const float moment : {0.1f, 0.2f, 0.35f, 0.55f, 0.8f, 1.2f}) {
		// Runs only the difference to the last moment: 0.1, 0.1, 0.15, 0.2, 0.25 and 0.4 seconds.
		// The old age is handed out while the new one is stored.
		stage.Run(moment - std::exchange(age, moment));
		stage.Shoot(fmt::format("effects_{:.2f}", moment));
	}
}
