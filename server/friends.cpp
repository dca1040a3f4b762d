#include "server/game_service.h"

#include <algorithm>
#include <numeric>

using namespace GameJSON;

static constexpr int cheersPerDay = 5;
static constexpr int giftStamina = 5, giftSeconds = 3 * 24 * 3600;

// Players as others see them

std::optional<FriendRecord> GameService::Describe(int uid, const Player& to) {
	FriendRecord record;
	record.uid = uid;
	record.time = now;
	record.kind = to.friends.contains(uid) ? 0 : 1;
	if (const auto found = world.neighbours.find(uid); found != world.neighbours.end()) {
		const Neighbour& neighbour = found->second;
		const master::Monster& monster = world.monsters.at(neighbour.monster);
		record.name = neighbour.name;
		record.level = neighbour.level;
		record.friendLimit = 30 + neighbour.level;
		record.friends = record.friendLimit / 2;
		record.leader.uid = uid;
		record.leader.monster = monster.id;
		record.leader.level = std::min(neighbour.cardLevel, monster.maxLevel);
		record.leader.exp = monster.ExpForLevel(record.leader.level);
		record.leader.skill = neighbour.skill;
		return record;
	}
	const auto player = LoadPlayer(uid);
	if (!player) return {};
	record.name = player->name;
	record.time = player->staminaTime;
	record.level = player->Level();
	record.friends = static_cast<int>(player->friends.size());
	record.friendLimit = player->FriendLimit();
	if (const OwnedCard* leader = player->Leader()) record.leader = *leader;
	return record;
}

std::vector<FriendRecord> GameService::DescribeAll(const Ids& uids, const Player& to) {
	std::vector<FriendRecord> records;
	for (const int uid : uids)
		if (auto record = Describe(uid, to)) records.push_back(std::move(*record));
	return records;
}

UserFriends GameService::ListFriends(Player& player, const request::FriendList&) {
	return {.data = PlayersData{DescribeAll(player.friends, player)}};
}

UserFriendRequests GameService::ListRequests(Player& player, const request::FriendRequests&) {
	return {.data = PlayersData{DescribeAll(player.requests, player)}};
}

UserFriends GameService::ListFriendsOf(Player& player, const request::FriendsOf& given) {
	const auto other = LoadPlayer(given.user);
	return {.data = PlayersData{other ? DescribeAll(other->friends, player) : std::vector<FriendRecord>()}};
}

UserSearch GameService::FindPlayer(Player& player, const request::FriendSearch& given) {
	auto found = Describe(given.user, player);
	if (!found) throw Refusal{ResultCode::Refused, "no such player"};
	return {.data = PlayerData{std::move(*found)}};
}

// Making friends

void GameService::Befriend(Player& player, int uid) {
	if (player.friends.size() >= static_cast<std::size_t>(player.FriendLimit()))
		throw Refusal{ResultCode::Refused, "no room for another friend"};
	if (!world.neighbours.contains(uid)) {
		auto other = LoadPlayer(uid);
		if (!other || other->friends.size() >= static_cast<std::size_t>(other->FriendLimit()))
			throw Refusal{ResultCode::Refused, "he has no room for another friend"};
		other->friends.insert(player.uid);
		other->requests.erase(player.uid);
		SavePlayer(*other);
	}
	player.friends.insert(uid);
	player.requests.erase(uid);
}

// Neighbours say yes at once; other players find the request in their list.
BaseJson GameService::AskFriend(Player& player, const request::FriendAdd& given) {
	if (given.user == player.uid || player.friends.contains(given.user))
		throw Refusal{ResultCode::Refused, "cannot become a friend"};
	if (world.neighbours.contains(given.user) || player.requests.contains(given.user)) {
		Befriend(player, given.user);
		return {};
	}
	auto other = LoadPlayer(given.user);
	if (!other) throw Refusal{ResultCode::Refused, "no such player"};
	other->requests.insert(player.uid);
	SavePlayer(*other);
	return {};
}

BaseJson GameService::AcceptFriend(Player& player, const request::FriendAccept& given) {
	if (!player.requests.contains(given.user)) throw Refusal{ResultCode::Refused, "he did not ask"};
	Befriend(player, given.user);
	return {};
}

BaseJson GameService::DeclineFriend(Player& player, const request::FriendDecline& given) {
	player.requests.erase(given.user);
	return {};
}

BaseJson GameService::RemoveFriend(Player& player, const request::FriendRemove& given) {
	player.friends.erase(given.user);
	if (auto other = LoadPlayer(given.user)) {
		other->friends.erase(player.uid);
		SavePlayer(*other);
	}
	return {};
}

