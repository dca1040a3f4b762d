/*
 * Shows a menu of actions in a window that is made once and then used again. Show adds the closing
 * row and hands over to Open, which replaces the old rows, stacks the parts from top to bottom and
 * fits the frame to them. A tap on a row closes the menu, if its item says so, and then runs the
 * action. The back handler and a tap on the dimmed background lead to closing as well. `isOpen`
 * changes at once, while `busy` lasts until the window's tween has ended.
 */
#include "game/ui/widgets/popup_menu.h"

#include "engine/engine.h"
#include "engine/tween.h"
#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/core/local_settings.h"
#include "game/net/game_server.h"
#include "game/ui/card_use.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/touch_router.h"
#include "game/ui/player_texts.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"

namespace {

Ref<PopupMenu> instance;

constexpr float width = 520, margin = 24, titleHeight = 46, cardHeight = 122, rowHeight = 64, rowGap = 10;
constexpr float seconds = 0.15f, dimness = 0.7f;

} // namespace

void PopupMenu::Show(
	PopupTitle title, CardPtr card, std::vector<PopupMenuItem> items, std::string cancelText) {
	if (!instance) {
		instance = Prefab("ui/popup_menu").Spawn<PopupMenu>();
		ScreenManager::AttachToRoot(*instance);
		instance->Object().Move({0, 0, 200}); // details open in front
	}
	// Open knows the closing row by its being last, so nothing may be added after it. It has no
	// action and closes by default.
	items.push_back({cancelText.empty() ? GameText::Get("button_close") : std::move(cancelText), {}});
	instance->Open(std::move(title), std::move(card), std::move(items));
}

bool PopupMenu::IsOpen() { return instance && instance->isOpen; }

// The queries ask for the instance first, so they also work before a menu was ever shown.
CardPtr PopupMenu::ShownCard() { return IsOpen() ? instance->cardPanel->icon->GetCard() : nullptr; }

bool PopupMenu::IsBusy() { return instance && instance->busy; }

void PopupMenu::Close() {
	if (IsOpen()) instance->FadeAway();
}

void PopupMenu::Open(PopupTitle title, CardPtr card, std::vector<PopupMenuItem> items) {
	for (GameObject* old : rows->Children()) Destroy(old);
	float height = margin;
	// `height` is the distance from the window's top to the next free place. A hidden part adds
	// nothing to it, so what follows moves up.
	const auto place = [&](Component& part, bool shown, float space) {
		part.Object().SetActive(shown);
		part.Object().SetLocalPosition({0, -height, -2});
		if (shown) height += space;
	};
	titleLabel->SetText(title.text);
	// An owner of 0 means that nobody is named, and must not match a user id that is 0 too.
	const bool isOwn = title.owner > 0 && title.owner == GameServer::UserId();
	if (isOwn) loginMark->Show(PlayerTexts::PictureOfLogin(LocalSettings::Instance().loginType));
	if (title.number > 0) numberLabel->SetText(GameText::Format("ranking_rank", {{"place", title.number}}));
	loginMark->SetEnabled(isOwn);
	numberLabel->SetActive(title.number > 0);
	place(*titleLabel, !title.text.empty(), titleHeight);
	if (card) cardPanel->Show(card);
	place(*cardPanel, bool(card), cardHeight);

	for (std::size_t i = 0; i < items.size(); ++i) {
		// With no items but the closing row, i is 0 for it as well, and it still has to look
		// quiet.
		const bool cancels = i + 1 == items.size();
		const Rect where{-width / 2 + margin, height, width - 2 * margin, rowHeight};
		LabelButton& row =
			AddButton(*rows, "", where, -2, i == 0 && !cancels ? ButtonStyle::Main : ButtonStyle::Quiet);
		row.SetLabel(std::move(items[i].text));
		row.SetDisabled(items[i].disabled);
		// The place and time of opening are kept in each row, to tell a new tap from the rest of a
		// double tap that opened the menu. A tap is dropped if it is hasty, in the same place and
		// before `latest`.
		row.onClick = [action = std::move(items[i].action), closes = items[i].closesMenu, cancels,
						  before = TouchRouter::LastPlace(), latest = Time().Now() + TouchRouter::longestRest,
						  this] {
			const bool hasStayed = TouchRouter::IsSamePlace(TouchRouter::LastPlace(), before);
			if (hasStayed && TouchRouter::IsHasty() && Time().Now() < latest)
				return; // it goes on with what opened the menu
			SoundManager::Se().Play(cancels ? SoundId::Back : SoundId::Confirm);
			// Closing comes before the action, which may open this menu anew; the other way round
			// the new one would be closed at once.
			if (closes) Close();
			if (action) action();
		};
		height += rowHeight + rowGap;
	}
	// The last row has left a gap of 10 that becomes part of the margin. Title, card and three
	// rows give 24 + 46 + 122 + 3 * 74 + 14 = 428.
	height += margin - rowGap;
	frame->size = {width, height};
	// The window hangs from its top edge, so it is raised by half its height to lie in the middle
	// of the screen.
	window->SetLocalPosition({screenSize.x / 2, (height - screenSize.y) / 2, 0});

	TouchRouter::Rest(TouchRouter::doubleClick);
	isOpen = busy = true;
	SetActive(true);
	// If the menu was still closing, the end of that tween would switch off what has just been
	// opened.
	StopTweens(Object(), true);
	Tween(dim->Object()).Fade(dimness, seconds);
	// Flat at first: the window unfolds from its top edge downwards.
	window->SetLocalScale({1, 0, 1});
	Tween(*window).Scale(Vec3(1), seconds).Ease(Ease::OutCubic).Then([this] { busy = false; });
	ScreenManager::SetBackHandler3([] {
		SoundManager::Se().Play(SoundId::Back);
		Close();
	});
}

