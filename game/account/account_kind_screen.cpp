/*
 * Lets a new player pick one of three starting monsters, look at it closely and send the choice to
 * the server. Both screens share the NewPlayer record that hangs on the present player: the first
 * clears starterKind on entry and writes 1 to 3 on a tap, the second reads it to fill its panel
 * and once more when the monster is taken. The builders lay out the parts and wire the buttons,
 * and OnEnter then fills in what depends on the choice. Success leads on to the area map, with
 * GameMain::LogIn handed along.
 */
#include "game/account/account_kind_screen.h"

#include "engine/engine.h"
#include "game/account/new_player.h"
#include "game/core/game_text.h"
#include "game/net/account.h"
#include "game/ui/effects/sparks.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/game_main.h"
#include "game/ui/monster_picture.h"
#include "game/ui/requests.h"
#include "game/ui/scenery.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/touch_box.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/tint_button.h"

#include <fmt/format.h>

namespace {

constexpr float follow = 0.025f; // one part after the other
constexpr float centre = screenSize.x / 2;

NewPlayer& Chosen() { return GameServer::Player().Of<NewPlayer>(); }

} // namespace

// The choice

void AccountKindScreen::OnEnter() {
	UiCamera::CloseBoth();
	// 0 stands for nothing chosen. Coming back from the second screen passes here too, so the
	// earlier choice is dropped.
	Chosen().starterKind = 0;
}

// Each part waits 0.025 longer than the one before: the buttons start at 0.025, 0.05 and 0.075,
// the hint at 0.1. That last delay is added to the base time, so that the transition lasts until
// the latest part has had its turn.
float AccountKindScreen::TransitionIn() {
	float delay = 0;
	for (const auto& button : kindButtons) button->SlideIn(delay += follow);
	hint->SetText(GameText::Get("starter_hint"), Look::text);
	hint->SlideIn(delay += follow);
	return ScreenBase::TransitionIn() + delay;
}

float AccountKindScreen::TransitionOut() {
	float delay = 0;
	for (const auto& button : kindButtons) button->SlideOut(delay += follow);
	hint->SlideOut(delay += follow);
	return ScreenBase::TransitionOut() + delay;
}

// kind counts from 1, as the text keys do, so the table of monsters is read at kind - 1. The same
// number picks the element's sprite. Rows start at 190, 415 and 640, which leaves 15 between
// frames that are 210 high.
static SlidePanel& AddKindButton(GameObject& root, int kind) {
	constexpr float width = 600, height = 210, top = 190, step = 225;
	const int monster = NewPlayer::starters[kind - 1], element = kind;
	auto& panel = AddPart(root, fmt::format("kind {}", kind)).Add<SlidePanel>();
	GameObject& object = AddPart(panel.Object(), "starter", 20, top + step * float(kind - 1));
	AddTouchBox(object, {0, 0, width, height});
	AddFrame(object, "row", {0, 0, width, height});
	AddMonster(object, 112, height / 2, -4, 190, monster);
	AddSprite(object, Look::common, fmt::format("element_{}", element), 240, 48, -4);
	AddLabel(object, fmt::format("monster_name_{}", monster), 274, 48, -4,
		{.size = Look::title, .colour = Look::accent, .anchor = Anchor::Left, .width = 300});
	AddLabel(object, fmt::format("starter_{}", kind), 222, 84, -4,
		{.size = Look::small + 2, .anchor = Anchor::UpperLeft, .width = 356, .wraps = true});
	object.Add<TintButton>().onClick = [kind] {
		SoundManager::Se().Play(SoundId::Confirm);
		// Has to be stored before the screen changes, because the next one reads it in OnEnter.
		Chosen().starterKind = kind;
		ScreenManager::ChangeScreen(ScreenId::StarterConfirm);
	};
	return panel;
}

void BuildAccountKindScreen(GameObject& root) {
	auto& screen = root.Add<AccountKindScreen>();
	screen.titleKey = "screen_110002";
	screen.backScreen = ScreenId::NameEntry;
	screen.usesHeader = screen.usesMenu = false;
	AddBackground(root, 1);
	for (int kind = 1; kind <= 3; ++kind) screen.kindButtons[kind - 1] = AddKindButton(root, kind);
	screen.hint = AddPart(root, "hint").Add<TextSlidePanel>();
	screen.hint->label =
		AddLabel(screen.hint->Object(), "", centre, 928, -4, {.size = Look::small, .width = 600});
}