UserAcceptAllFriendRequest GameService::AcceptAll(Player& player, const request::FriendAcceptAll&) {
	const Ids asking = player.requests;
	for (const int uid : asking) {
		try {
			Befriend(player, uid);
		} catch (const Refusal&) {
			break; // the rest go on waiting
		}
	}
	return {.data = PlayersData{DescribeAll(player.friends, player)}};
}

BaseJson GameService::DeclineAll(Player& player, const request::FriendDeclineAll&) {
	player.requests.clear();
	return {};
}

// Ranking and gifts

// Columns of the ranking: uid, name, leader (monster, level, skill), stage reached, level, best low value,
// score, order, two texts, cheered, two texts, flag.
static std::string RankingLine(
	const FriendRecord& player, const master::Stage& stage, int score, bool cheered) {
	LineWriter line;
	const std::string none;
	line(player.uid)(player.name)(player.leader.monster)(player.leader.level)(player.leader.skill)(stage.id)(
		player.level)(0)(score)(stage.area * 100 + stage.order)(none)(none)(cheered)(none)(none)(false);
	return line.line;
}

VantrelRankingListData GameService::Ranking(Player& player, const request::SocialRanking&) {
	VantrelRankingListData answer{.data = LinesData{}};
	std::vector<FriendRecord> players = DescribeAll(player.friends, player);
	if (auto own = Describe(player.uid, player)) players.push_back(std::move(*own));
	for (const FriendRecord& one : players) {
		// Neighbours have come as far as their level lets one expect.
		Ids cleared;
		if (const auto known = one.uid == player.uid ? std::optional(player) : LoadPlayer(one.uid))
			cleared = known->clearedFloors;
		else
			while (int(cleared.size()) < one.level) cleared.insert(world.Frontier(cleared).id);
		const master::Floor& furthest = world.Frontier(cleared);
		answer.data->lines.push_back(RankingLine(one, world.stages.at(furthest.stage),
			static_cast<int>(cleared.size()), player.cheered.contains(one.uid)));
	}
	answer.data->a = std::max(0, cheersPerDay - static_cast<int>(player.cheered.size()));
	return answer;
}

VantrelInboxListData GameService::Inbox(Player& player, const request::SocialInbox&) {
	VantrelInboxListData answer{.data = LinesData{}};
	const std::string none;
	for (const Gift& gift : player.gifts) {
		const auto from = Describe(gift.from, player);
		if (gift.end <= now || !from) continue;
		LineWriter line;
		line(gift.from)(from->name)(from->leader.monster)(from->level)(0)(0)(0)(gift.stamina)(gift.end)(
			none)(gift.id)(false)(false)(false);
		answer.data->lines.push_back(std::move(line.line));
	}
	answer.data->b = static_cast<int>(answer.data->lines.size());
	return answer;
}

VantrelClaimStaminaData GameService::ClaimGifts(Player& player, const request::SocialClaim& given) {
	VantrelClaimStaminaData answer{.data = ReceivedData{}};
	for (const int id : SplitNumbers(given.ids)) {
		const auto gift = std::find_if(
			player.gifts.begin(), player.gifts.end(), [&](const Gift& gift) { return gift.id == id; });
		if (gift == player.gifts.end() || gift->end <= now) continue;
		player.stamina += gift->stamina; // gifts may go over the limit
		player.gifts.erase(gift);
		answer.data->ids.push_back(std::to_string(id));
	}
	return answer;
}

VantrelSendStaminaData GameService::SendGift(Player& player, const request::SocialSend& given) {
	if (!player.friends.contains(given.user) || player.cheered.contains(given.user) ||
		player.cheered.size() >= cheersPerDay)
		throw Refusal{ResultCode::Refused, "no gift for him today"};
	player.cheered.insert(given.user);
	if (auto other = LoadPlayer(given.user)) {
		other->gifts.push_back({other->nextGift++, player.uid, giftStamina, now + giftSeconds});
		SavePlayer(*other);
	}
	return {.data = ReceivedData{{std::to_string(given.user)}}};
}

// This server gives no rewards, knows no codes, and its players don't talk.

UserRewardList GameService::ListRewards(Player&, const request::RewardList&) {
	return {.data = RewardListData{}};
}

UserRewardList GameService::RewardPage(Player&, const request::RewardPage&) {
	return {.data = RewardListData{}};
}

UserRewardList GameService::ClaimReward(Player&, const request::RewardClaim&) {
	throw Refusal{ResultCode::Refused, "no such reward"};
}

Chat GameService::Chat(Player&, const request::SendChat&) {
	throw Refusal{ResultCode::Refused, "nobody listens"};
}

Chat GameService::RedeemCode(Player&, const request::SubmitCode&) {
	throw Refusal{ResultCode::Refused, "unknown code"};
}