void PopupMenu::FadeAway() {
	TouchRouter::Rest();
	// Set before the tween ends, so that a second Close does nothing.
	isOpen = false;
	busy = true;
	// From here on the back key no longer belongs to the menu, though it can still be seen.
	ScreenManager::SetBackHandler3({});
	StopTweens(Object(), true);
	Tween(dim->Object()).Fade(0, seconds);
	Tween(*window).Scale({1, 0, 1}, seconds).Ease(Ease::InCubic).Then([this] {
		busy = false;
		SetActive(false);
	});
}

// The card must not be null; Open calls this just when there is one.
void PopupCardPanel::Show(CardPtr card) {
	icon->SetCard(card);
	nameLabel->SetText(card->Name());
	levelLabel->SetText(CardProgress(*card).stands);
	boostLabel->SetText(card->BoostText());
	// The order has to match the captions in BuildPopupMenu, as values and captions meet by index.
	const std::array stats{card->Stat1(), card->Stat2(), card->Stat3()};
	for (std::size_t i = 0; i < stats.size(); ++i) statLabels[i]->SetText(Common::FormatNumber(stats[i]));
}

void BuildPopupMenu(GameObject& root) {
	root.SetLayer(Layer::Interface);
	auto& menu = root.Add<PopupMenu>();
	// Wholly transparent until Open fades it in. It lies behind the window, so it catches the taps
	// that miss the window.
	menu.dim = AddWhite(root, {0, 0, screenSize.x, screenSize.y}, 60, {0.05f, 0.04f, 0.12f, 0});
	menu.dim->Object().Add<BoxCollider>();
	menu.dim->Object().Add<TapButton>().onClick = [] { ScreenManager::HandleBack(); };

	GameObject& window = AddPart(root, "window");
	menu.window = window;
	// The height of 100 is replaced in Open, once the rows are known.
	menu.frame = AddFrame(window, "dialog", {-width / 2, 0, width, 100});
	menu.frame->Object().Add<BoxCollider>();
	menu.frame->Object().Add<TapButton>(); // who misses a row closes nothing
	menu.rows = AddPart(window, "rows");
	menu.titleLabel = AddLabel(window, "", 0, 0, -2, {.colour = Look::accent, .anchor = Anchor::Upper});
	menu.titleLabel->fitScaleWidth = 300;
	constexpr float besides = width / 2 - margin, middle = 14;
	// Number and mark hang on the title label and so move with it. The number may reach from -236
	// to -156, just short of a title 300 wide, which begins at -150.
	menu.numberLabel = AddLabel(menu.titleLabel->Object(), "", -besides, middle, 0,
		{.size = Look::small, .colour = Look::quiet, .anchor = Anchor::Left});
	menu.numberLabel->fitScaleWidth = 80;
	menu.loginMark = AddSprite(menu.titleLabel->Object(), "ui/goods", "mail", besides - 16, middle, 0);
	menu.loginMark->scale = Vec2(0.4f);

	auto& panel = AddPart(window, "card").Add<PopupCardPanel>();
	menu.cardPanel = panel;
	GameObject& card = panel.Object();
	panel.icon = Prefab("ui/card_icon").Spawn<CardIcon>(card, {-184, -52, -2});
	const auto add = [&](float x, float y, int size, Colour colour, float room) -> TextLabel& {
		return AddLabel(
			card, "", x, y, -2, {.size = size, .colour = colour, .anchor = Anchor::Left, .width = room});
	};
	panel.nameLabel = add(-116, 10, Look::body, Look::text, 350);
	panel.levelLabel = add(-116, 37, Look::small, Look::accent, 170);
	panel.boostLabel = add(60, 37, Look::small, Look::good, 0);
	panel.boostLabel->fitScaleWidth = 180;
	constexpr std::array captions{"hit_points", "attack", "recovery"};
	for (std::size_t i = 0; i < captions.size(); ++i) {
		// Columns at -116, 4 and 124, each with its caption above the value.
		const float x = -116 + 120 * float(i);
		add(x, 66, 16, Look::quiet, 0).SetText(GameText::Get(captions[i]));
		panel.statLabels[i] = add(x, 89, Look::small + 2, Look::text, 0);
	}
}
