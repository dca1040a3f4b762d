/*
 * Fetches rewards from the server and tells the player what came. Claim takes a single one and
 * ClaimAll the whole list, one request at a time; both ask HasRoomFor first and then go through
 * Fetch, which turns the outcome into a Fate. After Unknown the reward can be claimed again, while
 * a refused one leaves the player's list. ClaimAll gathers what came in a shared Haul and shows it
 * once at the end.
 */
#include "game/friends/reward_claim.h"

#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/net/gifts.h"
#include "game/ui/card_box.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/dialogs/message_dialog_service.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/requests.h"

#include <algorithm>
#include <fmt/format.h>
#include <map>
#include <memory>

using namespace GameJSON::Rewards;

namespace {

// The card that came with the claim is shown as a drawn one.
void ShowNewCard() {
	PlayerState& player = GameServer::Player();
	const auto& known = player.before.profile->cards.cards;
	GameJSON::LuckyDrawData drawn{.kind = GameJSON::LuckyDrawData::present};
	// New is what the box holds now and `before` did not: with 1 and 2 there and 1, 2 and 9 here,
	// 9 is shown. So `before` must still be the state ahead of the claim.
	for (const auto& [uid, card] : player.profile->cards.cards) {
		if (!known.contains(uid)) drawn.cards.push_back({.uid = uid, .monster = card->id});
	}
	if (drawn.cards.empty()) return;
	player.drawn = std::move(drawn);
	ScreenManager::ChangeScreen(ScreenId::DrawMachine);
}

bool BringsCard(const GameJSON::RewardRecord& reward) {
	return reward.kind == OneCard || reward.kind == Draw;
}

bool HasRoomFor(const GameJSON::RewardRecord& reward) {
	const PlayerState& player = GameServer::Player();
	if (BringsCard(reward)) return !player.IsCardBoxOverLimit();
	return reward.kind != Stamina || !player.IsStaminaFull();
}

enum class Fate { Came, Refused, Unknown };

// One that the server refuses has expired or was fetched elsewhere.
void Fetch(const GameJSON::RewardRecord& reward, std::function<void(Fate)> ended) {
	const Request send = [id = reward.id](
							 auto done, auto failed) { GameServer::RewardListPaid(id, done, failed); };
	const auto came = [ended, isOfDay = reward.text == "reward_for_day"] {
		if (isOfDay) GameServer::Player().calendar.reset(); // it would send him here for nothing
		ended(Fate::Came);
	};
	SendAwaited(send, came, [ended, id = reward.id](int code) {
		if (IsFailureTold(code)) return ended(Fate::Unknown);
		// Removed before `ended` is called, so that whoever redraws then no longer finds it.
		std::erase_if(GameServer::Player().rewards, [id](const auto& one) { return one.id == id; });
		ended(Fate::Refused);
	});
}

// What came by one touch, amounts of a kind together.
class Haul {
public:
	bool isRoomMissing = false;

	// 300 and 500 of one kind become 800. For a card param is no amount to be summed, so cards are
	// counted by name, as is a reward whose param is 0.
	void Add(const GameJSON::RewardRecord& reward) {
		if (BringsCard(reward) || reward.param == 0)
			++others[RewardClaim::NameOf(reward.kind, reward.param)];
		else
			amounts[reward.kind] += reward.param;
	}

	bool IsEmpty() const { return amounts.empty() && others.empty(); }

	void Show() const {
		if (others.empty() && amounts.size() == 1)
			return MessageDialogService::ShowReward(amounts.begin()->first, amounts.begin()->second);
		// The map is ordered by kind, so the lowest number gives the picture; if only counted ones
		// came, it is that of a card.
		const int first = amounts.empty() ? int(OneCard) : amounts.begin()->first;
		MessageDialogService::Open(
			PopEffect::Reward, GameText::Get("reward_title"), Text(), {}, PictureOfReward(first));
	}

private:
	std::string Text() const {
		std::string text;
		for (const auto& [kind, amount] : amounts) text += RewardClaim::NameOf(kind, amount) + "\n";
		for (const auto& [name, count] : others)
			text += (count == 1 ? name : fmt::format("{} × {}", count, name)) + "\n";
		return text;
	}

	std::map<int, int> amounts; // by kind
	std::map<std::string, int> others;
};

// One request after the other.
void ClaimNext(std::vector<GameJSON::RewardRecord> left, std::shared_ptr<Haul> haul, Fn ended) {
	// Room is checked anew before each request, because what has just come may have used it up.
	for (; !left.empty() && !HasRoomFor(left.back()); left.pop_back()) haul->isRoomMissing = true;
	if (left.empty()) {
		ended();
		if (!haul->IsEmpty()) return haul->Show();
		if (haul->isRoomMissing) return DialogBuilder::Show(DialogPresets::Notice("reward_no_room"));
		return MessageDialogService::ShowError();
	}
	const GameJSON::RewardRecord reward = left.back();
	left.pop_back();
	// The rest of the list is copied into the callback, which may outlive this call; the haul is
	// shared, so amounts add up over all steps.
	Fetch(reward, [=](Fate fate) {
		if (fate == Fate::Came) haul->Add(reward);
		if (fate != Fate::Unknown) return ClaimNext(left, haul, ended);
		ended(); // no answer: the others wait as well
		if (!haul->IsEmpty()) haul->Show();
	});
}

} // namespace

std::string RewardClaim::NameOf(int kind, int param) { return NameOfReward(kind, param); }

std::string RewardClaim::ReasonOf(const std::string& text) {
	// Two keys may be joined by a bar: a|b gives the text of a with the text of b put in for name.
	const std::size_t end = text.find('|');
	if (end == std::string::npos) return GameText::Get(text);
	return GameText::Format(text.substr(0, end), {{"name", GameText::Get(text.substr(end + 1))}});
}

BonusDayRecord RewardClaim::ToPicture(const GameJSON::RewardRecord& reward) {
	const bool isCard = reward.kind == OneCard;
	return {.description = ReasonOf(reward.text),
		.kind = reward.kind,
		.state = BonusDayRecord::Open,
		.card = isCard ? reward.param : 0,
		.count = isCard ? 0 : reward.param};
}

void RewardClaim::Claim(const GameJSON::RewardRecord& reward, std::function<void(bool)> ended) {
	// For a card `ended` may be called twice: now with false, and again when he has made room and
	// the fetch is over.
	if (!HasRoomFor(reward)) {
		if (BringsCard(reward)) // it is fetched once he has made room
			CardBox::OfferRoom(ScreenId::Rewards, [reward, ended] { Claim(reward, ended); });
		else
			DialogBuilder::Show(DialogPresets::Notice("reward_stamina_full"));
		return ended(false);
	}
	Fetch(reward, [reward, ended](Fate fate) {
		// A refused one counts as gone, too, since Fetch has taken it from the list.
		ended(fate != Fate::Unknown); // without an answer he may try again
		if (fate == Fate::Refused) return MessageDialogService::ShowError();
		if (fate == Fate::Unknown) return;
		if (BringsCard(reward)) return ShowNewCard();
		MessageDialogService::ShowReward(reward.kind, reward.param, {}, ReasonOf(reward.text));
	});
}

void RewardClaim::ClaimAll(Fn ended) {
	// A copy, since Fetch erases refused ones from the player's list while this goes on.
	std::vector<GameJSON::RewardRecord> rewards = GameServer::Player().rewards;
	std::ranges::reverse(rewards); // the first is fetched first
	ClaimNext(std::move(rewards), std::make_shared<Haul>(), std::move(ended));
}
