/*
 * Walks through the screens for name, options, login and account as a player would, against a real
 * server that the fixture can stop, restart or make fail. Buttons are pressed by their labels, and
 * checks look at the screen, the dialog, the local settings and the player's id. Closing the
 * player and opening him again on the same folder stands for the next start of the game, a fresh
 * folder for another device. The id tells whether a login led to the right player.
 */
#include "game/account/name_entry_screen.h"
#include "game/account/new_player.h"
#include "game/bridge/device_games.h"
#include "game/cards/card_sequence_player.h"
#include "game/core/local_settings.h"
#include "game/net/game_server.h"
#include "game/ui/sound/sound_manager.h"
#include "tests/road/screen_walk.h"

#include <fmt/format.h>

namespace {

// Needs a profile, so it can be asked only after a login. Tests copy the uid before they log in
// anew.
const GameJSON::UserRecord& User() { return GameServer::Player().profile->user; }

class Account : public ScreenWalk {
protected:
	// The setting must stand before the restart, which makes the server anew with it. The data
	// folder stays the same, so a second Play goes on with the same player.
	void Play(bool isNew = false) {
		server.settings.newPlayers = isNew;
		server.Restart();
		Open(data.path, isNew ? ScreenId::NameEntry : ScreenId::AreaMap);
	}
	// The server does what he asks, but he doesn't hear of it and gives up.
	void AsksInVain(const Buttons& request, const char* path) {
		// Two requests are dropped, so that one more try on the way fails as well.
		server->faults.Add({.kind = Fault::Drop, .path = path, .times = 2});
		Press(request);
		EXPECT_TRUE(Reads("did not answer")) << player->Dialog();
		Press({"Back"});
		// Takes away whatever is left of the fault, so that the next request gets its answer.
		server->faults.Clear();
	}
	void Restarts() { // and comes home by itself
		// Waits for the title first: otherwise the map from before could pass for the one after
		// the restart. A failed ASSERT leaves only this helper, and the test goes on.
		ASSERT_TRUE(player->Until([&] { return player->Screen() == ScreenId::TitleLogin; }))
			<< player->Screen() << player->Dialog();
		ASSERT_TRUE(player->Plays([&] { return player->Screen() == ScreenId::AreaMap; })) << player->Dialog();
		Reach(ScreenId::AreaMap);
	}
};

} // namespace

TEST_F(Account, LetsANewPlayerChooseNameAndFirstMonster) {
	Play(true);
	Press({"name_another"});
	EXPECT_FALSE(player->Tap("menu 1")); // there is no way round
	// Has a leading and a trailing space and signs that might be taken for markup. The name that
	// is made in the end shows what remains of it.
	Type("name_hint", " |✨ the <Brave ");
	const TextField& field = *dynamic_cast<NameEntryScreen&>(*ScreenManager::CurrentScreen()).name;
	// If stripping changes nothing, the label holds no tag that would hide part of his text.
	EXPECT_EQ(TextLabel::StripTags(field.label->Text()), field.label->Text()) << "he sees all that he writes";
	Press({"OK"});
	EXPECT_TRUE(Reads("the Brave?")) << player->Dialog();
	Press({"Yes"});
	Reach(ScreenId::StarterChoice);
	// The old game must be gone before a new one opens on its folder.
	player.reset();
	Open(data.path, ScreenId::NameEntry); // which knows it the next day
	player->Back();                       // out of the field
	player->Run(0.6f);
	player->Back();
	Press({"No"}); // he stays, and writes on
	// Time for the dialog to close and the field to open again.
	player->Run(0.6f);
	EXPECT_TRUE(dynamic_cast<NameEntryScreen&>(*ScreenManager::CurrentScreen()).name->IsOpen());
	Press({"OK", "Yes", "Cindling"});
	Reach(ScreenId::StarterConfirm);
	Press({"Another one", "Budhorn"});
	Reach(ScreenId::StarterConfirm);
	// The account is made, but he doesn't know. Asking again must lead him to it and not fail
	// because it exists.
	AsksInVain({"Take this one"}, "account/create");
	Insists({"Take this one"}, "account/create", "did not take your name");
	Reach(ScreenId::AreaMap); // at once
	const OwnPlayerRecord& made = *GameServer::Player().profile;
	EXPECT_GT(made.userId, 1);
	EXPECT_EQ(made.name, "✨ the Brave") << "his own alone, without what was proposed";
	// The monster he took after going back, not the first one he looked at.
	EXPECT_EQ(made.FeaturedCard()->id, NewPlayer::starters[2]);
}

