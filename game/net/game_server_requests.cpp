/*
 * Turns the game's wishes into requests and puts the answers where the screens look for them. Most
 * functions hand Ask a request, a callback that stores or passes on the answer's data, and the
 * caller's failed. What costs something is first checked against the player's own diamonds or
 * points, then goes through WithPayment, which adds the publisher's credentials. Answers without
 * data are read as empty values, so the callers needn't tell the two apart. State is changed
 * before done runs, and the EventHub signals are raised for whoever else is listening.
 */
#include "game/bridge/system_information.h"
#include "game/core/common.h"
#include "game/core/event_hub.h"
#include "game/net/ask.h"
#include "platform/files.h"
#include "platform/platform.h"

// Cards and teams

void GameServer::SaveTeams(int team, std::vector<int> decks, Done done, Failed failed) {
	Ask(request::TeamSave{.team = team, .decks = std::move(decks)}, std::move(done), std::move(failed));
}

void GameServer::MergeCards(int card, std::vector<int> materials, Done done, Failed failed) {
	Ask(
		request::CardMerge{.card = card, .materials = std::move(materials)},
		[done = std::move(done)](const GameJSON::CardMerge& answer) {
			// Set anew by each merge, to 0 if the answer names no gain, so that no earlier gain is
			// shown.
			Player().mergeGain = answer.data ? answer.data->gain : 0;
			InvokeCallback(done);
		},
		std::move(failed));
}

void GameServer::EvolveCard(int card, std::vector<int> materials, Done done, Failed failed) {
	Ask(
		request::CardEvolve{.card = card, .materials = std::move(materials)},
		[done = std::move(done)](const GameJSON::CardEvolve& answer) {
			// Replaced even if the answer has no data; the result of an earlier evolution must not
			// stay.
			Player().evolved = answer.data;
			InvokeCallback(done);
		},
		std::move(failed));
}

void GameServer::SellCards(std::vector<int> cards, Done done, Failed failed) {
	Ask(request::CardSell{.cards = std::move(cards)}, std::move(done), std::move(failed));
}

// What costs something

bool GameServer::IsBelowLimit1(int diamonds) {
	// Without a profile nobody can pay, so the answer is yes. Exactly enough is enough: 300
	// diamonds are not below a price of 300.
	return !Player().profile || Player().profile->Diamonds() < diamonds;
}

bool GameServer::IsBelowLimit2(int friendPoints) {
	return !Player().profile || Player().profile->user.friendPoints < friendPoints;
}

void GameServer::BuyWithCount(int places, Done done, Failed failed) {
	// Refused here without asking the server, with the same code that it uses for too few
	// diamonds.
	if (IsBelowLimit1(Player().BoxPrice(places))) return InvokeCallback(failed, ResultCode::Refused);
	// The server is asked for steps of placesAtOnce, not for single places.
	const int count = places / master::placesAtOnce;
	// Everything is captured by copy, because the payment may arrive only after this function has
	// returned.
	WithPayment([=](request::Payment payment) {
		Ask(request::BoxExpand{.count = count, .payment = std::move(payment)}, done, failed);
	});
}

void GameServer::RestoreStaminaWithDiamonds(Done done, Failed failed) {
	if (IsBelowLimit1(Player().prices.stamina)) return InvokeCallback(failed, ResultCode::Refused);
	WithPayment([=](request::Payment payment) {
		Ask(
			request::StaminaRestore{std::move(payment)},
			[done](const GameJSON::DiamondRestoreStamina& answer) {
				// Some servers send only the two numbers, others the whole player.
				if (answer.data && !answer.user && Player().profile) {
					// Starts from the record as it is and changes only the two numbers. Going
					// through ApplyUserRecord also stores them on the device, sets the stamina
					// reminder anew and refreshes the header. If the whole player was sent, this
					// is skipped.
					GameJSON::BaseJson changed{.user = Player().profile->user};
					changed.user->stamina = answer.data->stamina;
					changed.user->diamonds = answer.data->diamonds;
					ApplyUserRecord(changed);
				}
				InvokeCallback(done);
			},
			failed);
	});
}

