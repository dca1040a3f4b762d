/*
 * Lists the logins that make sense for whoever is here, and starts the one he taps. Prepare builds
 * the rows from the closed logins, the messengers at hand and what this device remembers of
 * earlier players. A tap on a publisher's login goes through AskFor, which warns a present player,
 * to StartPublisherLogin; the answer arrives at the handlers that OnEnter connects, and
 * SwitchLogin takes over. The mail rows lead to the forms instead, or to ShowBinding. isAsked
 * links question and answer, so that a login begun elsewhere isn't taken for this screen's own.
 */
#include "game/account/login_choice_screen.h"

#include "engine/engine.h"
#include "game/account/account_work.h"
#include "game/account/switch_login.h"
#include "game/bridge/messengers.h"
#include "game/core/former_logins.h"
#include "game/core/game_constants.h"
#include "game/core/game_text.h"
#include "game/core/local_settings.h"
#include "game/data/login_type.h"
#include "game/net/account.h"
#include "game/ui/dialogs/channel_confirm_dialog.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/monster_picture.h"
#include "game/ui/player_texts.h"
#include "game/ui/requests.h"
#include "game/ui/scenery.h"
#include "game/ui/sound/sound_manager.h"
#include "platform/platform.h"

#include <fmt/format.h>

// The order here is the order of the rows.
constexpr std::pair<GameConstants::Login, const char*> publisherLogins[] = {{GameConstants::Login::ZQ, "ZQ"},
	{GameConstants::Login::Pixtal, "Pixtal"}, {GameConstants::Login::Guest, "Guest"}};

bool LoginChoiceScreen::IsOutside() const { return screenId == ScreenId::NewAccount; }

bool LoginChoiceScreen::Prepare() {
	usesHeader = usesMenu = !IsOutside();
	// Starts a fresh record on every visit: binds and the typed address from an earlier form are
	// cleared.
	GameServer::Player().Of<AccountWork>() = {.isOutside = IsOutside()};
	const auto to = [](int screen) { return [screen] { ScreenManager::ChangeScreen(screen); }; };
	std::vector<RowPointer> logins;
	if (!IsOutside() && PublisherService::Instance().CanSetHeadImage())
		logins.push_back(MakeOffer("login_picture", "account", to(ScreenId::Pictures)));
	const bool hasMail = !GameConstants::IsClosed(GameConstants::Login::Mail);
	if (hasMail && !IsOutside()) logins.push_back(OwnAddress());
	if (hasMail)
		logins.push_back(MakeOffer(IsOutside() ? "login_mail" : "login_other", "mail", to(MailScreen())));
	for (const auto& [login, type] : publisherLogins)
		if (!GameConstants::IsClosed(login) && IsOffered(type)) logins.push_back(RowFor(type));
	BuildListInPlace(std::move(logins));
	constexpr float rowStep = 128, leastCompany = 150;
	// The monsters stand below the last row if at least 150 is left. With a list that starts at
	// 190, four rows end at 702: the 98 down to 800 are too little for a present player, while the
	// 178 down to 880 are enough outside.
	const float top = listRect.y + rowStep * float(rows.size()), ground = IsOutside() ? 880 : 800;
	if (ground - top >= leastCompany) AddTeam(Object(), top, ground);
	return MenuListScreen::Prepare();
}

// With a messenger, the title sends only those here who have no account yet.
int LoginChoiceScreen::MailScreen() const {
	const bool hasMessenger =
		std::ranges::any_of(publisherLogins, [](const auto& login) { return HasMessenger(login.second); });
	const bool isNewcomer = IsOutside() && hasMessenger;
	return isNewcomer ? ScreenId::AccountForm : ScreenId::AccountLogin;
}

// Whoever began with a messenger's name while the game had none finds his player again. A guest who came by
// his address has no other player to go back to.
bool LoginChoiceScreen::IsOffered(const std::string& type) const {
	const auto last = PublisherService::Instance().GetLoginData();
	const LocalSettings& settings = LocalSettings::Instance();
	const bool isSecuredGuest = type == LoginType::guest && settings.loginType.Get() == type &&
								!settings.boundAccount.Get().empty(); // his address stands for him
	// He plays by mail, but under the very address that this device keeps for the publisher's
	// login. The row would lead him to the player he already has.
	const bool isSame =
		last && settings.loginType.Get() == LoginType::mail &&
		AddressOf(Engine::Get().platform.credentials, type, last->openID) == settings.loginAccount.Get();
	// Outside nobody is logged in yet, so neither reason hides a row there.
	if ((isSecuredGuest || isSame) && !IsOutside()) return false;
	if (type == LoginType::guest || HasMessenger(type)) return true;
	// Without its messenger a login is still offered if the openID remembered here has played with
	// it.
	return last && HasPlayed(Engine::Get().platform.preferences, type, last->openID);
}

// The address that this player has, or could have.
RowPointer LoginChoiceScreen::OwnAddress() {
	const LocalSettings& settings = LocalSettings::Instance();
	if (settings.loginType.Get() == LoginType::mail) {
		// No action is given, because MarkAsCurrent sets the one for a login already in use.
		const auto row = MakeOffer("login_mail", "account", {});
		MarkAsCurrent(*row);
		return row;
	}
	const std::string address = settings.boundAccount;
	const auto row = MakeOffer(address.empty() ? "login_bind" : "login_bound_title", "account", ShowBinding);
	if (!address.empty()) {
		row->about = GameText::Format("login_bound_about", {{"address", address}});
		row->priceIcon = "check_on";
	}
	return row;
}

