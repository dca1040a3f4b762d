/*
 * Takes a battle from the choice of a helper through entering and retrying to its end and its pay.
 * EnterFloor checks the request, charges for it, throws all drops in advance and keeps them in
 * player.run; ClearFloor pays from that stored run, and the request only says how many waves were
 * finished. The run's label ties the later requests to it. ClearFloor also stores its answer under
 * that label, so that the same clear sent twice pays once.
 */
#include "platform/digest.h"
#include "server/game_service.h"

#include <algorithm>
#include <numeric>

using namespace GameJSON;

static constexpr int diamondsPerStage = 3;
static constexpr int pointsFromFriend = 50, pointsFromStranger = 25;

static const master::Floor& FindOpenFloor(const GameWorld& world, const Player& player, int id, int now) {
	// Whether a floor is unlocked is read from the player's own view of it, but the reference
	// handed back points into world.floors and doesn't depend on that list.
	for (const master::Floor& floor : world.SeenFloors(player.clearedFloors))
		if (floor.id == id && floor.unlocked && world.IsEventOpen(world.stages.at(floor.stage), now))
			return world.floors.at(id);
	throw Refusal{ResultCode::FloorClosed, "the floor is closed"};
}

// Those of about his own strength.
std::vector<int> GameService::NearestTo(
	const Player& player, std::vector<int> uids, std::size_t count) const {
	const auto distance = [&, level = player.Level()](int uid) {
		const auto neighbour = world.neighbours.find(uid); // another player is always near
		return neighbour == world.neighbours.end() ? 0 : std::abs(neighbour->second.level - level);
	};
	// At level 20, neighbours of levels 18, 25 and 21 are 2, 5 and 1 away and come out as 21, 18,
	// 25. Equal distances keep the order they came in.
	std::ranges::stable_sort(uids, {}, distance);
	if (uids.size() > count) uids.resize(count);
	return uids;
}

// The nearer, the likelier.
static int PickNear(Dice& luck, const std::vector<int>& nearestFirst) {
	std::uniform_int_distribution<std::size_t> place(0, nearestFirst.size() - 1);
	// Taking the smaller of two even throws favours the front: of four places they get 7, 5, 3 and
	// 1 chances in 16. The list must not be empty, or the upper bound above wraps around.
	const std::size_t first = place(luck), second = place(luck);
	return nearestFirst[std::min(first, second)];
}

// A friend, a stranger and, now and then, a veteran who is far ahead. They stay until he has won or an hour
// has passed: whoever asks again finds nobody better.
FloorHelpers GameService::FindHelpers(Player& player, const request::FloorHelpers&) {
	constexpr int chanceOfVeteran = 8;
	// The same uid, exp and hour give the same throws. The hour is that of the clock, so a choice
	// made a minute before it turns lasts only that minute.
	std::seed_seq seed{player.uid, player.exp, now / 3600};
	Dice luck(seed);
	std::vector<int> friends(player.friends.begin(), player.friends.end()), strangers, veterans;
	if (friends.size() > 1) std::erase(friends, player.friendBefore); // now somebody else has time
	for (const auto& [uid, neighbour] : world.neighbours) {
		if (player.friends.contains(uid)) continue;
		(neighbour.IsVeteranTo(player.Level()) ? veterans : strangers).push_back(uid);
	}
	friends = NearestTo(player, friends, 4);
	strangers = NearestTo(player, strangers, 6);
	veterans = Chance(luck, chanceOfVeteran) ? NearestTo(player, veterans, 10) : std::vector<int>();

	FloorHelpers answer{.data = HelpersData{}};
	for (const std::vector<int>* group : {&friends, &strangers, &veterans}) {
		if (group->empty()) continue;
		auto helper = Describe(PickNear(luck, *group), player);
		if (!helper) continue;
		// ClearFloor turns this into friendBefore. Until then, asking again doesn't pass over the
		// friend who was just offered.
		if (group == &friends) player.friendOffered = helper->uid;
		answer.data->helpers.push_back(std::move(*helper));
	}
	return answer;
}

// Entering

