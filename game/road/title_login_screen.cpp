/*
 * Gets the player logged in through the publisher's service and then moves on to the area map.
 * OnEnter connects to the service's two answers and hides the buttons; OnShown either repeats the
 * remembered login or shows the choice. Choose starts a login and a timer that offers a way out if
 * it drags on. A success is remembered before the screen changes, and a failure or a cancelled
 * login brings the buttons back.
 */
#include "game/road/title_login_screen.h"

#include "game/bridge/messengers.h"
#include "game/bridge/publisher_service.h"
#include "game/core/game_text.h"
#include "game/core/local_settings.h"
#include "game/core/watchdog.h"
#include "game/data/login_type.h"
#include "game/net/account.h"
#include "game/net/game_server.h"
#include "game/road/title_art.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/game_main.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"
#include "platform/text.h"

#include <algorithm>
#include <array>
#include <fmt/format.h>
#include <ranges>

namespace {

constexpr std::array messengers{"ZQ", "Pixtal"};
// Only these are repeated by Choose when the game starts again; a remembered mail login has its
// own branch in OnShown.
constexpr std::array loginTypes{messengers[0], messengers[1], LoginType::guest};

} // namespace

void TitleLoginScreen::OnEnter() {
	TitleArt::Show();
	UiCamera::CloseBoth();
	SoundManager::Bgm().ChangeClip(2);
	// The buttons stay hidden until OnShown has decided whether they are needed.
	ShowChoice(false);

	PublisherService& publisher = PublisherService::Instance();
	Own(publisher.loginSucceeded.Connect([this](const LoginDataRecord& login) {
		Remember(login);
		ScreenManager::ChangeScreen(ScreenId::AreaMap, GameMain::LogIn);
	}));
	Own(publisher.loginFailed.Connect([this](LoginFailure failure) {
		Watchdog::Log(fmt::format("publisher login failed: {}", int(failure)));
		// He broke it off himself, so no dialog: the buttons return at once. After other failures
		// they wait for the dialog's callback.
		if (failure == LoginFailure::Cancelled) return ShowChoice(true);
		DialogBuilder::Show(DialogPresets::LoginFailed([self = Keep(this)] { self->ShowChoice(true); }));
	}));
}

// Nothing has to slide in: the title stands already, and the player waits for its buttons.
float TitleLoginScreen::TransitionIn() {
	ScreenBase::TransitionIn();
	return 0;
}

// Who comes back from here was refused: he may want another way.
void TitleLoginScreen::OnShown() {
	const std::string remembered = LocalSettings::Instance().loginType;
	const bool isKnown = std::ranges::find(loginTypes, remembered) != loginTypes.end();
	const int previous = ScreenManager::PreviousScreenKind();
	// Without this a refused login would be tried again by itself on each return, and he could
	// never pick another. With mail remembered and NewAccount as the previous screen, for example,
	// he gets the buttons.
	const bool wasRefused = previous == screenId || previous == ScreenId::NewAccount;
	if (remembered == LoginType::mail && !wasRefused)
		ScreenManager::ChangeScreen(ScreenId::AreaMap, GameMain::LogIn);
	else if (isKnown && !wasRefused)
		Choose(remembered);
	else
		ShowChoice(true);
}

void TitleLoginScreen::OnBack() { DialogBuilder::Show(DialogPresets::LeaveConfirm()); }

// Switches between buttons and the waiting text. It hides the way out in both cases; only
// OfferAnother shows that again.
void TitleLoginScreen::ShowChoice(bool on) {
	choice->SetActive(on);
	another->SetActive(false);
	TitleArt::SetStatus(on ? std::string() : GameText::Get("login_under_way"));
}

void TitleLoginScreen::Choose(const std::string& loginType) {
	// The choice has to be hidden before the coroutine starts, because OfferAnother takes visible
	// buttons as a sign that the login has ended.
	ShowChoice(false);
	// Stored before the answer comes, so the next start tries this type again even if this login
	// isn't finished.
	LocalSettings::Instance().loginType = loginType;
	PublisherService::Instance().Login(loginType);
	StartCoroutine(OfferAnother());
}

// Whoever is still not logged in by then was sent to the browser or another application, and may leave it. A
// page inside the game can be closed.
Coroutine TitleLoginScreen::OfferAnother() {
	co_await Seconds(1);
	// Visible buttons mean it failed or was cancelled, a changing screen that it worked, and an
	// open dialog that he has something else to answer first.
	if (choice->IsActive() || ScreenManager::IsChanging() || ScreenManager::IsModal()) co_return;
	TitleArt::SetStatus(GameText::Get("login_elsewhere"));
	another->SetActive(true);
}

void TitleLoginScreen::Remember(const LoginDataRecord& login) {
	// Account and login type are set before the replay, which belongs to this login.
	GameServer::RememberAccount(GameServer::AccountOf(login));
	PublisherService::Instance().SetLoginType(Lower(login.loginType));
	GameServer::ReplayCachedAnswers(); // those of this login
}

void BuildTitleLoginScreen(GameObject& root) {
	auto& screen = root.Add<TitleLoginScreen>();
	screen.usesTitleBar = screen.usesHeader = screen.usesMenu = false;
	screen.choice = AddPart(root, "choice");

	// Whoever has a player is known here, so what newcomers need comes first.
	constexpr float width = 400, height = 76, top = 676, lesser = 58;
	// The button at the starting height is the first one, and so the tall main one. The first
	// stands at 676, the second at 676 + 76 + 15 = 767, the third at 767 + 58 + 15 = 840.
	float y = top;
	const auto add = [&](std::string_view key, Fn onClick) {
		const bool isFirst = y == top;
		const Rect place{(screenSize.x - width) / 2, y, width, isFirst ? height : lesser};
		y += place.height + 15;
		return Ref(AddButton(*screen.choice, key, place, -10,
			isFirst ? ButtonStyle::Main : ButtonStyle::Quiet, [onClick = std::move(onClick)] {
				SoundManager::Se().Play(SoundId::Confirm);
				onClick();
			}));
	};
	const Fn showMore = [] { ScreenManager::ChangeScreen(ScreenId::NewAccount); };
	// With no messenger, playing as a guest takes the main place. Otherwise the way to NewAccount
	// comes first and one button for each messenger found follows.
	if (std::ranges::none_of(messengers, HasMessenger)) {
		add("login_play", [&screen] { screen.Choose(LoginType::guest); });
		add("login_known", showMore);
	} else {
		add("login_more", showMore);
	}
	// A copy of the name, since the button's handler keeps it long after this loop.
	for (const std::string type : messengers | std::views::filter(HasMessenger)) {
		add("", [&screen, type] {
			screen.Choose(type);
		})->SetLabel(GameText::Format("login_with", {{"name", type}}));
	}
	// It stands at 776, where buttons of the choice can be too; ShowChoice hides it on every call,
	// so the two don't cover each other.
	screen.another = AddPart(root, "another");
	AddButton(*screen.another, "login_another", {(screenSize.x - width) / 2, top + 100, width, height}, -10,
		ButtonStyle::Quiet, [] {
			SoundManager::Se().Play(SoundId::Confirm);
			PublisherService::Instance().CancelLogin();
		});
	AddLabel(root, "", screenSize.x - 16, screenSize.y - 20, 0,
		{.size = 16, .anchor = Anchor::Right, .shadow = true})
		.SetText(GameMain::VersionText());
}
