/*
 * Carries out what a player can do with another one: search, ask, give stamina, look at his
 * friends or remove him. An action is wrapped in a Request and handed to SendThenChangeScreen or
 * SendAwaited together with what follows success and what tells of a refusal. ShowMenu offers the
 * actions that fit, depending on whether the other one is a friend already. Gifts lean on
 * RankingManager, which must be of today before its count and its records tell anything.
 */
#include "game/friends/friend_flow.h"

#include "game/core/event_hub.h"
#include "game/core/game_text.h"
#include "game/core/prefs_store.h"
#include "game/friends/friend_rows.h"
#include "game/friends/heartbeat_manager.h"
#include "game/friends/inbox_manager.h"
#include "game/friends/local_data_store.h"
#include "game/friends/ranking_manager.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/widgets/popup_menu.h"
#include "game/ui/widgets/popup_toast.h"
#include "game/ui/widgets/stacked_message_panel.h"

#include <algorithm>

namespace {

constexpr const char* giftKnown = "gift_known"; // the player wants no question before a gift
constexpr int answerSeconds = 45;               // in which a neighbour makes up his mind

// Whose friends were asked for last, and who they are. ShowFriendsOf writes both at once, so the
// name always fits the list.
struct FriendWork {
	std::string whose;
	std::vector<RemotePlayerPtr> theirs;
};

FriendWork& Work() { return GameServer::Player().Of<FriendWork>(); }

void ShowFriendsOf(const RemotePlayerPtr& player) {
	const Request request = [player](GameServer::Done done, GameServer::Failed failed) {
		const auto keep = [player, done](std::vector<RemotePlayerPtr> theirs) {
			// The player is himself a friend of his friend and would otherwise find himself in the
			// list.
			std::erase_if(theirs, [](const auto& one) { return one->userId == GameServer::UserId(); });
			// Must be stored before done is called, because the screen opened after that reads
			// name and list from here.
			Work() = {player->name, std::move(theirs)};
			GameServer::InvokeCallback(done);
		};
		GameServer::GetFriendsOf(player->userId, keep, failed);
	};
	FriendFlow::Open(ScreenId::FriendsOf, request);
}

void ShowFound(const RemotePlayerPtr& player) {
	DialogBuilder box;
	box.SetContent(AddPlayerCard(*player));
	// A friend gets another title and no button to ask him again.
	if (FriendFlow::IsFriend(player->userId)) {
		box.title = GameText::Format("search_known", {{"name", player->name}});
	} else {
		box.title = GameText::Get("search_found");
		box.AddButton(GameText::Get("friend_ask"), [player] { FriendFlow::Ask(player); });
	}
	box.AddButton(GameText::Get("button_close"));
	DialogBuilder::Show(std::move(box));
}

// Asks first; only the dialog's confirmation sends the request. The callbacks copy the id and the
// name, so they need nothing from the dialog by the time the answer comes.
void Remove(const RemotePlayerPtr& player) {
	const Request request = [id = player->userId](
								auto done, auto failed) { GameServer::RemoveFriend(id, done, failed); };
	const auto remove = [=] {
		SendThenChangeScreen(request, "friend_remove_failed", [name = player->name] {
			PopupToast::Show(GameText::Format("friend_removed", {{"name", name}}));
			ScreenManager::ChangeScreen(ScreenId::FriendList);
		});
	};
	DialogBuilder::Show(DialogPresets::Warning("friend_remove", remove, {}, {{"name", player->name}}));
}

} // namespace

// Ways

void FriendFlow::Open(int screen, Request request) {
	SendThenChangeScreen(
		std::move(request), "friends_refused", [screen] { ScreenManager::ChangeScreen(screen); });
}

void FriendFlow::OpenRanking() {
	// A fresh ranking is shown without asking the server again.
	if (RankingManager::Instance().IsFresh()) return ScreenManager::ChangeScreen(ScreenId::Ranking);
	Open(ScreenId::Ranking, [](auto done, auto failed) { RankingManager::Instance().Refresh(done, failed); });
}

void FriendFlow::OpenInbox() { Open(ScreenId::Inbox, InboxManager::RequestList); }

void FriendFlow::OpenFriendList() {
	Open(ScreenId::FriendList, [](auto done, auto failed) { GameServer::GetFriends(done, failed); });
}

void FriendFlow::OpenRequests() { Open(ScreenId::FriendRequests, GameServer::GetFriendRequests); }

// Somebody

bool FriendFlow::IsFriend(int userId) {
	return std::ranges::any_of(
		GameServer::Player().friends, [userId](const auto& one) { return one->userId == userId; });
}

// Refers to the stored list itself, whose contents the next ShowFriendsOf replaces.
const std::vector<RemotePlayerPtr>& FriendFlow::FriendsOfSomebody() { return Work().theirs; }

std::string FriendFlow::WhoseFriends() { return Work().whose; }

void FriendFlow::Search(int userId) {
	const auto failed = [userId](int code) { TellRefusal(code, "search_none", {}, {{"number", userId}}); };
	// The answer arrives in one callback and is shown in another. Both share this pointer, which
	// keep fills before it calls done.
	const auto found = std::make_shared<RemotePlayerPtr>();
	const Request request = [userId, found](GameServer::Done done, GameServer::Failed fail) {
		const auto keep = [found, done](RemotePlayerPtr player) {
			*found = std::move(player);
			GameServer::InvokeCallback(done);
		};
		GameServer::SearchUser(userId, keep, fail);
	};
	SendAwaited(
		request, [found] { ShowFound(*found); }, failed);
}