RowPointer LoginChoiceScreen::RowFor(const std::string& type) {
	const std::string key = fmt::format("login_{}", type), other = PlayerWith(type);
	const auto row = MakeOffer(key, key.c_str(), [this, type] { AskFor(type); });
	// From here on the later text wins: the general one for a login without messenger, then the
	// name of the player who waits there, and last of all who plays now.
	if (!HasMessenger(type)) row->about = GameText::Get("login_Guest_about");
	if (!other.empty()) row->about = GameText::Format("login_waits", {{"name", other}});
	if (!IsOutside() && type == LocalSettings::Instance().loginType.Get()) MarkAsCurrent(*row);
	return row;
}

void LoginChoiceScreen::MarkAsCurrent(OfferRecord& row) {
	row.about = PlayerTexts::WhoPlays();
	row.priceIcon = "check_on";
	row.onTap = [] {
		SoundManager::Se().Play(SoundId::Refused);
		DialogBuilder::Show(
			DialogPresets::Notice("login_is_current", {}, {{"player", PlayerTexts::WhoPlays()}}));
	};
}

// Empty: nobody does on this device, as far as is known.
std::string LoginChoiceScreen::PlayerWith(const std::string& type) {
	const auto last = PublisherService::Instance().GetLoginData();
	return last ? PlayerOf(Engine::Get().platform.credentials, type, last->openID) : "";
}

void LoginChoiceScreen::OnEnter() {
	if (IsOutside()) UiCamera::CloseBoth();
	PublisherService& publisher = PublisherService::Instance();
	Own(publisher.loginSucceeded.Connect([this](const LoginDataRecord& login) {
		// Takes the mark away while testing it, so that one request is answered at most once.
		if (!std::exchange(isAsked, false)) return;
		SwitchLogin(GameServer::AccountOf(login), "login_refused");
	}));
	Own(publisher.loginFailed.Connect([this](LoginFailure failure) {
		const bool wasAsked = std::exchange(isAsked, false);
		// A login that he cancelled himself ends without a word, but the mark is cleared all the
		// same.
		if (wasAsked && failure != LoginFailure::Cancelled) DialogBuilder::Show(DialogPresets::LoginFailed());
	}));
}

// Every login has a player of its own: whoever changes it should know.
void LoginChoiceScreen::AskFor(const std::string& type) {
	const Fn start = [self = Keep(this), type] { self->StartPublisherLogin(type); };
	// With no present player there is nothing to leave, and so nothing to confirm.
	if (IsOutside()) return start();
	// A known player behind the login turns the question from changing into returning to him by
	// name.
	const std::string other = PlayerWith(type);
	DialogBuilder::Show(ChannelConfirmDialog(other.empty() ? "login_change" : "login_return",
		LocalSettings::Instance().loginType, type, start, other));
}

void LoginChoiceScreen::StartPublisherLogin(const std::string& type) {
	// Set before the call, as an answer that came during Login would otherwise be ignored.
	isAsked = true;
	PublisherService::Instance().Login(type);
	// Whoever is not logged in by then was sent to the browser or another application, and may leave it. A
	// page inside the game can be closed.
	After(1, [this] {
		// An answer within this time has cleared the mark, and then no box is needed. The same
		// goes for a modal page that already covers the game.
		if (!isAsked || ScreenManager::IsModal()) return;
		DialogBuilder box = DialogPresets::Plain("login_in_window");
		box.AddButton(GameText::Get("button_cancel"), [] { PublisherService::Instance().CancelLogin(); });
		DialogBuilder::Show(std::move(box));
	});
}

// Who has an address already is told which. If neither the server nor this device knows one, the form opens.
void LoginChoiceScreen::ShowBinding() {
	const auto openForm = [] {
		// Tells the form to secure the present player. It is set this late because Prepare of this
		// screen resets the record.
		GameServer::Player().Of<AccountWork>().binds = true;
		ScreenManager::ChangeScreen(ScreenId::AccountForm);
	};
	const auto tell = [openForm] {
		const auto back = [] { ScreenManager::ChangeScreen(ScreenId::LoginChoice); };
		// Read when the box is built and not when the row was tapped, so that an address stored in
		// the meantime is the one shown.
		const std::string address = LocalSettings::Instance().boundAccount;
		DialogBuilder box = DialogPresets::Plain("login_bound", {{"address", address}});
		box.AddButton({.onClick = back, .answersBack = true});
		box.AddButton(GameText::Get("login_bound_other"), openForm); // this one may be mistyped
		DialogBuilder::Show(std::move(box));
	};
	const auto failed = [=](int code) {
		const bool isKnown = !LocalSettings::Instance().boundAccount.Get().empty();
		// A failed request falls back on the address stored here. ResultCode::None opens the form
		// even if there is one.
		if (isKnown && code != ResultCode::None) return tell();
		openForm();
	};
	ScreenManager::ChangeScreenTo140001([=] { SendAwaited(GameServer::VerifyBinding, tell, failed); });
}

void BuildLoginChoiceScreen(GameObject& root) {
	auto& screen = root.Add<LoginChoiceScreen>();
	screen.titleKey = "screen_30011";
	screen.backScreen = ScreenId::OthersMenu;
	screen.rowPrefab = "row/offer";
	screen.SetListRect(15, 190, 625, 640);
	AddBackground(root, 5);
}
