/*
 * Sends the requests for inbox, stamina, rewards and codes through Ask and hands each answer's
 * data to the caller's callback. Two of them change the player as well: the full reward list is
 * stored in Player().rewards, and a claimed reward is struck from it. The inbox also tells
 * EventHub how it went, for listeners that didn't ask themselves.
 */
#include "game/net/gifts.h"

#include "game/core/event_hub.h"
#include "game/data/requests/gifts.h"
#include "game/data/requests/options.h"
#include "game/net/ask.h"

namespace GameServer {

void GetInboxList(Lines done, Failed failed, bool quiet) {
	// A copy, so that a quiet call changes nothing for the next one.
	request::EndPoint endPoint = request::SocialInbox::endPoint;
	endPoint.awaited = !quiet;
	Ask(
		request::SocialInbox{},
		[done = std::move(done)](const GameJSON::VantrelInboxListData& answer) {
			// The caller comes first, so his callback has run by the time the listeners hear of
			// it.
			InvokeCallback(done, DataOf(answer));
			EventHub::inboxLoaded.Raise();
		},
		[failed = std::move(failed)](int code) {
			InvokeCallback(failed, code);
			EventHub::inboxFailed.Raise();
		},
		endPoint);
}

static auto Received(Ids done) {
	return [done = std::move(done)](const GameJSON::Answer<GameJSON::ReceivedData>& answer) {
		InvokeCallback(done, DataOf(answer).ids);
	};
}

void ClaimStamina(const std::vector<std::string>& ids, Ids done, Failed failed) {
	std::string joined;
	// The ids "7" and "9" go out as "7,9"; an empty list goes out as an empty text.
	for (const std::string& id : ids) joined += (joined.empty() ? "" : ",") + id;
	Ask(request::SocialClaim{joined}, Received(std::move(done)), std::move(failed));
}

void SendStamina(int user, Ids done, Failed failed) {
	Ask(request::SocialSend{user}, Received(std::move(done)), std::move(failed));
}

void GetRewardList(int a, int b, int c, Done done, Failed failed) {
	Ask(
		request::RewardList{a, b, c},
		[done = std::move(done)](const GameJSON::UserRewardList& answer) {
			// Stored before the callback, which can therefore read the new list from the player.
			Player().rewards = DataOf(answer).rewards;
			InvokeCallback(done);
		},
		std::move(failed));
}

// Nobody waits for it: it only tells a little earlier what the list will show.
void GetRewardListPage(int page, Rewards done, Failed failed) {
	Ask(request::RewardPage{page},
		[done = std::move(done)](
			const GameJSON::UserRewardList& answer) { InvokeCallback(done, DataOf(answer).rewards); },
		std::move(failed), {request::RewardPage::endPoint.path, request::Quiet});
}

void RewardListPaid(int id, Done done, Failed failed) {
	WithPayment([=](request::Payment payment) {
		Player().RememberBefore();
		const auto claimed = [=] {
			// Runs only on success; after a failure the reward stays in the list and can be
			// claimed again.
			std::erase_if(Player().rewards, [id](const auto& reward) { return reward.id == id; });
			InvokeCallback(done);
		};
		Ask(request::RewardClaim{id, std::move(payment)}, Done(claimed), failed);
	});
}

void WishForPresent(int option, Done done, Failed failed) {
	Ask(request::SendOption{option}, std::move(done), std::move(failed));
}

void SubmitCode(std::string code, Text done, Failed failed) {
	Ask(
		request::SubmitCode{std::move(code)},
		[done = std::move(done)](const GameJSON::Chat& answer) { InvokeCallback(done, DataOf(answer).text); },
		std::move(failed));
}

} // namespace GameServer