void GameServer::Draw(request::LuckyDraw draw, Done done, Failed failed) {
	// Paid draws cost diamonds, all others friend points; either price is multiplied by the count.
	// At 5 diamonds a draw, ten draws need 50.
	const bool tooPoor = draw.kind == "paid" ? IsBelowLimit1(draw.count * Player().prices.draw)
											 : IsBelowLimit2(draw.count * master::pointsForDraw);
	if (tooPoor) return InvokeCallback(failed, ResultCode::Refused);
	// Mutable, since the captured draw gets its payment here and is then moved into the request.
	WithPayment([=](request::Payment payment) mutable {
		draw.payment = std::move(payment);
		// Before the request goes out, for the answer will already change the player.
		Player().RememberBefore();
		Ask(
			std::move(draw),
			[done](const GameJSON::LuckyDraw& answer) {
				Player().drawn = answer.data;
				InvokeCallback(done);
			},
			failed);
	});
}

static std::string NameOf(GameServer::DrawKind kind) {
	return kind == GameServer::DrawKind::Paid ? "paid" : "friend";
}

void GameServer::LuckyDrawA(DrawKind kind, Done done, Failed failed) {
	// The count isn't named, so the default of LuckyDraw holds; Draw reckons the price with it.
	Draw({.kind = NameOf(kind)}, std::move(done), std::move(failed));
}

void GameServer::LuckyDrawB(DrawKind kind, int count, Done done, Failed failed) {
	Draw({.kind = NameOf(kind), .many = true, .count = count}, std::move(done), std::move(failed));
}

// Friends

static std::vector<RemotePlayerPtr> ToPlayers(const std::optional<GameJSON::PlayersData>& data) {
	// No data means an empty list, so storing the result also empties the list that was kept.
	return data ? ToPlayers(data->players) : std::vector<RemotePlayerPtr>();
}

// Removes one entry at most, and nothing if the id isn't found.
static void RemovePlayer(std::vector<RemotePlayerPtr>& players, int user) {
	const auto found = std::ranges::find(players, user, [](const auto& player) { return player->userId; });
	if (found != players.end()) players.erase(found);
}

void GameServer::GetFriends(Done done, Failed failed, bool quiet) {
	request::EndPoint endPoint = request::FriendList::endPoint;
	if (quiet) endPoint = {endPoint.path, request::QuietTwice};
	Ask(
		request::FriendList{},
		[done = std::move(done), quiet](const GameJSON::UserFriends& answer) {
			Player().friends = ToPlayers(answer.data);
			// The caller comes before the signal, and both find the new list in place.
			InvokeCallback(done);
			EventHub::friendListStored.Raise(quiet);
		},
		std::move(failed), endPoint);
}

void GameServer::GetFriendRequests(Done done, Failed failed) {
	Ask(
		request::FriendRequests{},
		[done = std::move(done)](const GameJSON::UserFriendRequests& answer) {
			Player().friendRequests = ToPlayers(answer.data);
			InvokeCallback(done);
		},
		std::move(failed));
}

void GameServer::GetFriendsOf(
	int user, std::function<void(std::vector<RemotePlayerPtr>)> done, Failed failed) {
	Ask(
		request::FriendsOf{user},
		[done = std::move(done)](
			const GameJSON::UserFriends& answer) { InvokeCallback(done, ToPlayers(answer.data)); },
		std::move(failed));
}

void GameServer::SearchUser(int user, std::function<void(RemotePlayerPtr)> done, Failed failed) {
	Ask(
		request::FriendSearch{user},
		[done = std::move(done), failed](const GameJSON::UserSearch& answer) {
			// Success without a player means that nobody has this id. The caller gets it as a
			// failure.
			if (!answer.data || !answer.data->player) return InvokeCallback(failed, ResultCode::Refused);
			InvokeCallback(done, std::make_shared<RemotePlayerRecord>(*answer.data->player));
		},
		failed);
}

void GameServer::SendFriendRequest(int user, Done done, Failed failed) {
	Ask(request::FriendAdd{user}, std::move(done), std::move(failed));
}

void GameServer::AcceptFriendRequest(int user, Done done, Failed failed) {
	const auto accepted = [done = std::move(done), user] {
		// Only the request is taken out here. The friends are left as they are, and friendsChanged
		// tells the listeners that they are out of date.
		RemovePlayer(Player().friendRequests, user);
		EventHub::friendsChanged.Raise();
		InvokeCallback(done);
	};
	Ask(request::FriendAccept{user}, Done(accepted), std::move(failed));
}

void GameServer::RemoveFriendRequest(int user, Done done, Failed failed) {
	const auto removed = [done = std::move(done), user] {
		// A declined request changes no friendship, so friendsChanged isn't raised.
		RemovePlayer(Player().friendRequests, user);
		InvokeCallback(done);
	};
	Ask(request::FriendDecline{user}, Done(removed), std::move(failed));
}

