/*
 * Builds two menus out of catalogue rows whose actions, texts and marks are supplied here by key.
 * The first is drawn at once from what is known; after it is shown it asks for waiting gifts and
 * new rewards, and each answer rebuilds the rows in place if the screen still exists. The second
 * surrounds its rows with the player's own card and a strip of faces, which is drawn again
 * whenever a friend list is stored.
 */
#include "game/friends/other_menu_screen.h"

#include "engine/engine.h"
#include "game/bridge/messengers.h"
#include "game/bridge/publisher_service.h"
#include "game/core/event_hub.h"
#include "game/core/game_text.h"
#include "game/core/local_settings.h"
#include "game/friends/friend_flow.h"
#include "game/friends/friend_rows.h"
#include "game/friends/inbox_manager.h"
#include "game/friends/reward_claim.h"
#include "game/net/friends.h"
#include "game/net/gifts.h"
#include "game/ui/dialogs/channel_confirm_dialog.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/game_main.h"
#include "game/ui/monster_picture.h"
#include "game/ui/player_texts.h"
#include "game/ui/scenery.h"
#include "game/ui/server_message.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"
#include "game/ui/web_window.h"
#include "game/ui/widgets/menu_catalogue.h"
#include "platform/platform.h"

#include <algorithm>
#include <fmt/ranges.h>

namespace {

// Needs a loaded profile: the pointer is dereferenced without a test.
const OwnPlayerRecord& Profile() { return *GameServer::Player().profile; }

// The title asks who is to play now.
void LogOut() {
	LocalSettings& settings = LocalSettings::Instance();
	// Logout is told which login to end, so it has to read the type before the last line empties
	// it.
	PublisherService::Instance().Logout(settings.loginType.Get());
	GameMain::RestartGame();
	settings.loginType = "";
}

// Another account of a messenger is chosen on the title.
void OpenAccount() {
	const std::string login = LocalSettings::Instance().loginType;
	// A login without a messenger has no account to leave, so the choice of logins opens without a
	// question.
	if (!HasMessenger(login)) return ScreenManager::ChangeScreen(ScreenId::LoginChoice);
	DialogBuilder::Show(ChannelConfirmDialog("login_app", login, login, LogOut));
}

} // namespace

bool OtherMenuScreen::Prepare() {
	ShowRows();
	return MenuListScreen::Prepare();
}

void OtherMenuScreen::ShowRows() {
	const GameJSON::UserRecord& user = Profile().user;
	const auto markIf = [](bool isNew) { return isNew ? "new" : ""; };
	const int gifts = user.news2 ? 0 : InboxManager::Instance().CountWaiting(); // else there are more by now
	// Three waiting gifts give a count text. With news2 set the number stays away and the row
	// bears the "new" mark instead.
	const std::string waiting = gifts > 0 ? GameText::FormatCount(gifts, "menu_gifts") : "";
	MenuCatalogue::Details details{
		{"menu_rewards", {ServerMessage::OpenRewards, rewards, "", markIf(user.news1 || user.news3)}},
		{"menu_ranking", {FriendFlow::OpenRanking}},
		{"menu_inbox", {FriendFlow::OpenInbox, waiting, "", markIf(user.news2)}},
		{"menu_account", {OpenAccount, PlayerTexts::WhoPlays()}}};
	// Without a configured page the web row gets no details.
	const std::string page = Engine::Get().platform.application.Setting("game.web", "");
	if (!page.empty()) details["menu_web"] = {[page] { OpenWebPage({.url = page}); }};
	BuildListInPlace(MenuCatalogue::MakeRows(MenuCatalogue::together, details));
}

// Whoever has gifts or new rewards reads how many and which, as soon as the server has said so.
void OtherMenuScreen::OnShown() {
	const GameJSON::UserRecord& user = Profile().user;
	// The answer may come after the screen has gone, hence the weak reference and the test.
	const auto show = [self = Ref(this)] {
		if (self) self->ShowRows();
	};
	// With news2 set ShowRows would show no number, so the count is not asked for.
	if (!user.news2 && !InboxManager::Instance().IsKnown()) InboxManager::RequestQuietly(show);
	if (!user.news1 && !user.news3) return;
	const auto tell = [self = Ref(this)](const std::vector<GameJSON::RewardRecord>& rewards) {
		constexpr std::size_t most = 2;
		std::vector<std::string> names;
		for (const GameJSON::RewardRecord& reward : rewards) {
			const std::string name = RewardClaim::NameOf(reward.kind, reward.param);
			// Names are listed once and at most two of them. Rewards named A, A, B give "A, B …",
			// since three rewards stand behind two names.
			if (names.size() < most && !std::ranges::count(names, name)) names.push_back(name);
		}
		if (!self || names.empty()) return;
		self->rewards =
			fmt::format("{}{}", fmt::join(names, ", "), rewards.size() > names.size() ? " …" : "");
		self->ShowRows();
	};
	GameServer::GetRewardListPage(0, tell, {});
}

