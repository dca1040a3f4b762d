/*
 * Runs two forms with an address and a password: one makes a mail account or binds one to the
 * present player, the other logs in to an account that exists. AddForm builds both. Confirm checks
 * the fields and asks, and a yes leads to Send; each screen has its own Question and Send. They
 * share the player's AccountWork, where binds picks the purpose of the first form, isOutside
 * removes header and menu, and address carries what was typed from one form to the other.
 */
#include "game/account/account_form_screen.h"

#include "game/account/account_work.h"
#include "game/account/switch_login.h"
#include "game/core/common.h"
#include "game/core/game_constants.h"
#include "game/core/game_text.h"
#include "game/core/local_settings.h"
#include "game/data/login_type.h"
#include "game/net/account.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/player_texts.h"
#include "game/ui/requests.h"
#include "game/ui/scenery.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/toggles.h"
#include "platform/text.h"

#include <utility>

static AccountWork& Work() { return GameServer::Player().Of<AccountWork>(); }
static bool Binds() { return Work().binds; }

// A new account, or another way to the present player

bool AccountFormScreen::Prepare() {
	usesHeader = usesMenu = !Work().isOutside;
	titleKey = Binds() ? "account_bind" : "account_new";
	about->SetText(GameText::Get(Binds() ? "account_bind_about" : "account_new_about"));
	other->SetActive(!Binds());
	// Taken out as it is used, so the address is carried over once and a later visit starts with
	// an empty field.
	address->SetText(std::exchange(Work().address, {}));
	return ScreenBase::Prepare();
}

void AccountFormScreen::Confirm() {
	SoundManager::Se().Play(SoundId::Confirm);
	address->Close();
	password->Close();
	constexpr int least = GameConstants::minPasswordLength;
	// The first fault found is the one told, so an empty field is called missing before its form
	// or length is judged. Length counts UTF-16 units: a character outside the basic plane counts
	// as two.
	const char* fault = address->Text().empty()                      ? "address_missing"
						: !Common::IsMailAddress(address->Text())    ? "address_wrong"
						: password->Text().empty()                   ? "password_missing"
						: int(Utf16Length(password->Text())) < least ? "password_short"
																	 : nullptr;
	if (fault) {
		// The start of the key decides which field opens again: "address_wrong" leads to the
		// address, "password_short" to the password. A new key for the address must begin the same
		// way.
		const bool isOfAddress = std::string_view(fault).starts_with("address");
		const auto mend = [field = isOfAddress ? address : password] {
			if (field) field->Open();
		};
		return DialogBuilder::Show(DialogPresets::Notice(fault, mend, {{"count", least}}));
	}
	// Making another account under the address already in use is refused before anything is asked
	// or sent.
	if (MakesAnother() && IsHisOwnAddress()) return DialogBuilder::Show(DialogPresets::Notice("account_own"));
	const std::string stays = Work().isOutside ? "" : PlayerTexts::WhoStays();
	// The answer comes after this function has returned, so the action holds what Keep gives
	// instead of a bare this.
	DialogBuilder::Show(DialogPresets::Confirm(Question(), [self = Keep(this)] { self->Send(); }, {},
		{{"address", address->Text()}, {"stays", stays}}));
}

bool AccountFormScreen::MakesAnother() const { return !Binds() && !Work().isOutside; }

bool AccountFormScreen::IsHisOwnAddress() const {
	const LocalSettings& settings = LocalSettings::Instance();
	const bool isMail = settings.loginType.Get() == LoginType::mail;
	// A mail login keeps its address in loginAccount, other logins in boundAccount. If nothing is
	// bound, the empty text can't match here, since Confirm has already turned away an empty
	// address.
	return address->Text() == (isMail ? settings.loginAccount : settings.boundAccount).Get();
}

const char* AccountFormScreen::Question() const {
	// Binding is asked about first, so it wins even when isOutside is set; Send puts it first too,
	// which keeps the question and the deed in step.
	return Binds() ? "account_bind_ask" : Work().isOutside ? "account_new_ask" : "account_anew_ask";
}

void AccountFormScreen::Send() {
	if (Binds()) return Bind();
	SwitchLogin({.action = LoginType::mail, .account = address->Text(), .secret = password->Text()},
		"account_taken", true);
}

void AccountFormScreen::Bind() {
	// Copied out of the fields, so that the request doesn't depend on what they hold later.
	const std::string account = address->Text(), secret = password->Text();
	const auto bind = [=](auto done, auto failed) { GameServer::BindAccount(account, secret, done, failed); };
	const auto leave = [] {
		// The screen changes before the notice is shown, so that the notice stands over the login
		// choice and not over the form.
		ScreenManager::ChangeScreen(ScreenId::LoginChoice);
		DialogBuilder::Show(DialogPresets::Notice("account_bound"));
	};
	GameServer::ShowWaiting(); // at once: nothing else may be touched
	SendAwaited(bind, leave, [](int code) {
		TellRefusal(code, "account_bind_taken", [] {}, {{"name", GameServer::Player().profile->name}});
	});
}

