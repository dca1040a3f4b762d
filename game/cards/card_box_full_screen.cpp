#include "game/cards/card_box_full_screen.h"

#include "game/cards/card_work.h"
#include "game/core/game_text.h"
#include "game/net/game_server.h"
#include "game/ui/card_box.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/game_main.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/menu_catalogue.h"

bool CardBoxFullScreen::Prepare() {
	GameServer::Player().Of<CardWork>().boxScreen = screenId;
	MenuCatalogue::Details details;
	const CardCollection& box = GameServer::Player().profile->cards;
	if (box.limit < master::largestCardBox)
		details["card_box_enlarge"] = {[] { CardBox::Enlarge(CardBox::GoOn); }};
	BuildList(MenuCatalogue::MakeRows(MenuCatalogue::boxFull, details));
	count->SetText(GameText::Format(box.IsOverLimit() ? "card_box_over" : "card_box_count",
		{{"count", box.Count()}, {"limit", box.limit}}));
	return MenuListScreen::Prepare();
}

void CardBoxFullScreen::OnBack() {
	SoundManager::Se().Play(SoundId::Back);
	const Fn go = GameServer::Player().returnAction;
	go ? go() : GameMain::GoHome();
}

void BuildCardBoxFullScreen(GameObject& root) {
	auto& screen = root.Add<CardBoxFullScreen>();
	screen.titleKey = "screen_170001";
	screen.rowPrefab = "row/offer";
	screen.SetListRect(15, 240, 625, 595);
	screen.count =
		AddLabel(root, "", screenSize.x / 2, 210, -4, {.size = Look::small, .colour = Look::quiet});
}
