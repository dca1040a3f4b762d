/*
 * Holds the rules by which one player's state changes, and builds the views of it that the client
 * gets. What the rules forbid is thrown as a Refusal. Level, and with it the limits on stamina,
 * team cost and friends, is worked out from exp each time and never stored. Stamina grows without
 * a timer: RegainStamina counts the points from staminaTime when it is called, and SpendStamina
 * calls it first. Record, CardLines and Sees only read.
 */
#include "server/player.h"

#include "game/data/login_value.h"

#include <algorithm>

static constexpr int mostCoins = 999'999'999;

void Player::Begin(const GameWorld& world, int now) {
	// Keeps the index below within the three starters: 0 becomes 1, and 7 becomes 3.
	starter = std::clamp(starter, 1, 3);
	const int chosen = master::firstTeam[starter - 1];
	// A new deck holds zeros for empty places; they must go, or the cards would come after them.
	decks[0].clear();
	decks[0].push_back(AddCard(chosen, now).uid); // it leads
	for (const int beast : master::firstTeam)
		if (beast != chosen) decks[0].push_back(AddCard(beast, now).uid);

	// The chosen card was added first, so it is in front if he had no cards before. The reference
	// is taken only now because adding cards may move them.
	OwnedCard& leader = cards.front();
	leader.level = 5;
	leader.exp = world.monsters.at(leader.monster).ExpForLevel(leader.level);

	// Two of the neighbours are friends from the start, so that there is always one to help.
	for (const auto& [uid, neighbour] : world.neighbours)
		if (friends.size() < 2) friends.insert(uid);

	staminaTime = now;
	FillStamina();
}

int Player::Level() const {
	const std::vector<int>& levels = master::PlayerLevels();
	// Counts the thresholds that exp has reached: with 0, 10 and 30, an exp of 10 gives level 2.
	return static_cast<int>(std::upper_bound(levels.begin(), levels.end(), exp) - levels.begin());
}

Run Player::EndRun() {
	// Copied before the exchange empties run. A run must be open.
	lastEntry = run->entry;
	return *std::exchange(run, {});
}

void Player::RegainStamina(int now) {
	// Otherwise no point would come until the clock had caught up with the old time.
	staminaTime = std::min(staminaTime, now); // the clock may have been set back
	// Stamina may lie above the maximum, which would turn the limits of the clamp below around.
	// Time spent with full stamina is not saved up.
	if (stamina >= StaminaMax()) {
		staminaTime = now;
		return;
	}
	const int points = std::clamp((now - staminaTime) / secondsPerStamina, 0, StaminaMax() - stamina);
	stamina += points;
	// Keeps the remainder: after 650 seconds two points come and the time moves on by 600, so 50
	// seconds already count for the next.
	staminaTime = stamina == StaminaMax() ? now : staminaTime + points * secondsPerStamina;
}

void Player::SpendStamina(int amount, int now) {
	// With full stamina this also sets the time to now, so the next point comes 300 seconds after
	// the spending.
	RegainStamina(now);
	if (stamina < amount) throw Refusal{ResultCode::NotEnoughStamina, "not enough stamina"};
	stamina -= amount;
}

// Never takes away points beyond the maximum.
void Player::FillStamina() { stamina = std::max(stamina, StaminaMax()); }

void Player::GainExp(int amount) {
	const int before = Level();
	// Exp stops at the last threshold, so the last level is the highest.
	exp = std::min(exp + amount, master::PlayerLevels().back());
	if (Level() > before) FillStamina();
}

OwnedCard& Player::AddCard(int monster, int now) {
	OwnedCard& card = cards.emplace_back();
	// Counting starts at 1, which leaves 0 to mean an empty place in a deck.
	card.uid = nextCard++;
	card.monster = monster;
	card.time = now;
	ownedMonsters.insert(monster);
	seenMonsters.insert(monster);
	return card;
}

OwnedCard* Player::FindCard(int uid) {
	// The pointer holds only until a card is added or removed.
	const auto found = std::ranges::find(cards, uid, &OwnedCard::uid);
	return found == cards.end() ? nullptr : &*found;
}

const OwnedCard* Player::Leader() const {
	const auto found = std::ranges::find(cards, decks[team][0], &OwnedCard::uid);
	return found == cards.end() ? nullptr : &*found;
}

bool Player::IsInTeam(int uid) const {
	return std::any_of(decks.begin(), decks.end(),
		[&](const auto& deck) { return std::find(deck.begin(), deck.end(), uid) != deck.end(); });
}