TEST_F(Account, KeepsWhatThePlayerHearsAndIsAsked) {
	Play();
	Press({"menu 6", "Options"});
	Reach(ScreenId::Options);
	LocalSettings& settings = LocalSettings::Instance();
	// Along the bar from its middle to the left end and beyond.
	player->Press({410, 238});
	player->Run(0.1f);
	// The middle of the bar is half the volume, give or take a few pixels.
	EXPECT_NEAR(settings.musicVolume, 0.5f, 0.02f);
	// Far to the left of the bar: the value must stop at exactly 0, and at 0 the music counts as
	// off.
	player->Drag({100, 238});
	player->Run(0.1f);
	player->Release({100, 238});
	player->Run(0.1f);
	EXPECT_EQ(settings.musicVolume, 0);
	EXPECT_FALSE(SoundManager::Bgm().IsOn());
	Press({"music"}); // the picture beside it
	// From silence the picture leads to full volume, not back to the half from before.
	EXPECT_EQ(settings.musicVolume, 1);
	EXPECT_TRUE(SoundManager::Bgm().IsOn());
	Press({"sound"});
	EXPECT_EQ(settings.effectVolume, 0);

	// The pace shows only while a sequence runs, so it is read between Begin and End. The object
	// is destroyed each time, so that the second measurement starts afresh.
	const auto paceOfShows = [&] {
		GameObject& show = GameObject::Create("show");
		auto& sequence = show.Add<CardSequencePlayer>();
		sequence.touch = show.Add<TapButton>();
		sequence.Begin();
		const float pace = player->engine.time.scale;
		sequence.End();
		Destroy(show);
		return pace;
	};
	// Measured before the switch is touched; the test compares the two and needs no fixed number.
	const float quick = paceOfShows();
	Press({"Notifications", "Ask before a skill", "Tell my friends", "Animation speed"});
	EXPECT_FALSE(settings.notifications);
	EXPECT_FALSE(settings.confirmSkillUse);
	EXPECT_FALSE(settings.shareCards);
	EXPECT_LT(paceOfShows(), quick);
	// A knob can be pushed, too: to the right is on.
	player->Press({532, 418});
	player->Run(0.1f);
	player->Drag({590, 418});
	player->Run(0.1f);
	player->Release({590, 418});
	player->Run(0.5f);
	// It was switched off above, so only the push can have turned it on.
	EXPECT_TRUE(settings.notifications);

	player->Back();
	Reach(ScreenId::OthersMenu);
	player.reset();
	Play();
	// The instance is asked for anew after the restart, so these values come from what was stored.
	EXPECT_EQ(LocalSettings::Instance().effectVolume, 0);
	EXPECT_FALSE(LocalSettings::Instance().confirmSkillUse);
}