void GameServer::AcceptAllFriendRequests(Done done, Failed failed) {
	Ask(
		request::FriendAcceptAll{},
		[done = std::move(done)](const GameJSON::UserAcceptAllFriendRequest& answer) {
			// The answer brings the new list of friends whole. The requests are emptied, whoever
			// of them is in it.
			Player().friends = ToPlayers(answer.data);
			Player().friendRequests.clear();
			EventHub::friendsChanged.Raise();
			InvokeCallback(done);
		},
		std::move(failed));
}

void GameServer::RemoveAllFriendRequests(Done done, Failed failed) {
	const auto removed = [done = std::move(done)] {
		Player().friendRequests.clear();
		InvokeCallback(done);
	};
	Ask(request::FriendDeclineAll{}, Done(removed), std::move(failed));
}

void GameServer::RemoveFriend(int user, Done done, Failed failed) {
	const auto removed = [done = std::move(done), user] {
		// Done by hand, since the callback gets no new list.
		RemovePlayer(Player().friends, user);
		EventHub::friendsChanged.Raise();
		InvokeCallback(done);
	};
	Ask(request::FriendRemove{user}, Done(removed), std::move(failed));
}

// Ranking, gifts and rewards

template <class Request>
static void AskForLines(
	GameServer::Lines done, GameServer::Failed failed, Signal<>& loaded, Signal<>& refused) {
	// Callbacks are captured by copy and the signals by reference, for a signal must be the one
	// that others listen to. It therefore has to outlive the request, which may end long after
	// this call.
	Ask(
		Request{},
		[=, &loaded](const auto& answer) {
			GameServer::InvokeCallback(done, answer.data.value_or(GameJSON::LinesData()));
			loaded.Raise();
		},
		[=, &refused](int code) {
			// As on success, first the caller, then the listeners.
			GameServer::InvokeCallback(failed, code);
			refused.Raise();
		});
}

void GameServer::GetRankingList(Lines done, Failed failed) {
	AskForLines<request::SocialRanking>(
		std::move(done), std::move(failed), EventHub::rankingLoaded, EventHub::rankingFailed);
}

void GameServer::GetInboxList(Lines done, Failed failed) {
	AskForLines<request::SocialInbox>(
		std::move(done), std::move(failed), EventHub::inboxLoaded, EventHub::inboxFailed);
}

// Makes the callback that both stamina requests share: it passes on the ids that the server names
// as received, or none if there is no data.
static auto Received(GameServer::Ids done) {
	return [done = std::move(done)](const GameJSON::Answer<GameJSON::ReceivedData>& answer) {
		GameServer::InvokeCallback(done, answer.data.value_or(GameJSON::ReceivedData()).ids);
	};
}

void GameServer::ClaimStamina(const std::vector<std::string>& ids, Ids done, Failed failed) {
	std::string joined;
	// The comma goes before each id but the first: 4, 7 and 9 become "4,7,9".
	for (const std::string& id : ids) joined += (joined.empty() ? "" : ",") + id;
	Ask(request::SocialClaim{joined}, Received(std::move(done)), std::move(failed));
}

void GameServer::SendStamina(int user, Ids done, Failed failed) {
	Ask(request::SocialSend{user}, Received(std::move(done)), std::move(failed));
}

void GameServer::GetRewardList(int a, int b, int c, Done done, Failed failed) {
	Ask(
		request::RewardList{a, b, c},
		[done = std::move(done)](const GameJSON::UserRewardList& answer) {
			// Replaces the kept rewards, from which RewardListPaid later takes out the claimed
			// one.
			Player().rewards = answer.data.value_or(GameJSON::RewardListData()).rewards;
			InvokeCallback(done);
		},
		std::move(failed));
}

void GameServer::GetRewardListPage(int page, Rewards done, Failed failed) {
	Ask(
		request::RewardPage{page},
		[done = std::move(done)](const GameJSON::UserRewardList& answer) {
			// A page goes to the caller alone and leaves the kept rewards as they are.
			InvokeCallback(done, answer.data.value_or(GameJSON::RewardListData()).rewards);
		},
		std::move(failed));
}

