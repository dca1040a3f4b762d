/*
 * Builds the help menu with its page and the three levels of the guide, and opens the web pages
 * that go with them. A row stores its choice in the player's HelpChoice and then changes the
 * screen, whose Prepare reads it, so the choice must be written before the change. Where nothing
 * is chosen yet, Prepare falls back to a first text. A web page can hand back a gift code, which
 * leads on to the code screen.
 */
#include "game/news/help_screens.h"

#include "game/bridge/system_information.h"
#include "game/core/game_constants.h"
#include "game/core/game_text.h"
#include "game/net/game_server.h"
#include "game/news/code_entry_screen.h"
#include "game/ui/framework/list_places.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/monster_picture.h"
#include "game/ui/scenery.h"
#include "game/ui/server_message.h"
#include "game/ui/web_window.h"
#include "game/ui/widgets/menu_catalogue.h"
#include "platform/text.h"

#include <fmt/format.h>

namespace {

// Category c runs from entry c - 1 up to, but not including, entry c, so category 2 is guide_9 to
// guide_15. The last category takes just its own entry, so there must be at least as many entries
// as categories.
constexpr int firstTopics[] = {1, 9, 16, 23}; // guide_1 and so on; the lessons have keys of their own

HelpChoice& Chosen() { return GameServer::Player().Of<HelpChoice>(); }

// Keys of a category's titles; their texts are "<key>_text".
std::vector<std::string> Topics(int category) {
	std::vector<std::string> keys;
	if (category == int(MenuCatalogue::guide.size())) {
		// Lessons are counted by their texts: the first missing number ends them, so the numbers
		// must have no gap.
		for (int i = 1; TextTable::Has(fmt::format("lesson_{}_text", i)); ++i)
			keys.push_back(fmt::format("lesson_{}", i));
		keys.push_back(fmt::format("guide_{}", firstTopics[category - 1])); // ends the guide
	} else if (category > 0) {
		for (int i = firstTopics[category - 1]; i < firstTopics[category]; ++i)
			keys.push_back(fmt::format("guide_{}", i));
	}
	return keys;
}

} // namespace

// Pages of the server

std::string HelpWeb::Address(Kind kind) {
	// Indexed by Kind, which skips 1; the second place only keeps the later names in step.
	static constexpr const char* names[] = {"help", "", "questions", "buying", "privacy", "rules"};
	return fmt::format("{}/{}?player={}&version={}&data={}&locale={}&system={}&build={}&device={}",
		GameConstants::HelpUrl(), names[kind], GameServer::UserId(),
		PercentEscapeAll(Native::SystemInformation::GetApplicationVersion()), GameConstants::ClientVersion(),
		PercentEscapeAll(Native::SystemInformation::GetLocale()),
		PercentEscapeAll(Native::SystemInformation::GetSystemVersion()), GameConstants::BuildNumber(),
		PercentEscapeAll(Native::SystemInformation::GetDeviceInfo()));
}

void HelpWeb::Open(Kind kind) {
	const auto redeem = [](const std::string& code) {
		// The code screen takes the code from here in OnShown, so it is set before the screen
		// changes.
		CodeEntryScreen::offered = code;
		ScreenManager::ChangeScreen(ScreenId::GiftCodes);
	};
	OpenWebPage({.url = Address(kind), .result = redeem});
}

// Help

static void ChooseFirstHelp() {
	HelpChoice& choice = Chosen();
	choice.pageTitle = GameText::Get("help_first_title");
	choice.pageText = GameText::Get("help_first_text");
	choice.pageAction = [] { HelpWeb::Open(HelpWeb::First); };
}

bool HelpMenuScreen::Prepare() {
	const auto readFirst = [] {
		ChooseFirstHelp();
		ScreenManager::ChangeScreen(ScreenId::HelpPage);
	};
	const auto open = [](HelpWeb::Kind kind) {
		return MenuCatalogue::Detail{[kind] { HelpWeb::Open(kind); }};
	};
	BuildListInPlace(MenuCatalogue::MakeRows(
		MenuCatalogue::help, {{"help_first", {readFirst}}, {"help_questions", open(HelpWeb::Questions)},
								 {"help_buying", open(HelpWeb::Buying)}, {"help_rules", open(HelpWeb::Rules)},
								 {"help_privacy", open(HelpWeb::Privacy)}}));
	return MenuListScreen::Prepare();
}

float TextScreen::TransitionIn() {
	page->SlideIn();
	return ScreenBase::TransitionIn();
}

float TextScreen::TransitionOut() {
	page->SlideOut();
	return ScreenBase::TransitionOut();
}