TEST_F(Account, FindsASecuredPlayerOnAnotherDevice) {
	Play();
	// Kept as a number, to compare with whoever is logged in later on the other device.
	const int uid = User().uid;
	Press({"menu 6", "Account"});
	Reach(ScreenId::LoginChoice);
	Press({"Secure your progress"});
	Reach(ScreenId::AccountForm);

	// Each fault is told, and nothing is sent.
	const struct {
		const char *field, *text, *told;
	} cases[] = {{nullptr, "", "No address"}, {"account_address_hint", "ann", "Is that an address?"},
		{"account_address_hint", "@example.com", "No password"},
		{"account_password_hint", "12345", "Too short"}};
	// The cases build on each other, since what was typed stays: "ann" and "@example.com" together
	// make the address, so the next fault is the missing password. Five characters are too few for
	// it; the six below will do.
	for (const auto& [field, text, told] : cases) {
		if (field) Type(field, text);
		Press({"OK"});
		EXPECT_TRUE(Reads(told)) << player->Dialog();
		Press({"OK"});
	}
	// Had this been added to the five from before, the login with "123456" further down would
	// fail.
	Type("account_password_hint", "123456"); // what can't be read is written anew
	Press({"OK", "Yes"});
	EXPECT_TRUE(Reads("is safe"));
	Press({"OK"});
	Reach(ScreenId::LoginChoice);
	Press({"Your progress is safe"});
	EXPECT_TRUE(Reads("ann@example.com")) << player->Dialog();
	Press({"OK", "Log in to another account"});
	Reach(ScreenId::AccountLogin);
	Type("account_address_hint", "ann@example.com");
	Type("account_password_hint", "123456");
	Press({"OK"});
	EXPECT_TRUE(Reads("With the right password")) << player->Dialog();
	EXPECT_EQ(player->Dialog().find("stays here"), std::string::npos) << "it is the same player";
	// Something of the player's own on this device. It must still be there after he logs in as the
	// same player.
	PrefsStore::SetInt("his own", 7);
	Press({"Yes", "OK"});
	Restarts();
	EXPECT_EQ(LocalSettings::Instance().loginType.Get(), "Mail");
	EXPECT_EQ(PrefsStore::GetInt("his own", 0), 7);
	player.reset();

	// Another device: somebody else at first, and still after a wrong password.
	const TemporaryFolder other;
	// The same server but an empty folder, so it makes a new guest.
	Open(other.path);
	const int stranger = User().uid;
	EXPECT_NE(stranger, uid);
	Press({"menu 6", "Account", "Log in to another account"});
	Reach(ScreenId::AccountLogin);
	Type("account_address_hint", "ann@example.com");
	Type("account_password_hint", "1234567");
	Press({"OK", "Yes"});
	EXPECT_TRUE(Reads("don't match")) << player->Dialog();
	// A wrong password must not change how this device logs in.
	EXPECT_EQ(LocalSettings::Instance().loginType.Get(), "Guest");
	Press({"OK"});
	player->Run(0.5f);
	// Without a touch, as at a desk: the address stands there already.
	for (const char* typed : {"123456", "\t", "\t"}) {
		// The password, then Tab twice; Enter below takes the place of a tap on OK.
		player->engine.input.Type(typed);
		player->Run(0.1f);
	}
	player->engine.input.Press(Input::Key::Enter);
	player->Run(0.1f);
	Press({"Yes"});
	EXPECT_TRUE(Reads("You are in"));
	Press({"OK"});
	Restarts();
	// The first player has been found on the second device.
	EXPECT_EQ(User().uid, uid);
	Press({"menu 6", "Account"});
	EXPECT_FALSE(player->Tap("Secure your progress")) << "he has an address";
	Press({"E-mail address"});
	EXPECT_TRUE(Reads("ann@example.com")) << player->Dialog();
	Press({"OK", "Log in to another account"});
	Type("account_address_hint", "ann@example.com");
	Type("account_password_hint", "123456");
	Press({"OK"});
	EXPECT_TRUE(Reads("With the right password")) << player->Dialog();
	// The address leads to the player who is here already, so there is nobody to find again later.
	EXPECT_EQ(player->Dialog().find("To find"), std::string::npos) << "he leaves nobody";
	Press({"No", "New account"});
	Reach(ScreenId::AccountForm);
	Type("account_password_hint", "123456");
	Press({"OK"});
	// The address belongs to a player, so it can't be used for a new one.
	EXPECT_TRUE(Reads("with this address already")) << player->Dialog();
	Press({"OK"});
	for (const int screen : {ScreenId::AccountLogin, ScreenId::LoginChoice}) {
		player->Back();
		Reach(screen);
	}
	Press({"Guest"});
	// Logging in by mail has not replaced the guest of this device.
	EXPECT_TRUE(Reads("You go on as")) << "the stranger is still here";
}

// Whoever asks for a new account may only want to keep what he has, and learn too late what he got.
TEST_F(Account, LeadsBackFromANewPlayerToTheOneBefore) {
	Play();
	const int uid = User().uid;
	const std::string name = GameServer::Player().profile->name;
	// Only from here on do new accounts start without a name and a monster; the first player was
	// made before.
	server.settings.newPlayers = true;
	server.Restart();
	Press({"menu 6", "Account", "Log in to another account", "New account"});
	EXPECT_TRUE(Reads("To log in as " + name)) << player->Dialog();
	Press({"Back", "New account", "Secure"});
	Reach(ScreenId::AccountForm);
	EXPECT_FALSE(player->Tap("account_known")) << "he secures the player he has";
	player->Back();
	Reach(ScreenId::AccountLogin);
	Press({"New account", "New player"});
	Reach(ScreenId::AccountForm);
	Type("account_address_hint", "ben@example.com");
	Type("account_password_hint", "123456");
	Press({"OK"});
	EXPECT_TRUE(Reads(name + " stays here as a guest")) << player->Dialog();
	Press({"Yes", "OK"});
	// Not Restarts, which would wait for a title that doesn't come here.
	ASSERT_TRUE(player->Until([&] { return player->Screen() == ScreenId::AreaMap; }))
		<< "he has just said who plays" << player->Dialog();
	player.reset();

	// Opened by hand and not with Play, which expects to arrive on the map: here the title stops
	// and asks.
	player.emplace(data.path, server->Address());
	EXPECT_TRUE(Reads(name + " is still here")) << player->Dialog();
	Press({"New player"});
	player->Back();
	EXPECT_TRUE(Reads("leads back to " + name)) << player->Dialog();
	Press({"No"});
	// Goes straight to the name entry, the second place from which he can get back.
	ScreenManager::ChangeScreen(ScreenId::NameEntry);
	Reach(ScreenId::NameEntry);
	Press({"Back to my player", "Yes"});
	Restarts();
	EXPECT_EQ(User().uid, uid);

	Press({"menu 6", "Account", "Log in to another account"});
	Type("account_address_hint", "ben@example.com");
	Type("account_password_hint", "123456");
	// The title offers the way back again after a login to the unfinished player.
	Press({"OK", "Yes", "OK", "My player"});
	Restarts();
	EXPECT_EQ(User().uid, uid);

	// Its address brings back nobody yet, but has its password.
	Press({"menu 6", "Account", "Secure your progress"});
	Type("account_address_hint", "ben@example.com");
	Type("account_password_hint", "another");
	Press({"OK", "Yes"});
	EXPECT_TRUE(Reads("Choose another one to secure " + name)) << player->Dialog();
	Press({"OK"});
	// The password that this address was given above. With it the address may pass to the first
	// player.
	Type("account_password_hint", "123456");
	Press({"OK", "Yes"});
	EXPECT_TRUE(Reads("is safe")) << player->Dialog();
}

