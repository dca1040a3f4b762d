#include "game/friends/other_menu_screen.h"

#include "engine/engine.h"
#include "game/bridge/publisher_service.h"
#include "game/core/game_text.h"
#include "game/core/local_settings.h"
#include "game/friends/friend_flow.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/game_main.h"
#include "game/ui/scenery.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"
#include "platform/platform.h"

#include <fmt/format.h>

namespace {

float otherPosition = 0;

const OwnPlayerRecord& Profile() { return *GameServer::Player().profile; }

// The title asks again who plays.
void OfferOtherAccount() {
	const std::string login = LocalSettings::Instance().loginType;
	const auto leave = [login] {
		PublisherService::Instance().Logout(login);
		LocalSettings::Instance().loginType = "";
		GameMain::GoToTitle();
	};
	DialogBuilder::Show(
		DialogPresets::Confirm("other_account", leave, {}, {{"name", Profile().name}, {"login", login}}));
}

} // namespace

std::shared_ptr<ChoiceRecord> ChoiceListScreen::Way(std::string_view key, const char* icon, Fn onTap) {
	auto row = std::make_shared<ChoiceRecord>();
	row->text = GameText::Get(key);
	row->about = GameText::Get(fmt::format("{}_about", key));
	row->icon = icon;
	row->onTap = [onTap = std::move(onTap)] {
		SoundManager::Se().Play(SoundId::Confirm);
		onTap();
	};
	return row;
}

bool OtherMenuScreen::Prepare() {
	const GameJSON::UserRecord& user = Profile().user;
	const auto rewards = Way("menu_rewards", "badge_drops", FriendFlow::OpenRewards);
	const auto inbox = Way("menu_inbox", "stamina", FriendFlow::OpenInbox);
	const auto friends =
		Way("menu_friends", "badge_person", [] { ScreenManager::ChangeScreen(ScreenId::FriendMenu); });
	rewards->isNew = user.news1 || user.news3;
	inbox->isNew = user.news2;
	friends->count = user.unreadFriends + user.unreadRequests;
	const auto account = Way("menu_account", "badge_4", OfferOtherAccount);
	account->about =
		GameText::Format("menu_account_about", {{"login", LocalSettings::Instance().loginType.Get()}});

	std::vector<RowPointer> rows{
		rewards, Way("menu_ranking", "badge_2", FriendFlow::OpenRanking), inbox, friends, account};
	const std::string page = Engine::Get().platform.application.Setting("game.web", "");
	if (!page.empty()) {
		rows.push_back(Way("menu_web", "badge_menu", [page] { Engine::Get().platform.urls.Open(page); }));
	}
	BuildList(std::move(rows), otherPosition, [](float y) { otherPosition = y; });
	return ChoiceListScreen::Prepare();
}

// Friends

bool FriendMenuScreen::Prepare() {
	const GameJSON::UserRecord& user = Profile().user;
	const auto list = Way("menu_friend_list", "badge_person", FriendFlow::OpenFriendList);
	const auto requests = Way("menu_requests", "badge_menu", FriendFlow::OpenRequests);
	list->count = user.unreadFriends;
	requests->count = user.unreadRequests;
	const auto search =
		Way("menu_search", "badge_3", [] { ScreenManager::ChangeScreen(ScreenId::PlayerSearch); });
	BuildList({list, requests, search});
	AddOwnCard();
	AddFaces();
	return ChoiceListScreen::Prepare();
}

void FriendMenuScreen::AddOwnCard() {
	const OwnPlayerRecord& player = Profile();
	GameObject& card = AddPart(Object(), "own", 20, 186);
	AddFrame(card, "panel", {0, 0, 600, 116});
	ShowFace(
		Prefab("ui/card_icon").Spawn<CardIcon>(card, {66, -58, -4}), player.FeaturedCard(), player.userId);
	const auto add = [&](float y, std::string text, int size, Colour colour) {
		AddLabel(card, "", 132, y, -4, {.size = size, .colour = colour, .anchor = Anchor::Left, .width = 450})
			.SetText(std::move(text));
	};
	add(28, player.name, Look::body, Look::text);
	add(60, GameText::Format("friend_own_number", {{"number", player.userId}}), Look::small + 2,
		Look::accent);
	add(90, GameText::Format("friend_count", {{"count", player.friendCount}, {"limit", player.friendLimit}}),
		Look::small, Look::quiet);
}

// Those who fight at his side, as far as there is room.
void FriendMenuScreen::AddFaces() {
	constexpr std::size_t most = 5;
	const auto& friends = GameServer::Player().friends;
	if (friends.empty()) return;
	GameObject& panel = AddPart(Object(), "faces", 20, 692);
	AddFrame(panel, "panel", {0, 0, 600, 142});
	const std::size_t count = std::min(friends.size(), most);
	for (std::size_t i = 0; i < count; ++i) {
		const float x = 300 + 116 * (float(i) - float(count - 1) / 2);
		auto& face = Prefab("ui/card_icon").Spawn<CardIcon>(panel, {x, -60, -4});
		ShowFace(face, LeaderOf(*friends[i]), friends[i]->userId);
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
	screen.rowPrefab = "row/choice";
	screen.SetListRect(15, 190, 625, 645);
	AddBackground(root, 1);
}

void BuildFriendMenuScreen(GameObject& root) {
	auto& screen = root.Add<FriendMenuScreen>();
	screen.titleKey = "screen_210002";
	screen.backScreen = ScreenId::OtherMenu;
	screen.rowPrefab = "row/choice";
	screen.SetListRect(15, 316, 625, 372);
	AddBackground(root, 1);
}