DropRecord GameService::ThrowDrop(const EnemyPlan& enemy) {
	// The first plan that hits ends the search, so an enemy drops one thing at most and the order
	// of plans matters: of two with 50 percent each, the second comes in 25 percent of cases.
	for (const DropPlan& plan : world.DropsOf(enemy)) {
		if (!Chance(dice, plan.percent)) continue;
		DropRecord drop;
		drop.kind = plan.kind;
		drop.count = 1;
		if (plan.kind == DropKind::Card)
			drop.card.emplace().monster = plan.what;
		else
			drop.amount = plan.what;
		return drop;
	}
	return {};
}

std::vector<WaveRecord> GameService::ThrowWaves(const std::vector<WavePlan>& plans) {
	std::vector<WaveRecord> waves;
	for (const WavePlan& plan : plans) {
		WaveRecord& wave = waves.emplace_back();
		for (const EnemyPlan& enemy : plan) {
			UnitRecord& unit = wave.units.emplace_back(enemy.unit);
			if (const DropRecord drop = ThrowDrop(enemy); drop.kind != DropKind::None) unit.drop = drop;
		}
	}
	return waves;
}

// What was paid for the run that is still open counts.
static void Pay(const GameWorld& world, Player& player, const master::Floor& floor, int now) {
	// A repeated request for a floor of 10 stamina, with 10 paid already, comes to 0; a change to
	// one of 15 costs the missing 5.
	int stamina = floor.Cost(player.halfStamina), diamonds = floor.itemsNeeded;
	const auto paid = player.run ? world.floors.find(player.run->floor) : world.floors.end();
	if (paid != world.floors.end()) {
		stamina -= player.run->stamina;
		diamonds -= paid->second.itemsNeeded;
	}
	// Checked before the stamina is spent, so that a lack of diamonds costs nothing.
	if (player.diamonds < diamonds) throw Refusal{ResultCode::RequirementMissing, "not enough diamonds"};
	player.SpendStamina(stamina, now);
	player.PayDiamonds(diamonds);
}

// A tower's floor goes on where the one below it ends.
static int WavesBelow(const GameWorld& world, const master::Floor& floor) {
	if (world.stages.at(floor.stage).kind != int(master::StageKind::Tower)) return 0;
	// If the floors in lower slots have 3 and 5 waves, this one starts after 8.
	int below = 0;
	for (const auto& [id, other] : world.floors)
		if (other.stage == floor.stage && other.slot < floor.slot) below += int(world.waves.at(id).size());
	return below;
}

// His book and the map show whom he has seen, also if he lost.
static void NoteMet(Player& player, const Run& run, int waves) {
	// Callers may pass a count beyond the last wave or a negative one: the first is cut to what
	// the run holds, the second notes nobody. Each later form of a unit counts as met, too.
	for (int i = 0; i < std::min(waves, int(run.waves.size())); ++i)
		for (const UnitRecord& unit : run.waves[i].units)
			for (const UnitRecord* form = &unit; form; form = form->next.get())
				player.seenMonsters.insert(form->monster);
}