TEST_F(Account, IsToldNothingTwiceAfterTheGameWasKilled) {
	// Set before Play, whose restart hands it to the server.
	server.settings.richCards = 30;
	Play();
	LocalSettings::Instance().musicVolume = 0.3f;
	Press({"menu 3", "menu 1"});
	Reach(ScreenId::AreaMap);
	// Changed right before the copy: it must be on the disk at once and not wait for the game to
	// close.
	LocalSettings::Instance().notifications = false;
	const TemporaryFolder left;
	// Copied while the game still runs, so that nothing which is saved on closing gets into the
	// copy.
	CopyKilled(data.path, left.path);
	player.reset();
	player.emplace(left.path, server->Address());
	int achievements = 0;
	// Listens before the login, when anything already told would be told again.
	const auto told = DeviceGames::Instance().achieved.Connect([&](int) { ++achievements; });
	ASSERT_TRUE(player->Plays([&] { return player->Screen() == ScreenId::AreaMap; })) << player->Dialog();
	EXPECT_EQ(achievements, 0);
	EXPECT_FLOAT_EQ(LocalSettings::Instance().musicVolume, 0.3f);
	EXPECT_FALSE(LocalSettings::Instance().notifications);
}

// A messenger that the game isn't set up for is offered to nobody but those who began with its name.
TEST_F(Account, ChangesTheLoginAndBack) {
	Play();
	Press({"menu 6", "Account"});
	Reach(ScreenId::LoginChoice);
	EXPECT_FALSE(player->Tap("ZQ"));
	// Set by hand, as if he had begun with this login, and read at the next start.
	LocalSettings::Instance().loginType = "ZQ";
	player.reset();
	Play();
	const int uid = User().uid;
	const auto change = [&](const char* login) {
		Press({"menu 6", "Account", login, "Yes", "OK"});
		Restarts();
	};
	// Each login has a player of its own: the guest is somebody else, and going back finds the
	// first one again.
	change("Guest");
	EXPECT_NE(User().uid, uid);
	change("ZQ");
	EXPECT_EQ(User().uid, uid);
}

TEST_F(Account, ReportsAFaultOnlyWithThePlayersLeave) {
	Play();
	Press({"menu 6", "Options", "report", "No"});
	const auto file =
		server.settings.data / "reports" / fmt::format("{}.json", GameServer::Player().profile->userId);
	// After "No" nothing may have been written; the same path is read below, after "Yes".
	EXPECT_FALSE(std::filesystem::exists(file));
	Insists({"report", "Yes"}, "device/error", "did not arrive");
	EXPECT_TRUE(Reads("lies on the server")) << player->Dialog();
	// A missing file counts as empty text, so the check fails with a message instead of an
	// exception.
	EXPECT_NE(ReadTextFile(file).value_or("").find("screen 30010"), std::string::npos);
}

