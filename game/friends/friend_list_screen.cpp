/*
 * Shows lists of players: the player's own friends, somebody else's friends, and those who ask to
 * become friends. Each Prepare hands its list to ShowPlayers, which keeps a copy and builds the
 * rows from it; a touched row is traced back to its player and passed to Choose. Friends then get
 * the menu of FriendFlow, requests a dialog to accept or decline. Answers to requests end in
 * ShowWhatIsLeft, which picks the next screen.
 */
#include "game/friends/friend_list_screen.h"

#include "game/core/event_hub.h"
#include "game/core/game_text.h"
#include "game/friends/friend_flow.h"
#include "game/friends/local_data_store.h"
#include "game/net/friends.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/list_places.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/touch_router.h"
#include "game/ui/scenery.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/widgets/choice_menu.h"
#include "game/ui/widgets/popup_toast.h"

namespace {

void Build(PlayerListScreen& screen, const char* title, int back) {
	screen.titleKey = title;
	screen.backScreen = back;
	screen.rowPrefab = "row/person";
	AddBackground(screen.Object(), 1);
}

// Back to the requests while there are any.
void ShowWhatIsLeft() {
	// Counts on the answered request being out of the list already. Of two requests, the first
	// answer leads back to the list and the second to the menu.
	const bool isDone = GameServer::Player().friendRequests.empty();
	ScreenManager::ChangeScreen(isDone ? ScreenId::FriendMenu : ScreenId::FriendRequests);
}

void AfterAnswer(const char* toast, const std::string& name) {
	PopupToast::Show(GameText::Format(toast, {{"name", name}}));
	ShowWhatIsLeft();
}

} // namespace

void PlayerListScreen::ShowPlayers(const std::vector<RemotePlayerPtr>& shown, std::string_view hints) {
	// A copy, so the rows can be built again later even if the list they came from has changed
	// meanwhile.
	players = shown;
	ShowRows();
	FillRest(Object(), hints, listRect, players.size());
}

// Builds all rows anew from players; it also runs whenever a picture has been downloaded, to bring
// it into its row.
void PlayerListScreen::ShowRows() {
	std::vector<RowPointer> rows;
	for (const RemotePlayerPtr& player : players) rows.push_back(ToPersonRecord(player));
	BuildListInPlace(std::move(rows));
}

void PlayerListScreen::OnEnter() {
	// Connected before the downloads are started, so that no picture can arrive unnoticed. The
	// handler uses this, which is why the connection is handed to Own.
	Own(EventHub::pictureDownloaded.Connect([this](auto&&...) { ShowRows(); }));
	LocalDataStore::Instance().DownloadStalePictures();
}

void PlayerListScreen::OnListItemSelected(MenuRow& row) {
	SoundManager::Se().Play(SoundId::Confirm);
	// The cast holds because ShowRows fills the list with nothing but what ToPersonRecord returns.
	// The record gives only the number; the player is looked up by it, and if he is not found the
	// touch has no effect.
	const int userId = static_cast<const PersonRecord&>(*row.Record()).userId;
	for (const RemotePlayerPtr& player : players) {
		if (player->userId == userId) return Choose(player);
	}
}

void PlayerListScreen::Choose(const RemotePlayerPtr& player) { FriendFlow::ShowMenu(player); }

// Friends

bool FriendListScreen::Prepare() {
	ShowPlayers(GameServer::Player().friends, "friend_hints");
	return PlayerListScreen::Prepare();
}

void FriendListScreen::OnSideButton2() { ScreenManager::ChangeScreen(ScreenId::PlayerSearch); }

bool FriendsOfScreen::Prepare() {
	// Replaces the key set by Build with a finished text, as the name in it changes from visit to
	// visit.
	titleKey = GameText::Format("friends_of", {{"name", FriendFlow::WhoseFriends()}});
	// Must come before ShowPlayers builds the list, or it could open at the place left in another
	// person's list.
	ListPlaces::Of(screenId) = 0; // somebody else's each time
	ShowPlayers(FriendFlow::FriendsOfSomebody(), "friends_of_hints");
	return PlayerListScreen::Prepare();
}

// Requests