int Player::CheckTeam(const GameWorld& world, const std::vector<int>& uids, int refusal) {
	if (uids.size() > teamSize) throw Refusal{refusal, "too many cards"};
	if (uids.empty() || uids[0] == 0) throw Refusal{refusal, "the team has no leader"};
	int cost = 0;
	for (auto uid = uids.begin(); uid != uids.end(); ++uid) {
		if (*uid == 0) continue;
		const OwnedCard* card = FindCard(*uid);
		// Looks only at the places before this one: in 7, 0, 7 the second 7 finds the first and is
		// refused.
		if (!card || std::find(uids.begin(), uid, *uid) != uid) throw Refusal{refusal, "not his cards"};
		cost += world.monsters.at(card->monster).cost;
	}
	if (cost > CostLimit()) throw Refusal{refusal, "the team costs too much"};
	return cost;
}

std::vector<OwnedCard> Player::TakeCards(const std::vector<int>& uids) {
	std::vector<OwnedCard> taken;
	for (const int uid : uids) {
		const OwnedCard* card = FindCard(uid);
		// A card named twice ends here too, because the first time has already removed it.
		if (!card) throw Refusal{ResultCode::None, "no such card"};
		if (IsInTeam(uid)) throw Refusal{ResultCode::Refused, "the card is in a team"};
		// Copied before erasing, which moves later cards into its place.
		taken.push_back(*card);
		cards.erase(cards.begin() + (card - cards.data()));
	}
	return taken;
}

// Comparing with the room that is left avoids an overflow: with 999,999,990 coins, a gain of 50
// adds 9.
void Player::GainCoins(int amount) { coins += std::min(amount, mostCoins - coins); }

void Player::PayCoins(int amount) {
	if (coins < amount) throw Refusal{ResultCode::Refused, "not enough coins"};
	coins -= amount;
}

void Player::GainDiamonds(int amount) { diamonds += std::min(amount, mostCoins - diamonds); }

void Player::PayDiamonds(int amount) {
	if (diamonds < amount) throw Refusal{ResultCode::Refused, "not enough diamonds"};
	diamonds -= amount;
}

GameJSON::UserRecord Player::Record(const GameWorld& world, int now) const {
	GameJSON::UserRecord user;
	user.uid = uid;
	user.key = std::to_string(uid);
	user.name = name;
	user.starter = starter;
	user.loginValue = hasLearned ? LoginValue::learned : LoginValue::player;
	user.level = Level();
	user.exp = exp;
	user.coins = coins;
	user.diamonds = diamonds;
	user.counter1 = user.level;
	user.counter5 = static_cast<int>(clearedFloors.size());
	user.counter2 = GameJSON::Value{static_cast<int>(ownedMonsters.size())};
	user.friendPoints = friendPoints;
	user.box = box;
	user.cost = CostLimit();
	user.openTeams = OpenTeams();
	user.team = team;
	user.leader = decks[team][0];
	user.friends = static_cast<int>(friends.size());
	user.friendLimit = FriendLimit();
	user.unreadFriends = static_cast<int>(newFriends.size());
	user.unreadRequests = static_cast<int>(requests.size()); // until he has answered
	user.news1 = !Current(rewards, now).empty();
	// Gifts that have all ended show no mark, even if he never looked at them.
	user.news2 = newGifts && !Current(gifts, now).empty();
	user.newsMenu = unreadNews > 0;
	user.boost = boost;
	user.halfStamina = halfStamina;
	user.offers = offers;
	user.stageBonus = stageBonus;
	user.staminaTime = staminaTime;
	user.stamina = stamina;
	user.staminaMax = StaminaMax();
	for (const auto& [id, stage] : world.stages)
		if (world.IsStageCleared(id, clearedFloors)) user.clearedStages.push_back(id);
	user.seenFloors.assign(clearedFloors.begin(), clearedFloors.end()); // a floor is new until then
	user.monstersOwned.assign(ownedMonsters.begin(), ownedMonsters.end());
	user.monstersSeen.assign(seenMonsters.begin(), seenMonsters.end());
	user.serverTime = now;
	return user;
}

std::vector<std::string> Player::CardLines() const {
	std::vector<std::string> lines;
	for (const OwnedCard& card : cards) lines.push_back(ToLine<GameJSON::CardRecord>(card));
	return lines;
}

GameJSON::World Player::Sees(const GameWorld& world) const {
	GameJSON::World sees;
	std::map<int, master::StageState> stages;
	for (const master::Floor& floor : world.SeenFloors(clearedFloors)) {
		sees.floors.push_back(ToLine(floor));
		master::StageState& stage = stages[floor.stage];
		stage.id = floor.stage;
		stage.state = world.IsStageCleared(floor.stage, clearedFloors) ? 2 : 1;
		// One cleared floor is enough for the stage to count as seen.
		stage.seen |= clearedFloors.contains(floor.id);
	}
	for (const auto& [id, stage] : stages) sees.stages.push_back(ToLine(stage));
	return sees;
}