TEST_F(Account, OpensEveryPlaceOfTheMenu) {
	Play();
	const std::pair<const char*, int> places[] = {{"Options", ScreenId::Options},
		{"Account", ScreenId::LoginChoice}, {"Help", ScreenId::Help}, {"Guide", ScreenId::Guide},
		{"Monster book", ScreenId::MonsterBook}, {"Books", ScreenId::Books}, {"News", ScreenId::News}};
	for (const auto& [name, screen] : places) {
		// Goes through the menu each time, so each place is also left by way of the menu.
		Press({"menu 6", name});
		Reach(screen);
	}
	Press({"menu 6", "About"});
	Reach(ScreenId::About);
	Press({"This game", "OK", "The server", "OK"});
	player->Back();
	Reach(ScreenId::OthersMenu);
	Press({"menu 1"});
	Reach(ScreenId::AreaMap);
}

TEST_F(Account, GoesOnWithAServerThatRefusesIsGoneOrSlow) {
	// Two rounds, with few and with many cards. Each has a device of its own, while the data of
	// the server stays.
	for (const int cards : {0, 60}) {
		const TemporaryFolder device;
		server.settings.richCards = cards;
		server.Restart();
		Open(device.path);
		const int uid = User().uid;
		Press({"menu 6"});
		// Refreshing uses both requests, so each of them fails once.
		for (const char* path : {"login/full", "player/refresh"}) {
			Insists({"Refresh"}, path, "did not send your data");
			EXPECT_TRUE(Reads("Up to date")) << player->Dialog();
			Press({"OK"});
			Reach(ScreenId::OthersMenu);
		}
		Press({"About"});
		Insists({"The server"}, "notice/server", "nothing to say");
		EXPECT_TRUE(Reads("your own machine")) << player->Dialog();
		Press({"OK", "menu 6", "Account"});

		// The form opens whatever the server says.
		const std::string address = fmt::format("ann{}@example.com", cards);
		server->faults.Add({.kind = Fault::Code, .path = "account/bound", .code = ResultCode::Refused});
		Press({"Secure your progress"});
		Reach(ScreenId::AccountForm);
		player->Back();
		Reach(ScreenId::LoginChoice);
		// Refused above, gone altogether here: in both cases the form must open.
		server.Stop();
		Press({"Secure your progress"});
		Reach(ScreenId::AccountForm);
		server.Restart();
		Type("account_address_hint", address);
		Type("account_password_hint", "123456");
		// The address is bound, but the answer is lost. Asking again must not tell him that it is
		// taken, as it is taken by himself.
		AsksInVain({"OK", "Yes"}, "account/bind");
		Insists({"OK", "Yes"}, "account/bind", "is already in use");
		EXPECT_TRUE(Reads("is safe")) << player->Dialog();
		Press({"OK"});
		Reach(ScreenId::LoginChoice);
		// Without a server the address can only come from the device.
		server.Stop();
		Press({"Your progress is safe"});
		EXPECT_TRUE(Reads(address)) << "this device knows it, too: " << player->Dialog();
		server.Restart();
		Press({"OK"});
		Reach(ScreenId::LoginChoice);

		Press({"Log in to another account"});
		Type("account_address_hint", address);
		Type("account_password_hint", "123456");
		Insists({"OK", "Yes"}, "account/verify", "don't match");
		EXPECT_TRUE(Reads("You are in")) << player->Dialog();
		Press({"OK"});
		Restarts();
		EXPECT_EQ(User().uid, uid);
		// Must go before the folder, which is removed at the end of the round.
		player.reset();
	}
}

// Whoever stands at the title can make an account there, and comes back to it.
TEST_F(Account, IsMadeFromTheTitle) {
	// Not Play, which would pass the title and end on the map.
	server.Restart();
	player.emplace(data.path, server->Address());
	Reach(ScreenId::TitleLogin);
	const auto begin = [this] {
		Press({"login_known"});
		Reach(ScreenId::NewAccount);
		EXPECT_FALSE(player->Tap("menu 1"));
		Press({"E-mail address"});
		Reach(ScreenId::AccountLogin);
	};
	begin();
	// Back retraces the way in, one screen at a time.
	for (const int screen : {ScreenId::NewAccount, ScreenId::TitleLogin}) {
		player->Back();
		Reach(screen);
	}
	begin();
	// Typed into the login form, yet it must be carried over to the form for a new account.
	Type("account_address_hint", "ben@example.com");
	Press({"New account"});
	Reach(ScreenId::AccountForm);
	Type("account_password_hint", "secret"); // the address stands there still
	// The account exists after this, so the next try has to log him in and not report a taken
	// address.
	AsksInVain({"OK", "Yes"}, "account/register");
	Insists({"OK", "Yes"}, "account/register", "is already in use");
	EXPECT_TRUE(Reads("You are in"));
	Press({"OK"});
	Restarts();
	const int uid = User().uid;
	player.reset();
	Play(); // his login is remembered
	EXPECT_EQ(User().uid, uid);
}
