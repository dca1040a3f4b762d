#pragma once

#include "game/ui/framework/menu_list_screen.h"
#include "game/ui/widgets/text_page.h"

// Which text the help and guide screens hand each other: GameServer::Player().Of<HelpChoice>().
struct HelpChoice {
	std::string pageTitle, pageText;
	Fn pageAction;    // of the help page
	int category = 0; // of the guide, from 1
	std::string topicTitle, topicText;
};

// Pages of the web site that explain things. One may hand over a gift code.
namespace HelpWeb {
enum Kind { First, Questions = 2, Buying, Privacy, Rules };
std::string Address(Kind);
void Open(Kind);
} // namespace HelpWeb

// 30012: where to look for help.
class HelpMenuScreen : public MenuListScreen {
public:
	bool Prepare() override;
	void OnListItemSelected(MenuRow&) override {}
};

// A screen that is one long text.
class TextScreen : public ScreenBase {
public:
	Ref<TextPage> page;
	float TransitionIn() override;
	float TransitionOut() override;
};

// 30013: the help inside the game, with the way to the browser.
class HelpPageScreen : public TextScreen {
public:
	bool Prepare() override;
	void OnSideButton1() override; // what the server says
	void OnSideButton2() override;
};

// 30005: what the guide is about.
class GuideCategoryScreen : public MenuListScreen {
public:
	bool Prepare() override;
	void OnListItemSelected(MenuRow&) override {}
};

// 30009: the topics of a category.
class GuideTopicListScreen : public MenuListScreen {
public:
	bool Prepare() override;
	void OnListItemSelected(MenuRow&) override {}
};

// 30008: one of them, to be read.
class GuideTopicScreen : public TextScreen {
public:
	bool Prepare() override;
};

void RegisterHelpScreens();