FloorEnter GameService::EnterFloor(Player& player, const request::FloorEnter& given) {
	const master::Floor& floor = FindOpenFloor(world, player, given.floor, now);
	const std::vector<int> lent = master::LentTeam(world.lentCards, floor.id);
	if (!lent.empty()) {
		if (given.cards != lent) throw Refusal{ResultCode::RequirementMissing, "this floor lends a team"};
	} else {
		const int cost = player.CheckTeam(world, given.cards, ResultCode::RequirementMissing);
		if (floor.costLimit > 0 && cost > floor.costLimit)
			throw Refusal{ResultCode::RequirementMissing, "the team costs too much for this floor"};
	}
	std::optional<FriendRecord> helper;
	// His own uid leaves the helper empty and is refused by the next line, just like an unknown
	// one.
	if (given.helper != 0 && given.helper != player.uid) helper = Describe(given.helper, player);
	if (given.helper != 0 && !helper) throw Refusal{ResultCode::Refused, "no such helper"};
	if (!given.entry.empty() && given.entry == player.lastEntry)
		throw Refusal{ResultCode::Gone, "that battle is over"};

	// Who never heard that he had entered asks again, maybe in other company or for another floor.
	const bool isUnheard = player.run && !given.entry.empty() && player.run->entry == given.entry;
	// Pay and value_or below both read player.run, so a run that isn't being asked for again has
	// to end before them. A request with an empty entry is never taken for a repeat.
	if (player.run && !isUnheard) player.EndRun();
	Pay(world, player, floor, now);
	const bool isOpen = given.team >= 0 && given.team < player.OpenTeams();
	if (isOpen && player.decks[given.team][0] != 0) player.team = given.team;

	Run run = player.run.value_or(Run{.label = "r-" + RandomHex(8), .entry = given.entry});
	// A repeat for the same floor keeps its waves and drops; only another floor has them thrown
	// anew.
	if (run.floor != floor.id) run.waves = ThrowWaves(world.waves.at(floor.id));
	run.floor = floor.id;
	// The full cost is noted, not the difference just paid, because the next Pay takes it off as a
	// whole.
	run.stamina = floor.Cost(player.halfStamina);
	// Fixed on entering: a bonus that ends during the battle still counts for it.
	run.bonus = player.stageBonus.PercentFor(floor.stage, now);
	run.helper = given.helper;
	run.helperIsFriend = player.friends.contains(given.helper);

	FloorEnter answer{.data = FloorEnterData{}};
	answer.data->waves = run.waves;
	answer.data->numbers.a = WavesBelow(world, floor);
	answer.data->label = run.label;
	answer.data->stage = floor.stage;
	for (const WaveRecord& wave : run.waves) {
		auto& group = answer.data->groups.emplace_back();
		for (const UnitRecord& unit : wave.units)
			for (const UnitRecord* form = &unit; form; form = form->next.get())
				group.push_back({form->monster});
	}
	NoteMet(player, run, 1);
	if (helper) player.seenMonsters.insert(helper->leader.monster);
	player.run = std::move(run);
	return answer;
}

// Leaving

static int PayOf(const GameWorld& world, const UnitRecord& unit) {
	// Coins set for this very unit win, even 0; a negative number means none are set. Otherwise
	// the monster named in pays, if there is one, lends its coins for the unit's level.
	if (unit.over && unit.over->coins >= 0) return unit.over->coins;
	return world.monsters.at(unit.pays != 0 ? unit.pays : unit.monster).coins.At(unit.level);
}

void GameService::PayWaves(Player& player, const Run& run, int finished, FloorClearData& data) {
	// The caller must keep finished within the number of waves, as ClearFloor does by clamping.
	for (int i = 0; i < finished; ++i) {
		for (const UnitRecord& unit : run.waves[i].units) {
			for (const UnitRecord* form = &unit; form; form = form->next.get())
				data.result.firstGain += PayOf(world, *form);
			if (!unit.drop) continue;
			DropRecord& drop = data.drops.emplace_back(*unit.drop);
			// Whatever is not a card is paid as coins at once. It stays out of firstGain, so the
			// bonus below doesn't raise it.
			if (drop.kind != DropKind::Card) {
				player.GainCoins(drop.amount);
				continue;
			}
			OwnedCard& card = player.AddCard(drop.card->monster, now);
			card.boost = Chance(dice, 10);
			// Copied after the boost is thrown, so that the answer shows the card just as he owns
			// it.
			drop.card = card;
		}
	}
	// Rounded down: 250 coins with a bonus of 15 percent become 287.
	data.result.firstGain += data.result.firstGain * run.bonus / 100;
	player.GainCoins(data.result.firstGain);
}

static void PayFloor(const GameWorld& world, Player& player, const Run& run, FloorResult& result) {
	result.secondGain = run.helper == 0 ? 0 : run.helperIsFriend ? pointsFromFriend : pointsFromStranger;
	result.secondFlag = run.helper != 0 && run.helperIsFriend;
	player.friendPoints += result.secondGain;

	const int stage = world.floors.at(run.floor).stage;
	// The floor must be in the set before IsStageCleared looks. Diamonds come only with the floor
	// that completes the stage, and not when it is won again.
	const bool isFirstTime = player.clearedFloors.insert(run.floor).second;
	if (!isFirstTime || !world.IsStageCleared(stage, player.clearedFloors)) return;
	player.diamonds += diamondsPerStage;
	result.notice = true;
	result.noticeValue = diamondsPerStage;
	result.special = world.IsAreaCleared(world.stages.at(stage).area, player.clearedFloors);
}