// Friends

bool FriendMenuScreen::Prepare() {
	BuildListInPlace(MenuCatalogue::MakeRows(MenuCatalogue::friends,
		{{"menu_friend_list", {FriendFlow::OpenFriendList}}, {"menu_requests", {FriendFlow::OpenRequests}}}));
	AddOwnCard();
	AddFaces();
	// Somebody may have said yes since they were last asked for.
	Own(EventHub::friendListStored.Connect([this](bool) { AddFaces(); }));
	// The list is fetched only if its length differs from the count in the profile. The
	// subscription above comes first, so that a list stored in answer is not missed.
	if (int(GameServer::Player().friends.size()) != Profile().friendCount)
		GameServer::GetFriends({}, {}, true);
	return MenuListScreen::Prepare();
}

void FriendMenuScreen::AddOwnCard() {
	const OwnPlayerRecord& player = Profile();
	// The card ends at 180 + 108 = 288, just above the list that starts at 296. The list in turn
	// ends at 296 + 388 = 684, above the faces at 690. Whoever moves one of them has to move the
	// others.
	GameObject& card = AddPart(Object(), "own", 20, 180);
	AddFrame(card, "panel", {0, 0, 600, 108});
	ShowFace(
		Prefab("ui/card_icon").Spawn<CardIcon>(card, {64, -54, -4}), player.FeaturedCard(), player.userId);
	const auto add = [&](float y, std::string text, int size, Colour colour) {
		AddLabel(card, "", 132, y, -4, {.size = size, .colour = colour, .anchor = Anchor::Left, .width = 450})
			.SetText(std::move(text));
	};
	add(26, player.name, Look::body, Look::text);
	add(56, GameText::Format("friend_own_number", {{"number", player.userId}}), Look::small + 2,
		Look::accent);
	add(84, GameText::Format("friend_count", {{"count", player.friendCount}, {"limit", player.friendLimit}}),
		Look::small, Look::quiet);
}

// Those who fight at his side, as far as there is room: his team, as long as he has no friends.
void FriendMenuScreen::AddFaces() {
	constexpr std::size_t most = 5;
	const auto& friends = GameServer::Player().friends;
	// This runs again with each stored friend list, so the former strip has to go before a new one
	// is built.
	if (faces) Destroy(faces);
	faces = AddPart(Object(), "faces");
	if (friends.empty()) {
		// An empty list beside a friend count above zero means that the friends are not loaded
		// yet. The place then stays empty, and the team is not shown by mistake.
		if (Profile().friendCount == 0) AddTeam(*faces, 690, 830);
		return;
	}
	GameObject& panel = AddPart(*faces, "panel", 20, 690);
	AddFrame(panel, "panel", {0, 0, 600, 142});
	const std::size_t count = std::min(friends.size(), most);
	for (std::size_t i = 0; i < count; ++i) {
		// Centres the row on 300, with 116 from face to face: two friends stand at 242 and 358,
		// five from 68 to 532. The list is not empty here, so count - 1 cannot wrap around.
		const float x = 300 + 116 * (float(i) - float(count - 1) / 2);
		auto& face = Prefab("ui/card_icon").Spawn<CardIcon>(panel, {x, -60, -4});
		ShowFace(face, friends[i]->FeaturedCard(), friends[i]->userId);
		face.Object().Get<BoxCollider>()->SetEnabled(true);
		// The tap holds the player and not his index, which could mean somebody else once the list
		// has been replaced.
		face.onClick = [player = friends[i]] {
			SoundManager::Se().Play(SoundId::Confirm);
			FriendFlow::ShowMenu(player);
		};
		AddLabel(panel, "", x, 124, -4, {.size = Look::small, .colour = Look::quiet, .width = 112})
			.SetText(friends[i]->name);
	}
}

void BuildOtherMenuScreen(GameObject& root) {
	auto& screen = root.Add<OtherMenuScreen>();
	screen.titleKey = "screen_130005";
	screen.backScreen = ScreenId::AreaMap;
	screen.rowPrefab = "row/offer";
	screen.SetListRect(15, 190, 625, 645);
	AddBackground(root, 1);
}

void BuildFriendMenuScreen(GameObject& root) {
	auto& screen = root.Add<FriendMenuScreen>();
	screen.titleKey = "screen_210002";
	screen.backScreen = ScreenId::OtherMenu;
	screen.rowPrefab = "row/offer";
	screen.SetListRect(15, 296, 625, 388);
	AddBackground(root, 1);
}
