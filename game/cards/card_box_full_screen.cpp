/*
 * Lists the ways out for a player whose card box is too full, with the count of his cards above.
 * Going back leads on to where he was headed once there is room, and otherwise to the usual back
 * screen.
 */
#include "game/cards/card_box_full_screen.h"

#include "game/core/game_text.h"
#include "game/net/game_server.h"
#include "game/ui/card_box.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/menu_catalogue.h"

bool CardBoxFullScreen::Prepare() {
	MenuCatalogue::Details details;
	const CardCollection& box = GameServer::Player().profile->cards;
	// A box of the largest size can't grow, so its row gets no action to enlarge it.
	if (box.limit < master::largestCardBox)
		details["card_box_enlarge"] = {[] { CardBox::Enlarge(CardBox::GoOn); }};
	BuildList(MenuCatalogue::MakeRows(MenuCatalogue::boxFull, details));
	// Both texts take the same two numbers; the wording alone tells whether the limit is passed.
	count->SetText(GameText::Format(box.IsOverLimit() ? "card_box_over" : "card_box_count",
		{{"count", box.Count()}, {"limit", box.limit}}));
	return MenuListScreen::Prepare();
}

void CardBoxFullScreen::OnBack() {
	// Where he wanted to go they would send him here again.
	if (GameServer::Player().IsCardBoxOverLimit()) return MenuListScreen::OnBack();
	SoundManager::Se().Play(SoundId::Back);
	CardBox::GoOn();
}

void BuildCardBoxFullScreen(GameObject& root) {
	auto& screen = root.Add<CardBoxFullScreen>();
	screen.titleKey = "screen_170001";
	screen.backScreen = ScreenId::AreaMap;
	screen.rowPrefab = "row/offer";
	screen.SetListRect(15, 240, 625, 595);
	screen.count =
		AddLabel(root, "", screenSize.x / 2, 210, -4, {.size = Look::small, .colour = Look::quiet});
}