// Both lists are checked here before anything is sent. The other one's count is only as new as his
// record, so the server may still refuse, and that is told as well.
void FriendFlow::Ask(RemotePlayerPtr player) {
	if (GameServer::Player().profile->IsFriendListFull())
		return DialogBuilder::Show(DialogPresets::FriendListFull());
	if (player->IsFriendListFull())
		return DialogBuilder::Show(DialogPresets::OtherListFull(player->friendCount));
	const GameText::Values name{{"name", TextValue(player->name)}};
	const Request request = [id = player->userId](
								auto done, auto failed) { GameServer::SendFriendRequest(id, done, failed); };
	const auto sent = [id = player->userId, name] {
		// Looks for news after 45 seconds, when the other one may have answered.
		HeartbeatManager::Instance().ComeBackIn(answerSeconds);
		if (UiCamera::IsHeaderShown()) // elsewhere the button says so
			HeaderBanner::Show("badge_person", GameText::Format("friend_asked", name));
		EventHub::friendAsked.Raise(id);
	};
	SendAwaited(request, sent, [](int code) { TellRefusal(code, "friend_ask_failed", [] {}); });
}

// Expects a ranking of today, which SendGift sees to. The callback changed may be empty; otherwise
// it runs right after sending and again when the request succeeds or fails, so it must bear
// repeated calls.
static void OfferGift(int userId, const std::string& name, Fn changed) {
	RankingManager& ranking = RankingManager::Instance();
	// Somebody the ranking does not know is let through as long as gifts are left. With a count of
	// 0 the notice is "gift_none_left", even for one who has had his; with 2 left it can only be
	// "gift_given".
	if (ranking.cheerCount < 1 || (ranking.FindByUser(userId) && !ranking.CanCheer(userId))) {
		const char* notice = ranking.cheerCount > 0 ? "gift_given" : "gift_none_left";
		return DialogBuilder::Show(DialogPresets::Notice(notice, {}, {{"name", name}}));
	}
	const auto send = [=] {
		const auto sent = [=] {
			PopupToast::Show(GameText::Format("gift_sent", {{"name", name}}));
			if (changed) changed();
		};
		const auto failed = [=](int code) {
			if (changed) changed();
			TellRefusal(code, "gift_refused", {}, {{"name", name}});
		};
		const Request request = [userId](auto done, auto fail) {
			RankingManager::Instance().Cheer(userId, done, fail);
		};
		SendAwaited(request, sent, failed);
		// At once, so that the caller can show the state while the answer is still on its way.
		if (changed) changed();
	};
	if (PrefsStore::GetBool(giftKnown, false)) return send();

	auto& panel = StackedMessagePanel::Create(GameText::Format("gift_question", {{"name", name}}), "stamina",
		GameText::Get("gift_explained"), GameText::Get("gift_known"));
	DialogBuilder box;
	box.title = GameText::Get("gift_title");
	box.SetContent(panel.Object());
	box.AddButton(GameText::Get("gift_send"), [send, panel = Ref<StackedMessagePanel>(panel)] {
		// The tick is stored only along with a gift; cancelling forgets it. If the panel is gone
		// by then, the gift is sent all the same.
		if (panel && panel->IsTicked()) PrefsStore::SetBool(giftKnown, true);
		send();
	});
	box.AddButton(GameText::Get("button_cancel"));
	DialogBuilder::Show(std::move(box));
}

// The ranking knows who has had one today, once it knows him.
void FriendFlow::SendGift(int userId, const std::string& name, Fn changed) {
	RankingManager& ranking = RankingManager::Instance();
	if (ranking.IsOfToday() && ranking.FindByUser(userId)) return OfferGift(userId, name, changed);
	const auto refresh = [](auto done, auto failed) { RankingManager::Instance().Refresh(done, failed); };
	// Goes on to OfferGift and not back to SendGift: somebody missing from the new ranking, too,
	// would otherwise cause one refresh after another.
	const auto look = [=] {
		if (changed) changed();
		OfferGift(userId, name, changed);
	};
	SendAwaited(refresh, look, [=](int code) { TellRefusal(code, "gift_refused", {}, {{"name", name}}); });
}

void FriendFlow::ShowMenu(RemotePlayerPtr player, int rank, Fn giftChanged) {
	std::vector<PopupMenuItem> items;
	if (IsFriend(player->userId)) {
		const auto give = [player, giftChanged] { SendGift(player->userId, player->name, giftChanged); };
		RankingManager& ranking = RankingManager::Instance();
		// An older ranking says nothing about today, so record stays null and the gift stays open
		// to choice; SendGift then refreshes before it decides.
		const KZRankingRecord* record = ranking.IsOfToday() ? ranking.FindByUser(player->userId) : nullptr;
		// Having had a gift comes before having none left: for a friend already cheered, with a
		// count of 0, the entry reads "ranking_cheered".
		const char* whyNot = record && record->cheered                       ? "ranking_cheered"
							 : ranking.IsOfToday() && ranking.cheerCount < 1 ? "gift_none_left_title"
																			 : nullptr;
		items.push_back({.text = GameText::Get(whyNot ? whyNot : "gift_title"),
			.action = give,
			.disabled = whyNot != nullptr});
		items.push_back({GameText::Get("friend_theirs"), [player] { ShowFriendsOf(player); }});
		items.push_back({GameText::Get("friend_remove"), [player] { Remove(player); }});
	} else {
		items.push_back({GameText::Get("friend_ask"), [player] { Ask(player); }});
	}
	PopupMenu::Show({LocalDataStore::NameOf(player->userId, player->name), rank, player->userId},
		player->FeaturedCard(), std::move(items));
}