void GameServer::RewardListPaid(int id, Done done, Failed failed) {
	WithPayment([=](request::Payment payment) {
		// Remembers the player as he was before the reward is added, so it has to come before Ask.
		Player().RememberBefore();
		const auto claimed = [=] {
			// Taken out only once the server has confirmed; after a failure the reward can still
			// be claimed.
			std::erase_if(Player().rewards, [id](const auto& reward) { return reward.id == id; });
			InvokeCallback(done);
		};
		Ask(request::RewardClaim{id, std::move(payment)}, Done(claimed), failed);
	});
}

// Notices and texts

void GameServer::GetEmergencyNotice(Notice done, Failed failed) {
	Ask(
		request::EmergencyNotice{},
		[done = std::move(done)](const GameJSON::newEmergency& answer) {
			std::optional<GameJSON::Notice> notice;
			if (answer.data) notice = answer.data->notice;
			// A notice without a title, or one whose end has come, counts as none. The end itself
			// is already too late. The server's clock decides, not the device's.
			if (notice && (notice->title.empty() || Common::GetServerUnixTime() >= notice->end))
				notice.reset();
			InvokeCallback(done, notice);
		},
		std::move(failed));
}

void GameServer::RequestServerMessage(int mode, Message done, Failed failed) {
	Ask(
		request::ServerMessage{mode},
		[done = std::move(done)](const GameJSON::APIResultData& answer) {
			// Without data the caller gets an empty message, never a missing one.
			InvokeCallback(done, answer.data.value_or(GameJSON::MessageData()));
		},
		std::move(failed));
}

// Makes the callback for requests that are answered with a single text; without data it is empty.
static auto TextOf(GameServer::Text done) {
	return [done = std::move(done)](const GameJSON::Answer<GameJSON::TextData>& answer) {
		GameServer::InvokeCallback(done, answer.data.value_or(GameJSON::TextData()).text);
	};
}

void GameServer::SendChat(int user, std::string text, Text done, Failed failed) {
	Ask(request::SendChat{user, std::move(text)}, TextOf(std::move(done)), std::move(failed));
}

void GameServer::SubmitCode(std::string code, Text done, Failed failed) {
	Ask(request::SubmitCode{std::move(code)}, TextOf(std::move(done)), std::move(failed));
}

void GameServer::SendTextRequest(std::string text, Text done, Failed failed) {
	// With nothing to send, done is called at once and the server isn't asked. The caller must be
	// ready for that before this function returns.
	if (text.empty()) return InvokeCallback(done, "");
	Ask(request::SyncValues{std::move(text)}, TextOf(std::move(done)), std::move(failed));
}

void GameServer::RegisterPushToken(std::string token, bool alert, bool badge, bool sound) {
	request::PushToken push{.token = std::move(token),
		.os = Native::SystemInformation::GetSystemVersion(),
		.model = Native::SystemInformation::GetModel(),
		.alert = alert,
		.badge = badge,
		.sound = sound};
	// Whether push is on follows the alerts alone; badge and sound don't count.
	push.enabled = alert;
	// Nobody waits for the result, so both callbacks are empty.
	Ask(std::move(push), Done(), {});
}

void GameServer::ReportClientError(std::string a, std::string b, std::string c, std::string d) {
	Ask(request::ClientError{std::move(a), std::move(b), std::move(c), std::move(d)}, Done(), {});
}

// Calls done in each case: at once if he doesn't share his cards, and otherwise after success and
// failure alike. Whatever follows is never held up by this message.
void GameServer::SendCardMessage(Done done, int a, int b) {
	if (!LocalSettings::Instance().shareCards) return InvokeCallback(done);
	SendOther("SendCardMessage", {std::to_string(a), std::to_string(b)}, done,
		[done](int) { InvokeCallback(done); });
}

void GameServer::SendOther(
	const std::string& name, const std::vector<std::string>& values, Done done, Failed failed) {
	Params params;
	// The names count from p1 in the order of the values, so that order is part of the request.
	for (const std::string& value : values)
		params.emplace_back("p" + std::to_string(params.size() + 1), value);
	ServerCall::Send(std::string(request::miscPath) + name, std::move(params),
		[done = std::move(done)](const Json& answer) {
			// The answer may carry changed parts of the player, which are taken over before done.
			ApplyUserRecord(FromJson<GameJSON::BaseJson>(answer));
			InvokeCallback(done);
		},
		std::move(failed), {.waitMode = request::QuietTwice, .awaited = false});
}

std::optional<std::string> GameServer::LoadTextResource(const std::string& name) {
	// Empty if the text can't be read; the name is given without its ending.
	return ReadTextFile(Instance().platform.folders.resources / "texts" / (name + ".txt"));
}