// Who has just cleared a whole area and can pay a draw is told what waits there.
void GameService::OfferDraws(const Player& player, FloorResult& result) {
	constexpr int monstersShown = 5, mostTries = 50;
	const bool paid = player.diamonds >= prices.draw, canDraw = player.friendPoints >= master::pointsForDraw;
	if (!result.special || !(paid || canDraw)) return;
	result.offer = true;
	result.offer1 = DrawMonster(paid);
	// The draws are only for show: no card is added and nothing is paid. The limit on tries ends
	// the search when there are fewer than five different monsters to find.
	for (int i = 0; i < mostTries && result.offers.size() + 1 < monstersShown; ++i) {
		const int other = DrawMonster(paid);
		if (other != result.offer1 && !std::ranges::count(result.offers, other))
			result.offers.push_back(other);
	}
}

FloorClear GameService::ClearFloor(Player& player, const request::FloorClear& given) {
	FloorClear answer{.data = FloorClearData{}};
	FloorClearData& data = *answer.data;

	// A clear whose answer was lost comes again, maybe long after and as a new request.
	const Rows paid = Query("SELECT data FROM clears WHERE label = ? AND uid = ?", {given.label, player.uid});
	if (!paid.empty()) {
		data = FromJson<FloorClearData>(ParseJson(paid[0].Text(0)).value_or(Json::object()));
		// The stored answer was written before its world was filled in, so the repeat shows the
		// world as it is now. A text that can't be read as JSON counts as an empty object.
		data.world = player.Sees(world);
		answer.cards = player.CardLines();
		return answer;
	}
	if (!player.run || player.run->label != given.label || player.run->floor != given.floor)
		throw Refusal{ResultCode::Refused, "unknown run"};
	// Looked up before EndRun, as a refusal should come while the run is still untouched.
	const auto floor = world.floors.find(given.floor);
	if (floor == world.floors.end()) throw Refusal{ResultCode::Refused, "the floor is gone"};

	const Run run = player.EndRun();
	player.friendBefore = player.friendOffered;
	const int waveCount = static_cast<int>(run.waves.size());
	const int finished = std::clamp(given.index, 0, waveCount);
	// One more than he finished, for he also saw the wave that stopped him.
	NoteMet(player, run, finished + 1);
	PayWaves(player, run, finished, data);
	// Multiplied first, as the division rounds down: 3 of 5 waves on a floor of 8 stamina give 240
	// / 5 = 48.
	data.result.exp = 10 * floor->second.stamina * finished / waveCount;
	player.GainExp(data.result.exp);
	if (finished == waveCount) PayFloor(world, player, run, data.result);
	// These follow PayFloor because they read the floors, points and diamonds it has just changed.
	// The offer must be made before the row is written, so that a repeat shows the same monsters.
	HonourStages(player);
	KeepStanding(player);
	OfferDraws(player, data.result);

	Query("INSERT INTO clears VALUES (?, ?, ?)", {run.label, player.uid, WriteJson(ToJson(data))});
	data.world = player.Sees(world);
	return answer;
}

FloorRetry GameService::RetryFloor(Player& player, const request::FloorRetry& given) {
	if (!player.run || player.run->label != given.label) throw Refusal{ResultCode::None, "unknown run"};
	player.PayDiamonds(prices.retry);
	return {.data = FloorRetryData{world.floors.at(player.run->floor).stage}};
}

FloorFail GameService::FailFloor(Player& player, const request::FloorFail& given) {
	// Another label is passed over without a refusal, so a second report of the same defeat
	// changes nothing.
	if (player.run && player.run->label == given.label) NoteMet(player, player.EndRun(), given.index);
	return {};
}
