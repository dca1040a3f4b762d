/*
 * Handles what passes between players and what time brings them: friends, requests, gifts,
 * rankings and rewards. Others come in two kinds. Neighbours belong to the world, and their
 * friends and progress are worked out afresh from uid, level and time; other players are loaded,
 * changed and saved here, while the player who asks is changed in place and left to the caller to
 * save. CatchUp moves his time on: it begins the day, receives visitors who are due and honours
 * cleared stages. Most rewards wait in his list until ClaimReward hands them to Give.
 */
#include "server/game_service.h"

#include <algorithm>
#include <numeric>

using namespace GameJSON;

static constexpr int cheersPerDay = 5, takenPerDay = 10;
static constexpr int giftStamina = 5, giftSeconds = 2 * dayLength;

// Players as others see them

static bool IsNews(const Find& find, int now) { return find.monster != 0 && now < find.time + dayLength; }

// Comes back empty when the uid is neither a neighbour nor a stored player, which callers take as
// "no such player".
std::optional<FriendRecord> GameService::Describe(int uid, const Player& to) {
	FriendRecord record;
	record.uid = uid;
	record.time = now;
	record.kind = to.friends.contains(uid) ? FriendRecord::Friend : FriendRecord::Stranger;
	if (const auto found = world.neighbours.find(uid); found != world.neighbours.end()) {
		const Neighbour& neighbour = found->second;
		// Only a stranger is shown as Special; a veteran who has become a friend stays a Friend.
		if (record.kind == FriendRecord::Stranger && neighbour.IsVeteranTo(to.Level()))
			record.kind = FriendRecord::Special;
		const master::Monster& monster = world.monsters.at(neighbour.monster);
		record.name = neighbour.name;
		record.level = neighbour.level;
		record.friendLimit = 30 + neighbour.level;
		record.friends = static_cast<int>(FriendsOf(neighbour, to).size());
		record.leader.uid = uid;
		record.leader.monster = monster.id;
		// A neighbour's card level may lie above what his monster can reach, so it is capped
		// before exp is worked out from it.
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
	// Only he himself and his friends are told his open id.
	if (record.kind == FriendRecord::Friend || uid == to.uid) record.openId = OpenIdOf(uid);
	if (IsNews(player->find, now)) record.text = "monster_name_" + std::to_string(player->find.monster);
	return record;
}

// By which the publisher knows him; only for those who have logged in there as well.
std::string GameService::OpenIdOf(int uid) {
	if (session.login.empty()) return {};
	// The colon is part of the comparison: with "ab" in session.login, "ab:77" gives "77" while
	// "abc:77" is passed over.
	for (const DbRow& row : Query("SELECT login FROM accounts WHERE uid = ?", {uid}))
		if (const std::string login = row.Text(0); login.starts_with(session.login + ':'))
			return login.substr(session.login.size() + 1);
	return {};
}

std::vector<FriendRecord> GameService::DescribeAll(const Ids& uids, const Player& to) {
	std::vector<FriendRecord> records;
	// Whoever can't be described is left out, so there may be fewer records than uids.
	for (const int uid : uids)
		if (auto record = Describe(uid, to)) records.push_back(std::move(*record));
	return records;
}

// Neighbours know each other, too.
Ids GameService::FriendsOf(const Neighbour& neighbour, const Player& to) const {
	Ids friends;
	// The sum is the same from both sides, which makes the friendship mutual without storing it:
	// 11 and 14 give 25 % 5 = 0 and are friends, 11 and 12 give 3 and are not.
	for (const auto& [uid, other] : world.neighbours)
		if (uid != neighbour.uid && (uid + neighbour.uid) % 5 < 2) friends.insert(uid);
	if (to.friends.contains(neighbour.uid)) friends.insert(to.uid);
	return friends;
}

// They have come as far as their level lets one expect, and go on, each at a pace of his own.
Ids GameService::ClearedBy(const Neighbour& neighbour, const Player& to) const {
	// One more floor every 3 to 9 days. A neighbour of level 12 with uid 10 needs 3 + 3 = 6 days
	// for each, so 20 days after the player began he has 12 + 3 = 15.
	const int pace = (3 + neighbour.uid % 7) * dayLength;
	// The floor of 0 is for a clock that was set back behind the player's first day.
	const int count = neighbour.level + std::max(now - to.since, 0) / pace;
	return {world.FirstOnRoad(count)};
}

// Those whom he hasn't seen there yet come first.
static PlayersData WithNewOnes(std::vector<FriendRecord> players, const Ids& newOnes) {
	for (FriendRecord& one : players) one.isNew = newOnes.contains(one.uid);
	// Stable, so that both the new ones and the rest keep their order among themselves.
	std::ranges::stable_partition(players, &FriendRecord::isNew);
	return {std::move(players)};
}

UserFriends GameService::ListFriends(Player& player, const request::FriendList& given) {
	UserFriends answer{.data = WithNewOnes(DescribeAll(player.friends, player), player.newFriends)};
	// Cleared only after the answer is built, so that this answer still marks them as new.
	if (given.seen) player.newFriends.clear();
	return answer;
}

UserFriendRequests GameService::ListRequests(Player& player, const request::FriendRequests&) {
	// The exchange empties newRequests in the same step, so each request is marked as new in one
	// answer only.
	return {.data = WithNewOnes(DescribeAll(player.requests, player), std::exchange(player.newRequests, {}))};
}

UserFriends GameService::ListFriendsOf(Player& player, const request::FriendsOf& given) {
	if (const auto found = world.neighbours.find(given.user); found != world.neighbours.end())
		return {.data = PlayersData{DescribeAll(FriendsOf(found->second, player), player)}};
	const auto other = LoadPlayer(given.user);
	// An unknown uid gives an empty list here, where FindPlayer refuses.
	return {.data = PlayersData{other ? DescribeAll(other->friends, player) : std::vector<FriendRecord>()}};
}

UserSearch GameService::FindPlayer(Player& player, const request::FriendSearch& given) {
	auto found = Describe(given.user, player);
	if (!found) throw Refusal{ResultCode::Refused, "no such player"};
	return {.data = PlayerData{std::move(*found)}};
}

// Making friends

void GameService::Befriend(Player& player, int uid) {
	// Both limits are checked before anything changes on either side, so a refusal leaves the two
	// lists as they were. The friendship is entered on both sides, but only the other one is told
	// of it as news; whether it is news to this player is for the caller to add. Neighbours have
	// no list to fill or save.
	if (player.friends.size() >= static_cast<std::size_t>(player.FriendLimit()))
		throw Refusal{ResultCode::Refused, "no room for another friend"};
	if (!world.neighbours.contains(uid)) {
		auto other = LoadPlayer(uid);
		if (!other || other->friends.size() >= static_cast<std::size_t>(other->FriendLimit()))
			throw Refusal{ResultCode::Refused, "he has no room for another friend"};
		other->friends.insert(player.uid);
		other->newFriends.insert(player.uid);
		other->requests.erase(player.uid);
		other->newRequests.erase(player.uid);
		SavePlayer(*other);
	}
	player.friends.insert(uid);
	player.requests.erase(uid);
	player.newRequests.erase(uid);
}

// Neighbours say yes after a while; other players find the request in their list.
BaseJson GameService::AskFriend(Player& player, const request::FriendAdd& given) {
	if (given.user == player.uid || player.friends.contains(given.user))
		throw Refusal{ResultCode::Refused, "cannot become a friend"};
	// He had asked first, so asking him back counts as a yes.
	if (player.requests.contains(given.user)) {
		Befriend(player, given.user);
		player.newFriends.insert(given.user); // he had only asked
		return {};
	}
	if (world.neighbours.contains(given.user)) {
		// A visitor who brings a gift is on another errand and doesn't count as an answer under
		// way.
		const auto isComing = [&](const Visitor& one) { return one.uid == given.user && !one.brings; };
		// Asking twice doesn't send him twice. He comes after 15 to 44 seconds: uid 47 after 15 +
		// 17 = 32.
		if (std::ranges::none_of(player.visitors, isComing))
			player.visitors.push_back({given.user, now + 15 + given.user % 30});
		return {};
	}
	auto other = LoadPlayer(given.user);
	if (!other) throw Refusal{ResultCode::Refused, "no such player"};
	// Asked again, the request is already there and is not announced as new once more.
	if (other->requests.insert(player.uid).second) other->newRequests.insert(player.uid);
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
	player.newRequests.erase(given.user);
	return {};
}

BaseJson GameService::RemoveFriend(Player& player, const request::FriendRemove& given) {
	player.friends.erase(given.user);
	player.newFriends.erase(given.user);
	// Each side keeps its own list, so the other player's must be changed and saved as well, or he
	// would still count this one as a friend.
	if (auto other = LoadPlayer(given.user)) {
		other->friends.erase(player.uid);
		other->newFriends.erase(player.uid);
		SavePlayer(*other);
	}
	return {};
}

UserAcceptAllFriendRequest GameService::AcceptAll(Player& player, const request::FriendAcceptAll&) {
	// A copy, because Befriend erases from player.requests while the loop is running.
	const Ids asking = player.requests;
	for (const int uid : asking) {
		// Caught for each one separately, so that a friend with a full list doesn't keep the
		// others from being accepted.
		try {
			Befriend(player, uid);
		} catch (const Refusal&) {
			// He goes on waiting: there is no room on one of the two lists.
		}
	}
	return {.data = PlayersData{DescribeAll(player.friends, player)}};
}

BaseJson GameService::DeclineAll(Player& player, const request::FriendDeclineAll&) {
	player.requests.clear();
	player.newRequests.clear();
	return {};
}

// The best one of a day is talked about.
BaseJson GameService::TellFriends(Player& player, const request::SendCardMessage& given) {
	const OwnedCard* card = player.FindCard(given.card);
	if (!card || card->monster != given.monster) throw Refusal{ResultCode::Refused, "he has no such card"};
	const auto rarity = [this](int monster) { return world.monsters.at(monster).rarity; };
	// An equally rare card replaces the old one and begins a new day of news. IsNews is asked
	// first, as it rules out the monster 0 of a player without any find, which the lookup of its
	// rarity wouldn't know.
	if (!IsNews(player.find, now) || rarity(card->monster) >= rarity(player.find.monster))
		player.find = {card->monster, now};
	return {};
}

// Time passes

// What has ended goes once there is much of it, the oldest first.
void GameService::Forget(auto& given) const {
	// It stops at the first entry that has not ended, so nothing still valid is lost, even if more
	// than a hundred remain.
	constexpr std::size_t kept = 100;
	while (given.size() > kept && given.front().end <= now) given.erase(given.begin());
}

void GameService::CatchUp(Player& player) {
	if (player.uid == nobody) return;
	if (player.since == 0) player.since = now;
	Forget(player.gifts);
	Forget(player.rewards);
	const int today = DayOf(now);
	// The calendar remembers each day, giftsDay only the last one. If the clock runs ahead to day
	// 11 and returns to 10, day 10 isn't begun a second time, but the counts for gifts start
	// afresh.
	if (player.calendar.insert(today).second) {
		BeginDay(player);
		BringPresent(player);
	}
	// By itself, as a clock that was ahead may have begun this day before.
	if (std::exchange(player.giftsDay, today) != today) {
		player.cheered.clear();
		player.giftsTaken = 0;
	}
	ReadNews(player);
	HonourStages(player);
	constexpr int longestWay = 2 * 3600; // whoever needs more set out by a clock that was ahead
	// Taken out of the player first, because those who are still on their way are put back into
	// the same list during the loop.
	const std::vector<Visitor> visitors = std::exchange(player.visitors, {});
	for (const Visitor& visitor : visitors) {
		// The longest way given out is that of a returned gift, 600 + 59 * 60 = 4140 seconds, so a
		// proper visitor never reaches the limit of 7200.
		if (visitor.time <= now || visitor.time > now + longestWay)
			Welcome(player, visitor);
		else
			player.visitors.push_back(visitor);
	}
}

void GameService::Welcome(Player& player, const Visitor& visitor) {
	const bool isFriend = player.friends.contains(visitor.uid);
	if (visitor.brings) {
		// A friend removed in the meantime leaves no gift.
		if (!isFriend) return;
		player.gifts.push_back({player.nextGift++, visitor.uid, giftStamina, now + giftSeconds});
		player.newGifts = true;
	} else if (!isFriend && player.friends.size() < static_cast<std::size_t>(player.FriendLimit())) {
		// The room was checked just before, so Befriend has no reason to refuse and CatchUp isn't
		// broken off. If there is no room, the visitor is simply gone, for he is off the list
		// already.
		Befriend(player, visitor.uid);
		player.newFriends.insert(visitor.uid);
	}
}

// A player's wish is stored as the place in this list plus one, so a new order would change what
// has already been chosen.
static constexpr std::pair<int, int> wishes[] = {
	{Rewards::Coins, 1500}, {Rewards::FriendPoints, 200}, {Rewards::Stamina, 15}};

request::KeyedEntries::Answer GameService::ListPresents(Player&, const request::KeyedEntries&) {
	request::KeyedEntries::Answer answer;
	answer.data.emplace();
	// Numbered from 1 in the order of the list, the same numbers that ChoosePresent takes.
	for (const auto& [kind, amount] : wishes) answer.data->push_back({int(answer.data->size()) + 1, amount});
	return answer;
}

BaseJson GameService::ChoosePresent(Player& player, const request::SendOption& given) {
	if (given.option < 1 || given.option > int(std::size(wishes)))
		throw Refusal{ResultCode::BadRequest, "no such present"};
	// The wish is not used up: BeginDay grants it again each day until he chooses another.
	player.wish = given.option;
	return {};
}

// The neighbours drop by: friends leave gifts, and somebody new may ask.
void GameService::BeginDay(Player& player) {
	constexpr std::size_t giftsAtOnce = 5, requestsAtOnce = 3;
	// Gifts that still wait count towards the five, so whoever leaves them lying gets fewer new
	// ones.
	std::size_t gifts = Current(player.gifts, now).size();
	for (const int uid : player.friends) {
		// Each friendly neighbour comes with a chance of one in two, as long as there is room.
		if (!world.neighbours.contains(uid) || gifts >= giftsAtOnce || !Chance(dice, 50)) continue;
		++gifts;
		player.gifts.push_back({player.nextGift++, uid, giftStamina, now + giftSeconds});
		player.newGifts = true;
	}

	std::vector<int> strangers;
	for (const auto& [uid, neighbour] : world.neighbours)
		if (!player.friends.contains(uid) && !player.requests.contains(uid)) strangers.push_back(uid);
	// With three requests waiting nobody else asks; otherwise one of the ten strangers nearest in
	// level does.
	if (!strangers.empty() && player.requests.size() < requestsAtOnce) {
		const int uid = PickOne(dice, NearestTo(player, strangers, 10));
		player.requests.insert(uid);
		player.newRequests.insert(uid);
	}
	if (player.wish > 0) {
		// Back from the number to the place in the list. ChoosePresent has kept it in range.
		const auto [kind, amount] = wishes[player.wish - 1];
		AddReward(player, kind, amount, "reward_for_choice");
	}
}

// Ranking and gifts

// Columns of the ranking: uid, name, leader (monster, level, skill), stage reached, level, best low value,
// score, order, two texts, cheered, two texts, flag.
static std::string RankingLine(
	const FriendRecord& player, const master::Stage& stage, int score, bool cheered) {
	LineWriter line;
	const std::string none;
	// The order of the calls is the order of the columns, so none may be left out, not even an
	// empty one. The stage's place in the order is area * 100 + order: the seventh of area 3 gives
	// 307.
	line(player.uid)(player.name)(player.leader.monster)(player.leader.level)(player.leader.skill)(stage.id)(
		player.level)(0)(score)(stage.area * 100 + stage.order)(stage.name)(none)(cheered)(none)(none)(false);
	return line.line;
}

static int CheersLeft(const Player& player) {
	return std::max(0, cheersPerDay - static_cast<int>(player.cheered.size()));
}

std::vector<std::string> GameService::RankingLines(const Ids& uids, const Player& player) {
	std::vector<std::string> lines;
	for (const FriendRecord& one : DescribeAll(uids, player)) {
		Ids cleared;
		// Three sources for the floors: worked out for a neighbour, taken from the player in hand
		// for himself, loaded for the others.
		if (const auto found = world.neighbours.find(one.uid); found != world.neighbours.end())
			cleared = ClearedBy(found->second, player);
		else if (const auto known = one.uid == player.uid ? std::optional(player) : LoadPlayer(one.uid))
			cleared = known->clearedFloors;
		const master::Floor& furthest = world.Frontier(cleared);
		lines.push_back(RankingLine(one, world.stages.at(furthest.stage), static_cast<int>(cleared.size()),
			player.cheered.contains(one.uid)));
	}
	return lines;
}

VantrelRankingListData GameService::RankFriends(Player& player, const request::SocialRanking&) {
	// A copy, since he himself belongs in the ranking but not among his friends.
	Ids players = player.friends;
	players.insert(player.uid);
	return {.data = LinesData{.lines = RankingLines(players, player), .a = CheersLeft(player)}};
}

void GameService::KeepStanding(const Player& player) {
	if (player.uid == nobody) return;
	// Replaces his earlier row. RankAll can then count and sort in SQL without loading each
	// player.
	Query("INSERT OR REPLACE INTO standings VALUES (?, ?)",
		{player.uid, static_cast<int>(player.clearedFloors.size())});
}

// By the floors that they have cleared.
GameJSON::Ranking GameService::RankAll(Player& player, const request::Ranking&) {
	constexpr int shown = 20;
	// Must come before the count, so that his own row is there and up to date.
	KeepStanding(player);
	const int own = static_cast<int>(player.clearedFloors.size());
	// A false comparison OR NULL is NULL, which count passes over, so the second column holds only
	// those who are ahead of him.
	const Rows counts = Query("SELECT count(*), count(floors > ? OR NULL) FROM standings", {own});
	// Equals share a place: with 9, 7 and 7 floors both of the latter are second. The neighbours
	// who are ahead are added further down.
	RankingData data{.place = 1 + static_cast<int>(counts[0].Integer(1)),
		.players = static_cast<int>(counts[0].Integer(0) + world.neighbours.size())};

	std::vector<std::pair<int, int>> best; // floors, who
	// Twenty are enough, for nobody below them can be among the best twenty once the neighbours
	// join.
	for (const DbRow& row : Query("SELECT floors, uid FROM standings ORDER BY floors DESC LIMIT ?", {shown}))
		best.emplace_back(row.Integer(0), row.Integer(1));
	for (const auto& [uid, neighbour] : world.neighbours) {
		const int floors = static_cast<int>(ClearedBy(neighbour, player).size());
		best.emplace_back(floors, uid);
		data.place += floors > own;
	}
	// Floors stand first in the pair and decide; among equals the higher uid comes first.
	std::ranges::sort(best, std::greater());
	if (best.size() > shown) best.resize(shown);
	// He is listed even when he isn't among the best. The set has its own order, so the lines
	// don't follow the ranking.
	Ids uids{{player.uid}};
	for (const auto& [floors, uid] : best) uids.insert(uid);
	data.entries = RankingLines(uids, player);
	return {.data = std::move(data)};
}

VantrelInboxListData GameService::Inbox(Player& player, const request::SocialInbox&) {
	player.newGifts = false;
	VantrelInboxListData answer{.data = LinesData{}};
	const std::string none;
	for (Gift& gift : player.gifts) {
		const auto from = Describe(gift.from, player);
		// What has ended or comes from someone who is gone is not shown, but stays in the list
		// until Forget takes it.
		if (gift.end <= now || !from) continue;
		LineWriter line;
		line(gift.from)(from->name)(from->leader.monster)(from->level)(0)(0)(0)(gift.stamina)(gift.end)(
			none)(gift.id)(gift.seen)(false)(false);
		answer.data->lines.push_back(std::move(line.line));
		// The line above was written with the old value, so a gift shows as unseen this once; a
		// counts how many were.
		answer.data->a += !std::exchange(gift.seen, true);
	}
	answer.data->b = std::max(takenPerDay - player.giftsTaken, 0);
	answer.data->c = CheersLeft(player);
	return answer;
}

VantrelClaimStaminaData GameService::ClaimGifts(Player& player, const request::SocialClaim& given) {
	VantrelClaimStaminaData answer{.data = ReceivedData{}};
	for (const int id : SplitNumbers(given.ids)) {
		const auto gift = std::find_if(
			player.gifts.begin(), player.gifts.end(), [&](const Gift& gift) { return gift.id == id; });
		// Unknown, ended or surplus gifts are skipped without a refusal, and the answer names only
		// those he got. An id given twice counts once, as the gift is erased the first time.
		if (gift == player.gifts.end() || gift->end <= now || player.giftsTaken >= takenPerDay) continue;
		++player.giftsTaken;
		player.stamina += gift->stamina; // gifts may go over the limit
		player.gifts.erase(gift);
		answer.data->ids.push_back(std::to_string(id));
	}
	return answer;
}

VantrelSendStaminaData GameService::SendGift(Player& player, const request::SocialSend& given) {
	// One gift a day for each friend and five in all; CatchUp empties cheered when the day
	// changes.
	if (!player.friends.contains(given.user) || player.cheered.contains(given.user) ||
		player.cheered.size() >= cheersPerDay)
		throw Refusal{ResultCode::Refused, "no gift for him today"};
	player.cheered.insert(given.user);
	// He returns one after 10 to 69 minutes: uid 125 after 600 + 5 * 60 = 900 seconds.
	if (world.neighbours.contains(given.user)) // who gives one back
		player.visitors.push_back({given.user, now + 600 + given.user % 60 * 60, true});
	if (auto other = LoadPlayer(given.user)) {
		// The id comes from the receiver's own counter, because he will claim the gift by it from
		// his list.
		other->gifts.push_back({other->nextGift++, player.uid, giftStamina, now + giftSeconds});
		other->newGifts = true;
		SavePlayer(*other);
	}
	return {.data = ReceivedData{{std::to_string(given.user)}}};
}

// Rewards

void GameService::AddReward(Player& player, int kind, int param, std::string text) {
	// Nothing is granted yet, only promised until the end time; ClaimReward gives it.
	player.rewards.push_back({player.nextReward++, kind, param, std::move(text), now + rewardsKeptFor});
}

int GameService::SomeMonster(int number) const {
	constexpr int mostStars = 3; // better ones are drawn or fought for
	std::vector<int> monsters;
	for (const master::Monster* monster : world.BaseMonsters())
		if (monster->rarity <= mostStars) monsters.push_back(monster->id);
	// The same number gives the same monster as long as the world's list stays the same, so what
	// EventFor shows is also what is handed out. The number must not be negative.
	return monsters[number % monsters.size()];
}

void GameService::HonourStages(Player& player) {
	for (const auto& [id, stage] : world.stages) {
		// The mark in honoured keeps a stage from being rewarded twice, though this runs after
		// each clear and at each CatchUp.
		if (player.honoured.contains(id) || !world.IsStageCleared(id, player.clearedFloors)) continue;
		player.honoured.insert(id);
		AddReward(player, Rewards::FriendPoints, 200, "reward_for_stage|" + stage.name);
	}
}

// Whoever has no use for more places in his box gets what they cost.
static std::pair<int, int> UsefulReward(const Player& player, int kind, int param) {
	if (kind != Rewards::BoxPlaces || player.box + param <= master::largestCardBox) return {kind, param};
	// Rounded up to whole purchases: 7 places, if sold by fives, would be (7 + 4) / 5 = 2 times
	// the price.
	return {Rewards::Diamonds, (param + master::placesAtOnce - 1) / master::placesAtOnce * prices.box};
}

void GameService::Give(Player& player, int promised, int amount) {
	// Decided when the reward is taken, not when it was promised, since the box may have grown in
	// between.
	const auto [kind, param] = UsefulReward(player, promised, amount);
	switch (kind) {
	case Rewards::Diamonds: return player.GainDiamonds(param);
	case Rewards::Coins: return player.GainCoins(param);
	case Rewards::FriendPoints: player.friendPoints += param; return;
	case Rewards::Stamina: player.stamina += param; return;
	case Rewards::OneCard:
	case Rewards::Draw:
		// A box that is just full still takes one more card; only one already over its size
		// refuses. This comes before any change, so the reward can be fetched later.
		if (player.cards.size() > static_cast<std::size_t>(player.box))
			throw Refusal{ResultCode::Refused, "no room for another card"};
		player.AddCard(kind == Rewards::Draw ? DrawMonster(true) : param, now);
		return;
	case Rewards::BoxPlaces: player.box += param; return;
	case Rewards::Friends: player.friendPlaces += param; return;
	case Rewards::Boost: { // also for some hours of the night when he takes it late
		constexpr int shortest = 4 * 3600;
		// A boost that still runs is prolonged from its end, not from now.
		const int begin = std::max(player.boostEnd, now);
		// One day means until the next midnight, but at least four hours: begun at 10:00 it ends
		// at midnight, begun at 22:00 at 2:00.
		player.boostEnd = std::max(BeginOfDay(DayOf(begin) + param), begin + shortest);
		return;
	}
	default: throw Refusal{ResultCode::Refused, "no such reward"};
	}
}

// Three times a day there is something to be fetched for a few hours. Who has it hears of the next one.
TimedEvent GameService::EventFor(const Player& player) const {
	constexpr int period = 8 * 3600, length = 4 * 3600;
	static constexpr std::pair<int, int> presents[] = {{Rewards::Draw, 1}, {Rewards::Boost, 1},
		{Rewards::BoxPlaces, 5}, {Rewards::Friends, 2}, {Rewards::Coins, 3000}, {Rewards::FriendPoints, 400},
		{Rewards::OneCard, 0}, {Rewards::Diamonds, 1}};
	// Windows of four hours begin every eight. In hour 13 the window from 8 to 12 is over, so
	// number goes from 1 to 2 and the next one, from 16 to 20, is returned. The result may thus
	// lie in the future, and whoever gives it out must check its start.
	int number = now / period;
	while (now >= number * period + length || player.fetchedEvents.contains(number * period)) ++number;
	// The presents take turns by the number of the window, so all players find the same one in it,
	// apart from box places that are of no use to them.
	const auto [present, count] = presents[number % std::size(presents)];
	const auto [kind, amount] = UsefulReward(player, present, count);
	const int start = number * period;
	return {.start = start,
		.end = start + length,
		.id = start, // no reward has such a high one
		.kind = kind,
		.param = kind == Rewards::OneCard ? SomeMonster(number) : amount};
}

UserRewardList GameService::ListRewards(Player& player, const request::RewardList&) {
	return {.data = RewardListData{Current(player.rewards, now)}};
}

UserRewardList GameService::RewardPage(Player& player, const request::RewardPage& given) {
	constexpr std::size_t pageSize = 10;
	UserRewardList answer{.data = RewardListData{}};
	const std::vector<RewardRecord> rewards = Current(player.rewards, now);
	// Pages count from 0 and hold ten: page 2 starts at the twenty-first. A negative page is the
	// first, one past the end is empty.
	for (std::size_t i = std::max(given.page, 0) * pageSize; i < rewards.size(); ++i)
		if (answer.data->rewards.size() < pageSize) answer.data->rewards.push_back(rewards[i]);
	return answer;
}

UserRewardList GameService::ClaimReward(Player& player, const request::RewardClaim& given) {
	const auto found = std::ranges::find(player.rewards, given.id, &RewardRecord::id);
	if (found != player.rewards.end() && now < found->end) {
		// Given before it is erased: if Give refuses, the reward stays in the list.
		Give(player, found->kind, found->param);
		player.rewards.erase(found);
		return {.data = RewardListData{Current(player.rewards, now)}};
	}
	// Worked out afresh, so an id from a window that has ended or was fetched already no longer
	// matches and is refused.
	const TimedEvent event = EventFor(player);
	if (given.id != event.id || now < event.start) throw Refusal{ResultCode::None, "no such reward"};
	Give(player, event.kind, event.param);
	constexpr std::size_t eventsKept = 20;
	// From now on EventFor passes over this window and names the next one.
	player.fetchedEvents.insert(event.id);
	if (player.fetchedEvents.size() > eventsKept) player.fetchedEvents.erase(player.fetchedEvents.begin());
	return {.data = RewardListData{Current(player.rewards, now)}};
}

// Nobody talks here.

Chat GameService::Chat(Player&, const request::SendChat&) {
	throw Refusal{ResultCode::Refused, "nobody listens"};
}