bool HelpPageScreen::Prepare() {
	if (Chosen().pageTitle.empty()) ChooseFirstHelp();
	titleKey = Chosen().pageTitle;
	page->SetText("", Chosen().pageText);
	return TextScreen::Prepare();
}

void HelpPageScreen::OnSideButton1() { ServerMessage::Show(ServerMessage::Trouble); }

void HelpPageScreen::OnSideButton2() {
	if (Chosen().pageAction) Chosen().pageAction();
}

// Guide

bool GuideCategoryScreen::Prepare() {
	MenuCatalogue::Details details;
	for (int category = 1; category <= int(MenuCatalogue::guide.size()); ++category) {
		details[MenuCatalogue::guide[category - 1].text] = {[category] {
			Chosen().category = category;
			// A place kept from another category would not fit this one's topics.
			ListPlaces::Of(ScreenId::GuideTopics) = 0;
			ScreenManager::ChangeScreen(ScreenId::GuideTopics);
		}};
	}
	BuildListInPlace(MenuCatalogue::MakeRows(MenuCatalogue::guide, details));
	return MenuListScreen::Prepare();
}

static void ChooseTopic(const std::string& key) {
	HelpChoice& choice = Chosen();
	choice.topicTitle = GameText::Get(key);
	choice.topicText = GameText::Get(key + "_text");
}

bool GuideTopicListScreen::Prepare() {
	// The category is 0 until one is chosen; the clamp makes that 1 and keeps the indexes here and
	// in Topics within bounds.
	const int category = std::clamp(Chosen().category, 1, int(MenuCatalogue::guide.size()));
	titleKey = MenuCatalogue::guide[category - 1].text;
	std::vector<RowPointer> rows;
	for (const std::string& key : Topics(category)) {
		// The key is copied, as the list it comes from is gone by the time the row is touched.
		rows.push_back(MakeOffer(key, "star", [key] {
			ChooseTopic(key);
			ScreenManager::ChangeScreen(ScreenId::GuideTopic);
		}));
	}
	BuildListInPlace(std::move(rows));
	return MenuListScreen::Prepare();
}

bool GuideTopicScreen::Prepare() {
	if (Chosen().topicTitle.empty()) ChooseTopic("guide_1");
	titleKey = Chosen().topicTitle;
	page->SetText("", Chosen().topicText);
	constexpr float ground = 800, leastCompany = 150;
	// Measured after SetText, as it depends on the text. If the text ends at 600, top is 630: the
	// page ends with its text and the team gets the 170 left above 800. At 640 only 130 are left,
	// so the page still ends early but no team comes. From 770 on the page keeps its height.
	const float top = page->TextEnd() + 30;
	if (top < ground) page->EndWithText();
	if (ground - top >= leastCompany) AddTeam(Object(), top, ground);
	return TextScreen::Prepare();
}

// Their builders

template <class Screen>
static void BuildMenu(GameObject& root, const char* title, int back, const char* row) {
	auto& screen = root.Add<Screen>();
	screen.titleKey = title;
	screen.backScreen = back;
	screen.rowPrefab = row;
	screen.SetListRect(15, 190, 625, 640);
	AddBackground(root, 5);
}

// Sets no title, as Prepare of both text screens does that. The page has to exist by then, because
// Prepare fills it.
template <class Screen> static Screen& BuildText(GameObject& root, int back, float height) {
	auto& screen = root.Add<Screen>();
	screen.backScreen = back;
	AddBackground(root, 5);
	screen.page = TextPage::Create(root, {20, 186, 600, height});
	return screen;
}

void RegisterHelpScreens() {
	ScreenManager::Register(ScreenId::Help, [](GameObject& root) {
		BuildMenu<HelpMenuScreen>(root, "screen_30012", ScreenId::OthersMenu, "row/offer");
	});
	ScreenManager::Register(ScreenId::HelpPage, [](GameObject& root) {
		auto& screen = BuildText<HelpPageScreen>(root, ScreenId::Help, 574);
		screen.usesSideButton1 = screen.usesSideButton2 = true;
		screen.sideKey1 = "help_server";
		screen.sideKey2 = "help_more";
	});
	ScreenManager::Register(ScreenId::Guide, [](GameObject& root) {
		BuildMenu<GuideCategoryScreen>(root, "screen_30005", ScreenId::OthersMenu, "row/offer");
	});
	// The title given here is replaced in Prepare by that of the category.
	ScreenManager::Register(ScreenId::GuideTopics, [](GameObject& root) {
		BuildMenu<GuideTopicListScreen>(root, "screen_30009", ScreenId::Guide, "ui/row");
	});
	ScreenManager::Register(ScreenId::GuideTopic,
		[](GameObject& root) { BuildText<GuideTopicScreen>(root, ScreenId::GuideTopics, 644); });
}
