/*
 * Builds and fills a screen with one row for all monsters and one for each of five elements.
 * BuildBookScreen makes the rows and notes their labels and gauges in books; Prepare later writes
 * the numbers into them. A touch on a row opens the monster book of its element, where 0 stands
 * for all.
 */
#include "game/cards/book_screen.h"

#include "game/cards/monster_book.h"
#include "game/cards/monster_book_screen.h"
#include "game/core/game_text.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/touch_box.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/tint_button.h"

#include <fmt/format.h>

// Counts again whenever the screen is prepared, so that monsters found in the meantime show up.
bool BookScreen::Prepare() {
	for (const Book& book : books) {
		const auto [owned, all] = MonsterBook::CountOf(book.element);
		book.count->SetText(GameText::Format("book_count", {{"found", owned}, {"all", all}}));
		// 30 of 120 give 25 percent. An empty book gives 0 instead of a division by zero.
		book.gauge->SetPercent(all > 0 ? 100.0f * float(owned) / float(all) : 0, false);
	}
	return ScreenBase::Prepare();
}

float BookScreen::TransitionIn() {
	// The shelf starts its own movement here, but the time returned is that of the base alone.
	shelf->Show();
	return ScreenBase::TransitionIn();
}

float BookScreen::TransitionOut() {
	shelf->Hide();
	return ScreenBase::TransitionOut();
}

static void OpenBook(int element) {
	SoundManager::Se().Play(SoundId::Confirm);
	MonsterBookScreen::Open(element);
}

void BuildBookScreen(GameObject& root) {
	constexpr int elements = 5;
	constexpr float left = 15, width = 610, height = 92, step = 100;
	auto& screen = root.Add<BookScreen>();
	screen.titleKey = "screen_30002";
	screen.backScreen = ScreenId::OthersMenu;

	GameObject& shelf = AddPart(root, "shelf", left, 196);
	screen.shelf = shelf.Add<SlidePanel>();
	screen.shelf->endX = left;
	// Runs from 0 up to and including 5, which makes six rows. They begin 100 apart and are 92
	// high, so 8 stay free between them; row 3 begins at 300 within the shelf.
	for (int element = 0; element <= elements; ++element) {
		GameObject& row = AddPart(shelf, fmt::format("book {}", element), 0, step * float(element));
		AddTouchBox(row, {0, 0, width, height});
		row.Add<TintButton>().onClick = [element] { OpenBook(element); };
		AddFrame(row, "row", {0, 0, width, height});
		if (element == 0)
			AddSprite(row, "ui/goods", "monsters", 48, height / 2, -2).scale = Vec2(0.7f);
		else
			AddSprite(row, Look::common, fmt::format("element_{}", element), 48, height / 2, -2);
		const std::string name = element == 0 ? "book_all" : fmt::format("element_{}", element);
		AddLabel(row, name, 92, 28, -2, {.anchor = Anchor::Left, .width = 300});
		// The element is kept with the label and gauge, so Prepare needs no rule about the order
		// of the rows.
		BookScreen::Book book{.element = element};
		book.count = AddLabel(
			row, "", width - 28, 28, -2, {.colour = Look::accent, .anchor = Anchor::Right, .width = 200});
		book.gauge = AddGauge(AddPart(row, "filled", 78, 45, -8), {24, 10, 464, 22}, {512, 42});
		screen.books.push_back(book);
	}
}
