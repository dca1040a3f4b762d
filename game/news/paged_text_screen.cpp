/*
 * Shows the news one page at a time, each fetched by its number. Entering, turning and touching a
 * lost page all go through Request, and the answer comes back in OnPageText, which checks that it
 * still fits the page wanted. The number of pages belongs to the player's data and can change
 * between request and answer, so it is read afresh each time.
 */
#include "game/news/paged_text_screen.h"

#include "game/core/game_text.h"
#include "game/net/game_server.h"
#include "game/net/sync_value_manager.h"
#include "game/news/web_text_fetcher.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/scenery.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/touch_box.h"
#include "game/ui/ui_parts.h"

int PagedTextScreen::PageCount() const { return GameServer::Player().news.pages; }

void PagedTextScreen::OnEnter() { Request(); }

void PagedTextScreen::Request() {
	UpdateArrows();
	again->SetActive(false);
	WebTextFetcher::Instance().Request(currentPage, [self = Ref(this)](int page, const std::string& text) {
		if (self) self->OnPageText(page, text);
	});
}

void PagedTextScreen::OnPageText(int page, const std::string& text) {
	if (page != currentPage) return; // the player has turned on meanwhile
	const int count = PageCount();
	if (currentPage > std::max(count, 1)) { // it is there no more
		// If page 5 is wanted and 3 are left, page 3 is asked for instead. With no news the page
		// becomes 1, which passes the check above, so the requests do not go on for ever.
		currentPage = std::max(count, 1);
		return Request();
	}
	UpdateArrows();
	// The first line is the title. In "Sale\nToday" end is 4 and the body starts at 5; without a
	// line break all of it is title and the body is empty.
	const std::size_t end = std::min(text.find('\n'), text.size());
	again->SetActive(text.empty() && count > 0);
	if (count == 0)
		pageView->SetText(GameText::Get("news_empty_title"), GameText::Get("news_empty_text"));
	else if (text.empty())
		pageView->SetText(GameText::Get("news_lost_title"), GameText::Get("news_lost_text"));
	else
		pageView->SetText(text.substr(0, end), text.substr(std::min(end + 1, text.size())));
	// A page that was lost is not noted as read.
	if (!text.empty() || count == 0) SyncValueManager::Instance().NoteRead(currentPage, count);
}

void PagedTextScreen::UpdateArrows() {
	const int count = PageCount();
	counter->SetText(
		count > 1 ? GameText::Format("news_page", {{"page", currentPage}, {"count", count}}) : "");
	// The pages on either side: on page 2 of 5 these are 1 newer and 3 older.
	SetSideButton1Value(currentPage - 1);
	SetSideButton2Value(count - currentPage);
}

void PagedTextScreen::OnSideButton1() {
	if (currentPage > 1) --currentPage;
	Request();
}

void PagedTextScreen::OnSideButton2() {
	// On the last page the number stays, but the page is asked for again.
	if (currentPage < PageCount()) ++currentPage;
	Request();
}

float PagedTextScreen::TransitionIn() {
	pageView->SlideIn();
	return ScreenBase::TransitionIn();
}

float PagedTextScreen::TransitionOut() {
	pageView->SlideOut();
	WebTextFetcher::Instance().ClearCache(); // next time there may be others
	return ScreenBase::TransitionOut();
}

void BuildPagedTextScreen(GameObject& root) {
	auto& screen = root.Add<PagedTextScreen>();
	screen.titleKey = "screen_190001";
	screen.backScreen = ScreenId::OthersMenu;
	screen.usesSideButton1 = screen.usesSideButton2 = true;
	screen.sideKey1 = "news_newer";
	screen.sideKey2 = "news_older";
	AddBackground(root, 5);
	constexpr Rect page{20, 186, 600, 574};
	screen.pageView = TextPage::Create(root, page);
	screen.counter = AddLabel(root, "", page.x + page.width - 28, page.y + page.height - 26, -4,
		{.size = Look::small, .colour = Look::quiet, .anchor = Anchor::Right});

	GameObject& over = AddPart(root, "again", page.x, page.y, -60);
	AddTouchBox(over, {0, 0, page.width, page.height});
	screen.again = over.Add<TapButton>();
	screen.again->onClick = [&screen] {
		SoundManager::Se().Play(SoundId::Confirm);
		screen.Request();
	};
	over.SetActive(false);
}