// The chosen one

void AccountKindConfirmScreen::OnEnter() {
	UiCamera::CloseBoth();
	const int kind = Chosen().starterKind;
	// Keeps the index below within the three starters: a kind of 0 would read at -1. Picture and
	// labels are then left as they were.
	if (kind < 1 || kind > 3) return;
	const int monster = NewPlayer::starters[kind - 1];
	ShowMonster(*picture, monster, 340);
	name->SetText(GameText::Get(fmt::format("monster_name_{}", monster)));
	text->SetText(GameText::Get(fmt::format("monster_text_{}", monster)));
}

float AccountKindConfirmScreen::TransitionIn() {
	BuildStars();
	panel->SlideIn(follow);
	return ScreenBase::TransitionIn() + follow;
}

float AccountKindConfirmScreen::TransitionOut() {
	panel->SlideOut(follow);
	return ScreenBase::TransitionOut() + follow;
}

// A place for each star that a monster can have; the first ones are his from the start.
void AccountKindConfirmScreen::BuildStars() {
	constexpr int count = 6, own = 2;
	constexpr float step = 52;
	for (int i = 0; i < count; ++i) {
		// Centres the row on its parent: (i - 2.5) * 52 gives -130, -78, -26, 26, 78 and 130.
		Sprite& star =
			AddSprite(*starParent, Look::common, "star", (float(i) - (count - 1) / 2.0f) * step, 0);
		star.colour = i < own ? Colour(1) : Colour(0.25f, 0.25f, 0.4f, 0.6f);
		if (i >= own) continue;
		// The two bright stars get their sound and sparks one after the other, at 1 and at 1.15.
		After(1 + 0.15f * float(i), [this, place = star.Object().LocalPosition()] {
			SoundManager::Se().Play(SoundId::StarAppears);
			ThrowSparks(*starParent, {place.x, 0, -20}, 12, 180, Look::accent);
		});
	}
}

// The server's new player is another than the one who has been here so far, so he logs in anew.
void AccountKindConfirmScreen::Submit() {
	SoundManager::Se().Play(SoundId::Confirm);
	// The kind is fixed at the moment of the tap, while the name is read when the request is made.
	const auto make = [kind = Chosen().starterKind](auto done, auto failed) {
		GameServer::SubmitAccountKind(NewPlayer::Name(), kind, done, failed);
	};
	SendThenChangeScreen(
		make, "player_refused", [] { ScreenManager::ChangeScreen(ScreenId::AreaMap, GameMain::LogIn); });
}

void BuildAccountKindConfirmScreen(GameObject& root) {
	auto& screen = root.Add<AccountKindConfirmScreen>();
	screen.titleKey = "screen_110004";
	screen.backScreen = ScreenId::StarterChoice;
	screen.usesHeader = screen.usesMenu = false;
	AddBackground(root, 1);
	screen.panel = AddPart(root, "panel").Add<SlidePanel>();
	GameObject& panel = screen.panel->Object();
	AddFrame(panel, "dialog", {20, 200, 600, 700});
	screen.picture = AddMonster(panel, centre, 400, -4, 0);
	screen.name =
		AddLabel(panel, "", centre, 610, -4, {.size = Look::title, .colour = Look::accent, .width = 540});
	screen.starParent = AddPart(panel, "stars", centre, 656, -4);
	screen.text =
		AddLabel(panel, "", centre, 690, -4, {.anchor = Anchor::Upper, .width = 520, .wraps = true});
	AddButton(
		panel, "starter_take", {330, 800, 250, 76}, -4, ButtonStyle::Main, AccountKindConfirmScreen::Submit);
	// Goes by backScreen to the choice, whose OnEnter clears the kind.
	AddButton(panel, "starter_other", {60, 800, 250, 76}, -4, ButtonStyle::Quiet,
		[] { ScreenManager::HandleBack(); });
}