// One that exists

bool AccountLoginScreen::Prepare() {
	usesHeader = usesMenu = !Work().isOutside;
	titleKey = "screen_30014";
	about->SetText(GameText::Get("account_login_about"));
	address->SetText(std::exchange(Work().address, {}));
	return ScreenBase::Prepare();
}

const char* AccountLoginScreen::Question() const {
	return Work().isOutside || IsHisOwnAddress() ? "account_login"
												 : "account_change"; // does anybody stay behind?
}

void AccountLoginScreen::Send() {
	SwitchLogin({.action = LoginType::mail, .account = address->Text(), .secret = password->Text()},
		"account_unknown");
}

// Nearly everybody who asks for an account wants to keep the player he has.
void AccountLoginScreen::BeginAnew() {
	const auto open = [](bool binds) {
		// binds is set before the screen changes, because the form's Prepare reads it to choose
		// its title and text. The function is returned rather than run, so that it can serve as a
		// button's action.
		return [binds] {
			Work().binds = binds;
			ScreenManager::ChangeScreen(ScreenId::AccountForm);
		};
	};
	const LocalSettings& settings = LocalSettings::Instance();
	const bool hasAddress =
		settings.loginType.Get() == LoginType::mail || !settings.boundAccount.Get().empty();
	// The offer to bind is for a player inside the game without a mail address. Others go straight
	// to the form for a new account, hence the second pair of brackets, which runs the action at
	// once.
	if (Work().isOutside || hasAddress) return open(false)();
	DialogBuilder box = DialogPresets::Plain(
		"account_anew", {{"name", GameServer::Player().profile->name}, {"stays", PlayerTexts::WhoStays()}});
	// Keeping the player opens the form with binds set, beginning anew opens the same form without
	// it, and the third button does nothing further.
	box.AddButton({.text = GameText::Get("account_anew_keep"), .onClick = open(true), .highlighted = true});
	box.AddButton(GameText::Get("account_anew_begin"), open(false));
	box.AddButton(GameText::Get("button_back"));
	DialogBuilder::Show(std::move(box));
}

// Building

// `other` leads to the form for those who have an account already, or have none yet.
static void AddForm(GameObject& root, AccountFormScreen& screen, const char* other, Fn openOther) {
	constexpr float left = 50, width = 540;
	screen.backScreen = ScreenId::LoginChoice;
	AddBackground(root, 5);
	AddFrame(root, "panel", {20, 200, 600, 560});
	AddSprite(root, "ui/goods", "mail", 92, 272, -4);
	// The fields about, address, password and other are filled in by this function; Prepare and
	// Confirm use them without a check, so it has to run before either.
	screen.about = AddLabel(root, "", 160, 248, -4,
		{.size = Look::small,
			.colour = Look::quiet,
			.anchor = Anchor::UpperLeft,
			.width = 430,
			.wraps = true});

	const TextStyle caption{.anchor = Anchor::Left, .width = width};
	AddLabel(root, "account_address", left, 366, -4, caption);
	screen.address = AddTextField(root, "account_address_hint", {left, 390, width, 70}, -4);
	screen.address->kind = TextEntry::MailAddress;
	AddLabel(root, "account_password", left, 500, -4, caption);
	screen.password = AddTextField(root, "account_password_hint", {left, 524, width, 70}, -4);
	screen.password->isSecret = true;
	AddCheckBox(root, "account_show_password", 270, 621, -4).onChanged = [field = screen.password](bool on) {
		field->isSecret = !on;
		// The same text is set again after isSecret has changed, so that it is handled under the
		// new value.
		field->SetText(field->Text());
	};
	screen.password->refused.clear();
	// The two fields name each other as next, which makes a ring; Enter instead goes from the
	// address to the password and from there to Confirm.
	screen.address->next = screen.password;
	screen.password->next = screen.address;
	screen.address->onEnter = [&screen] { screen.password->Open(); };
	screen.password->onEnter = [&screen] { screen.Confirm(); };
	AddButton(root, "button_ok", {190, 660, 260, 76}, -4, ButtonStyle::Main, [&screen] { screen.Confirm(); });
	screen.other = AddButton(root, other, {170, 772, 300, 60}, -4, ButtonStyle::Quiet,
		[&screen, openOther = std::move(openOther)] {
			SoundManager::Se().Play(SoundId::Confirm);
			// Stored before the other screen opens, since its Prepare takes the address from
			// there.
			Work().address = screen.address->Text();
			openOther();
		});
}

void BuildAccountFormScreen(GameObject& root) {
	AddForm(root, root.Add<AccountFormScreen>(), "account_known",
		[] { ScreenManager::ChangeScreen(ScreenId::AccountLogin); });
}

void BuildAccountLoginScreen(GameObject& root) {
	// Unlike the way back from the form, this one goes through BeginAnew, which may ask about
	// keeping the player before it opens anything.
	AddForm(root, root.Add<AccountLoginScreen>(), "account_new", AccountLoginScreen::BeginAnew);
}