bool FriendRequestListScreen::Prepare() {
	const auto& requests = GameServer::Player().friendRequests;
	ShowPlayers(requests, requests.empty() ? "no_request_hints" : "request_hints");
	// The button for all requests appears only if there is at least one.
	if (!requests.empty()) SetHeader(true, GameText::Get("request_all"), [this] { ChooseForAll(); });
	return PlayerListScreen::Prepare();
}

void FriendRequestListScreen::OnShown() {
	// An empty list explains itself and then leads back to the menu.
	if (players.empty()) DialogPresets::ShowNoticeThenScreen("no_requests", ScreenId::FriendMenu);
}

void FriendRequestListScreen::Choose(const RemotePlayerPtr& player) {
	DialogBuilder box;
	box.title = GameText::Format("request_title", {{"name", player->name}});
	box.restSeconds = TouchRouter::unread;
	box.SetContent(AddPlayerCard(*player));
	box.AddButton(GameText::Get("request_accept"), [player] { Accept(player); });
	// Declining asks once more before anything is sent, while accepting goes ahead at once.
	box.AddButton(GameText::Get("request_decline"), [player] {
		DialogBuilder::Show(DialogPresets::Warning(
			"request_decline", [player] { Decline(player); }, {}, {{"name", player->name}}));
	});
	box.AddButton(GameText::Get("button_close"));
	DialogBuilder::Show(std::move(box));
}

// Makes the same two checks as FriendFlow::Ask: a full list on either side ends it with a notice,
// and the request stays open.
void FriendRequestListScreen::Accept(const RemotePlayerPtr& player) {
	if (GameServer::Player().profile->IsFriendListFull())
		return DialogBuilder::Show(DialogPresets::FriendListFull());
	if (player->IsFriendListFull())
		return DialogBuilder::Show(DialogPresets::OtherListFull(player->friendCount));
	const Request request = [id = player->userId](auto done, auto failed) {
		GameServer::AcceptFriendRequest(id, done, failed);
	};
	SendThenChangeScreen(
		request, "request_failed", [name = player->name] { AfterAnswer("request_accepted", name); });
}

void FriendRequestListScreen::Decline(const RemotePlayerPtr& player) {
	const Request request = [id = player->userId](auto done, auto failed) {
		GameServer::RemoveFriendRequest(id, done, failed);
	};
	SendThenChangeScreen(
		request, "request_failed", [name = player->name] { AfterAnswer("request_declined", name); });
}

void FriendRequestListScreen::ChooseForAll() {
	SoundManager::Se().Play(SoundId::Confirm);
	// Wraps a request into a function for a dialog button, so nothing is sent until the player
	// confirms.
	const auto send = [](const Request& request) {
		return [request] { SendThenChangeScreen(request, "request_failed", ShowWhatIsLeft); };
	};
	// Only the player's own list is checked here; those of the others are left to the server.
	const auto acceptAll = [send] {
		if (GameServer::Player().profile->IsFriendListFull())
			return DialogBuilder::Show(DialogPresets::FriendListFull());
		DialogBuilder::Show(
			DialogPresets::Confirm("request_accept_all", send(GameServer::AcceptAllFriendRequests)));
	};
	const auto declineAll = [send] {
		DialogBuilder::Show(
			DialogPresets::Warning("request_decline_all", send(GameServer::RemoveAllFriendRequests)));
	};
	ChoiceMenu::Show({{GameText::Get("request_accept_all_title"), acceptAll},
		{GameText::Get("request_decline_all_title"), declineAll}});
}

void BuildFriendListScreen(GameObject& root) {
	auto& screen = root.Add<FriendListScreen>();
	Build(screen, "screen_130002", ScreenId::FriendMenu);
	screen.sideKey2 = "menu_search";
	// Shows the side button that OnSideButton2 answers with the player search.
	screen.usesSideButton2 = true;
	screen.SetListRect(15, 186, 625, 580);
}

void BuildFriendsOfScreen(GameObject& root) {
	auto& screen = root.Add<FriendsOfScreen>();
	// Leads back to the friend list, where the other two screens return to the friend menu.
	Build(screen, "screen_210001", ScreenId::FriendList);
	screen.SetListRect(15, 186, 625, 650);
}

void BuildFriendRequestListScreen(GameObject& root) {
	auto& screen = root.Add<FriendRequestListScreen>();
	Build(screen, "screen_130004", ScreenId::FriendMenu);
	screen.SetListRect(15, 260, 625, 575);
}
