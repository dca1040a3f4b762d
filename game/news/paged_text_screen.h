#pragma once

#include "game/ui/framework/screen_base.h"
#include "game/ui/widgets/text_page.h"

// 190001: the news, a page each, the newest first.
class PagedTextScreen : public ScreenBase {
public:
	void OnEnter() override;
	float TransitionIn() override;
	void OnSideButton1() override; // newer
	void OnSideButton2() override; // older
	float TransitionOut() override;

	int CurrentPage() const { return currentPage; }
	int PageCount() const;
	const std::string& Text() const { return pageView->Text(); }

private:
	void Request();
	void OnPageText(int page, const std::string& text);
	void UpdateArrows();

	Ref<TextPage> pageView;
	Ref<TextLabel> counter;
	Ref<TapButton> again; // over a page that did not come
	int currentPage = 1;

	friend void BuildPagedTextScreen(GameObject&);
};

void BuildPagedTextScreen(GameObject& root);
