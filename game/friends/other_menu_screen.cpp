#include "game/friends/other_menu_screen.h"

#include "engine/engine.h"
#include "game/bridge/messengers.h"
#include "game/bridge/web_page.h"
#include "game/core/game_text.h"
#include "game/core/local_settings.h"
#include "game/friends/friend_flow.h"
#include "game/friends/friend_rows.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/game_main.h"
#include "game/ui/player_texts.h"
#include "game/ui/scenery.h"
#include "game/ui/server_message.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/offer_row.h"
#include "platform/platform.h"

namespace {

const OwnPlayerRecord& Profile() { return *GameServer::Player().profile; }

// Another account of a messenger is chosen on the title.
void OpenAccount() {
	const std::string login = LocalSettings::Instance().loginType;
	if (!HasMessenger(login)) return ScreenManager::ChangeScreen(ScreenId::LoginChoice);
	DialogBuilder::Show(DialogPresets::Confirm("login_app", GameMain::RestartGame, {}, {{"login", login}}));
}

} // namespace

bool OtherMenuScreen::Prepare() {
	const GameJSON::UserRecord& user = Profile().user;
	const auto to = [](int screen) { return [screen] { ScreenManager::ChangeScreen(screen); }; };
	const auto rewards = MakeOffer("menu_rewards", "present", ServerMessage::OpenRewards);
	const auto ranking = MakeOffer("menu_ranking", "cup", FriendFlow::OpenRanking);
	const auto inbox = MakeOffer("menu_inbox", "stamina", FriendFlow::OpenInbox);
	const auto friends = MakeOffer("menu_friends", "friends", to(ScreenId::FriendMenu));
	const auto account = MakeOffer("menu_account", "account", OpenAccount);
	account->about = PlayerTexts::WhoPlays();
	if (user.news1 || user.news3) rewards->priceIcon = "new";
	if (user.news2) inbox->priceIcon = "new";
	friends->count = user.unreadFriends + user.unreadRequests;

	std::vector<RowPointer> rows{rewards, ranking, inbox, friends, account};
	const std::string page = Engine::Get().platform.application.Setting("game.web", "");
	if (!page.empty()) {
		rows.push_back(
			MakeOffer("menu_web", "news", [page] { WebPage::Show(WebPage::First, {.url = page}); }));
	}
	BuildListInPlace(std::move(rows));
	return MenuListScreen::Prepare();
}

// Friends

bool FriendMenuScreen::Prepare() {
	const GameJSON::UserRecord& user = Profile().user;
	const auto list = MakeOffer("menu_friend_list", "friends", FriendFlow::OpenFriendList);
	const auto requests = MakeOffer("menu_requests", "mail", FriendFlow::OpenRequests);
	list->count = user.unreadFriends;
	requests->count = user.unreadRequests;
	const auto search =
		MakeOffer("menu_search", "search", [] { ScreenManager::ChangeScreen(ScreenId::PlayerSearch); });
	BuildList({list, requests, search});
	AddOwnCard();
	AddFaces();
	return MenuListScreen::Prepare();
}

void FriendMenuScreen::AddOwnCard() {
	const OwnPlayerRecord& player = Profile();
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

// Those who fight at his side, as far as there is room.
void FriendMenuScreen::AddFaces() {
	constexpr std::size_t most = 5;
	const auto& friends = GameServer::Player().friends;
	if (friends.empty()) return;
	GameObject& panel = AddPart(Object(), "faces", 20, 690);
	AddFrame(panel, "panel", {0, 0, 600, 142});
	const std::size_t count = std::min(friends.size(), most);
	for (std::size_t i = 0; i < count; ++i) {
		const float x = 300 + 116 * (float(i) - float(count - 1) / 2);
		auto& face = Prefab("ui/card_icon").Spawn<CardIcon>(panel, {x, -60, -4});
		ShowFace(face, friends[i]->FeaturedCard(), friends[i]->userId);
		face.Object().Get<BoxCollider>()->SetEnabled(true);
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
