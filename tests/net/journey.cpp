/*
 * Plays the game as one simulated player against a service that runs inside the test. Visit is the
 * main path: it gathers stamina and a helper, works out a fight locally with Prepare and
 * FightAsAverage, and lets Play report the result to the service. Between floors, Farm and Grow
 * earn coins and cards and spend them on the team. Requests go through Ask, which hands the answer
 * to Learn, so user and cards mirror the last answers. An answer with cards rebuilds the list,
 * after which references and pointers into it are no longer valid.
 */
#include "tests/net/journey.h"

#include "platform/platform.h"

using namespace GameJSON;

namespace {

// Turns a card into a fighter, with its stats worked out from the monster at the card's level and
// boost.
MemberCard ToMember(const GameWorld& world, const CardRecord& card) {
	const master::Monster& monster = world.monsters.at(card.monster);
	MemberCard member = Member(monster.element, monster.StatAt(monster.attack, card.level, card.boost),
		monster.StatAt(monster.hp, card.level, card.boost),
		monster.StatAt(monster.recovery, card.level, card.boost));
	member.monsterId = monster.id;
	member.level = card.level;
	member.type = monster.racialType;
	member.leaderSkillId = monster.leaderSkillId;
	// Emptied first, so that a monster whose skill has no row in the table fights without one.
	member.activeSkill = {};
	if (const auto skill = world.skills.find(monster.activeSkillId); skill != world.skills.end())
		member.activeSkill = {
			skill->first, card.skill, skill->second.baseCooldown, skill->second.minCooldown};
	// A skill may bring in another monster, which takes over the card's level, boost and skill.
	// The recursion ends at a monster whose skill names no relief, so reliefs must not form a
	// circle.
	if (const int monster = ActiveSkill::GetRelief(member.activeSkill.id)) {
		CardRecord relief = card;
		relief.monster = monster;
		member.relief = std::make_shared<const MemberCard>(ToMember(world, relief));
	}
	return member;
}

EnemyUnit ToEnemy(const GameWorld& world, const UnitRecord& unit) {
	const master::Monster& monster = world.monsters.at(unit.monster);
	const UnitOverride over = unit.over.value_or(UnitOverride());
	// A negative value means that nothing is overridden, while 0 is a real value: with a usual 50,
	// an own 0 gives 0 and an own -1 gives 50.
	const auto either = [](int own, int usual) { return own >= 0 ? own : usual; };
	EnemyUnit enemy = Enemy(monster.element, either(over.hp, monster.enemyHp.At(unit.level)),
		either(over.attack, monster.enemyAttack.At(unit.level)), either(over.defence, monster.enemyDefence),
		either(over.turns, monster.attackInterval));
	enemy.monsterId = monster.id;
	enemy.actsAtOnce = over.atOnce;
	enemy.attributeId = unit.attribute;
	if (unit.next) enemy.secondForm = std::make_shared<const EnemyUnit>(ToEnemy(world, *unit.next));
	return enemy;
}

// What the team can do because of who is in it, the helper among them.
void AddTeamSkills(const GameWorld& world, BattleSetup& setup) {
	std::vector<const master::Monster*> team;
	for (const auto& member : setup.team)
		if (member) team.push_back(&world.monsters.at(member->monsterId));
	if (setup.helper) team.push_back(&world.monsters.at(setup.helper->monsterId));
	// Callers copy a setup and change its team or helper, so what was found for the earlier team
	// has to go before the search.
	setup.partySkills.clear();
	for (const auto& [id, skill] : ReadTable<master::TeamSkill>(*world.tables.teamSkills))
		if (const auto members = skill.FindMembers(team))
			setup.partySkills.emplace_back(id, int(members->size()), *members);
	// Unlike the party skills, these are not matched with the team here. The setup receives them
	// together with the monsters they ask for.
	setup.combineSkills.clear();
	for (const auto& [id, skill] : ReadTable<master::CombineSkill>(*world.tables.combineSkills))
		if (skill.kind == "Listed")
			for (const int made : skill.skills)
				setup.combineSkills.emplace_back(made, skill.leastCardLevel, skill.monsters);
}

} // namespace

Traveller::Traveller(int seed, int daysLater)
	: service({.data = folder.path, .world = ResourceFolder() / "data", .seed = unsigned(seed)}, clock),
	  random(std::uint32_t(seed)) {
	// Lent cards become records under their own ids, so CardOf can find them in a team just like
	// owned ones.
	for (const auto& [id, card] : World().lentCards) {
		CardRecord& one = lent.emplace_back();
		one.uid = id;
		one.monster = card.monster;
		one.level = card.level;
		one.skill = card.skill;
	}
	// The clock is set before the first request, so the account begins on the later day and the
	// report counts days from there.
	clock.now += daysLater * dayLength;
	born = clock.now;
	request::VerifyAccount verify;
	verify.action = "Guest";
	verify.account = "traveller";
	verify.secret = "s";
	if (const auto verified = Ask(verify); verified.data) {
		uid = verified.data->uid;
		token = verified.data->token;
	}
	team = Ask(request::NewLogin()).teams.value_or(Teams{{{}}}).decks[0];
}

template <class Request> typename Request::Answer Traveller::Ask(const Request& request) {
	std::string path(Request::endPoint.path);
	if constexpr (requires { request.Path(); }) path = request.Path();
	Parameters given;
	for (auto& [name, value] : ToParams(request)) given[name] = value;
	// Until the account is verified there is no token, so that first request goes out without
	// credentials.
	if (!token.empty()) given.insert({{"uid", uid}, {"token", token}});
	// An answer that cannot be parsed is read as an empty object, so the caller sees missing
	// fields and not an exception from here.
	const Json answer = ParseJson(service.Answer(path, given)).value_or(Json::object());
	auto read = FromJson<typename Request::Answer>(answer);
	Learn(read);
	return read;
}

void Traveller::Learn(const BaseJson& answer) {
	if (answer.user) user = *answer.user;
	// An answer without cards leaves the known ones as they are. One with cards is taken as the
	// full list and replaces them.
	if (!answer.cards) return;
	cards.clear();
	for (const std::string& line : *answer.cards) ReadLine(line, cards.emplace_back());
}

void Traveller::Sleep(int stamina) {
	while (user.stamina < stamina) {
		// Waits 300 seconds for each missing point: with 3 of 10 that is 7 * 300 = 2100 seconds.
		// The login then fetches the new stamina, without which the loop could not end. It also
		// would not end for an amount the player can never reach.
		clock.now += 300 * std::max(stamina - user.stamina, 1);
		Ask(request::NewLogin());
		Ask(request::FriendAcceptAll());
	}
}

void Traveller::WaitADay() {
	// At 2.4 days the clock moves to 3, and at exactly 3 it moves to 4.
	clock.now = (std::floor(clock.now / dayLength) + 1) * dayLength; // the whole next one lies before him
	Ask(request::NewLogin());
}

std::vector<master::Floor> Traveller::OpenFloors() const {
	auto floors = World().SeenFloors(cleared);
	std::erase_if(floors, [](const master::Floor& floor) { return !floor.unlocked; });
	return floors;
}

// The parameter hides the member uid, which is the account's. Empty places hold 0 and must be
// skipped before calling, as 0 is looked up like any other number.
const CardRecord& Traveller::CardOf(int uid) const {
	const auto found = std::ranges::find(cards, uid, &CardRecord::uid);
	if (found != cards.end()) return *found;
	const auto borrowed = std::ranges::find(lent, uid, &CardRecord::uid);
	if (borrowed == lent.end()) throw std::runtime_error("no card " + std::to_string(uid));
	return *borrowed;
}

int Traveller::AttackOf(const CardRecord& card) const {
	const master::Monster& monster = MonsterOf(card);
	return monster.StatAt(monster.attack, card.level, card.boost);
}

int Traveller::CostOf(const Team& uids) const {
	int cost = 0;
	for (const int uid : uids) cost += uid ? MonsterOf(CardOf(uid)).cost : 0;
	return cost;
}

// Battles

BattleSetup Traveller::Prepare(
	const master::Floor& floor, const Team& uids, const std::optional<FriendRecord>& helper) const {
	// Needs nothing from the service, so a setup can be built and fought as often as wanted
	// without costing stamina.
	BattleSetup setup;
	// An empty place stays in the team as an empty entry, so the others keep their positions.
	for (const int uid : uids)
		uid != 0 ? setup.team.emplace_back(ToMember(World(), CardOf(uid))) : setup.team.emplace_back();
	if (helper) {
		setup.helper = ToMember(World(), helper->leader);
		// A helper of kind 1 fights along, but his leader skill does not count.
		setup.helperLeads = helper->kind != 1;
	}
	// Has to follow both the team and the helper, since it reads who is there.
	AddTeamSkills(World(), setup);
	setup.turnLimit = floor.turnLimit;
	setup.continueForbidden = floor.endRule != 0;
	for (const WavePlan& wave : World().waves.at(floor.id)) {
		auto& units = setup.waves.emplace_back();
		for (const EnemyPlan& enemy : wave) units.push_back(ToEnemy(World(), enemy.unit));
	}
	return setup;
}

// Teams

std::vector<Traveller::Team> Traveller::FindTeams(int costLimit) const {
	std::vector<const CardRecord*> fighters;
	for (const CardRecord& card : cards)
		if (MonsterOf(card).racialType != 9) fighters.push_back(&card);
	// Strongest first, because gather takes cards in this order. Equal ones keep their order from
	// the card list.
	std::ranges::stable_sort(
		fighters, std::greater(), [this](const CardRecord* card) { return AttackOf(*card); });

	// Fills a team around the leader in two passes: first with cards that fit the wish, then with
	// whatever else is affordable.
	const auto gather = [&](const CardRecord& leader, auto&& isWanted) {
		Team chosen{leader.uid};
		int cost = MonsterOf(leader).cost;
		for (const bool wanted : {true, false})
			for (const CardRecord* card : fighters) {
				// Keeps 3 points of cost back for each place that would still be free after this
				// card. With a limit of 40 and a leader of 12, the second card may cost 40 - 12 -
				// 3 * 3 = 19.
				const int room = costLimit - cost - 3 * (4 - int(chosen.size()));
				const int price = MonsterOf(*card).cost;
				// The wish comes last on purpose of order: the rule for mixed elements notes an
				// element when asked, and a card that is too dear must not use its element up.
				if (chosen.size() == 5 || price > room || isWanted(MonsterOf(*card)) != wanted) continue;
				if (std::ranges::count(chosen, card->uid)) continue;
				chosen.push_back(card->uid);
				cost += price;
			}
		chosen.resize(5);
		return chosen;
	};
	std::vector<Team> teams;
	std::set<int> leaders;
	for (const CardRecord* leader : fighters) {
		const master::Monster& monster = MonsterOf(*leader);
		// At most six leader skills are tried, each with the strongest card that bears it.
		if (leaders.size() >= 6 || !leaders.insert(monster.leaderSkillId).second || monster.cost > costLimit)
			continue;
		teams.push_back(gather(*leader, [&](const auto& other) { return other.element == monster.element; }));
		teams.push_back(
			gather(*leader, [&](const auto& other) { return other.racialType == monster.racialType; }));
		// The leader's own element is in from the start, so the first pass looks for four others.
		std::set<int> elements{monster.element};
		teams.push_back(
			gather(*leader, [&](const auto& other) { return elements.insert(other.element).second; }));
	}
	std::erase_if(teams, [&](const Team& uids) { return CostOf(uids) > costLimit; });
	return teams;
}

float Traveller::Rate(const BattleSetup& setup) const {
	float rating = 0;
	// The same two seeds serve each candidate, so teams are compared under equal luck. A win with
	// 0.5 as its lowest in 20 turns gives 2 + 0.5 - 0.2 = 2.3, while a loss after 3 waves gives
	// 0.3.
	for (int seed = 1; seed <= 2; ++seed) {
		const FightResult outcome = FightAsAverage(setup, seed + 1000);
		rating +=
			outcome.cleared ? 2 + outcome.lowest - float(outcome.turns) / 100 : float(outcome.waves) / 10;
	}
	return rating;
}

Traveller::Team Traveller::ChooseTeam(const master::Floor& floor, const BattleSetup& example) {
	// The present team stays the answer if no candidate can be found.
	Team best = team;
	float most = -1;
	// A floor without a limit of its own has 0 here. Otherwise the smaller counts: 30 on the floor
	// and 50 for the player make 30.
	const int limit = floor.costLimit > 0 ? std::min(floor.costLimit, user.cost) : user.cost;
	for (const Team& candidate : FindTeams(limit)) {
		BattleSetup setup = example;
		setup.team.clear();
		for (const int uid : candidate)
			uid != 0 ? setup.team.emplace_back(ToMember(World(), CardOf(uid))) : setup.team.emplace_back();
		// The example brings waves and helper along, but also the skills of its own team, which
		// must be worked out again for the candidate.
		AddTeamSkills(World(), setup);
		if (const float rating = Rate(setup); rating > most) {
			most = rating;
			best = candidate;
		}
	}
	return best;
}

// Floors

bool Traveller::Play(const master::Floor& floor, const Team& uids, const std::optional<FriendRecord>& helper,
	const FightResult& outcome) {
	// The outcome is already decided by the caller, and what follows only tells the service about
	// it in the order it happened: enter, revive, then fail or clear.
	Sleep(floor.stamina);
	request::FloorEnter enter;
	enter.floor = floor.id;
	enter.cards = uids;
	enter.helper = helper ? helper->uid : 0;
	const FloorEnter entered = Ask(enter);
	if (!entered.data) throw std::runtime_error(std::to_string(floor.id) + ": " + entered.error);
	for (int i = 0; i < outcome.revivals; ++i) Ask(request::FloorRetry{.label = entered.data->label});
	if (!outcome.cleared) {
		Ask(request::FloorFail{.label = entered.data->label});
		return false;
	}
	request::FloorClear clear;
	clear.floor = floor.id;
	clear.index = int(entered.data->waves.size());
	clear.label = entered.data->label;
	// Ask updates the coins along with the answer, so the old amount is noted first. The
	// difference is what Farm later weighs against the stamina.
	const int before = user.coins;
	const FloorClear answer = Ask(clear);
	cleared.insert(floor.id);
	earned[floor.id] = user.coins - before;
	return answer.code == 1;
}

// The hardest single strike that waits there, as a share of the team's hit points. A slow player meets it,
// however seldom others do.
static float HardestStrike(const BattleSetup& setup) {
	// The helper's hit points count as well, and later forms of an enemy are looked at along with
	// the first. A strike of 300 against 1200 points gives 0.25.
	float hp = setup.helper ? setup.helper->hp : 0, attack = 0;
	for (const auto& member : setup.team) hp += member ? member->hp : 0;
	for (const auto& wave : setup.waves)
		for (const EnemyUnit& enemy : wave)
			for (const EnemyUnit* form = &enemy; form; form = form->secondForm.get())
				attack = std::max(attack, form->attack);
	return attack / hp;
}

// A middling one of those who offer themselves. Others come while he is away.
std::optional<FriendRecord> Traveller::FindHelper(const master::Floor& floor) {
	auto helpers = Ask(request::FloorHelpers{floor.id}).data->helpers;
	if (helpers.empty()) return {};
	std::ranges::stable_sort(helpers, {}, [this](const FriendRecord& one) { return AttackOf(one.leader); });
	// Of three this is the middle one, and of four the stronger of the two in the middle.
	return helpers[helpers.size() / 2];
}

FloorReport Traveller::Visit(const master::Floor& floor, int battles) {
	Sleep(floor.stamina);
	MakeRoom();
	std::optional<FriendRecord> helper = FindHelper(floor);

	// The day counts from 1: 90000 seconds after the start it is 90000 / 86400 + 1 = 2. The floor
	// is taken from the world, so the report does not depend on how long the parameter lives.
	FloorReport report{.floor = &World().floors.at(floor.id), .day = int(clock.now - born) / 86400 + 1};
	report.playerLevel = user.level;
	report.coins = user.coins;
	report.diamonds = user.diamonds;
	const Team borrowed = master::LentTeam(World().lentCards, floor.id);
	// The team is held in the member fighting and only referred to here. Treasures reads that
	// member, so cards in use are not eaten or sold between tries, even after the team changes.
	Team& chosen = fighting = borrowed.empty() ? team : borrowed;
	if (floor.costLimit > 0 && CostOf(chosen) > floor.costLimit)
		chosen = ChooseTeam(floor, Prepare(floor, team, helper));

	constexpr int mostTries = 10;
	// Revivals spend what lies above 10 diamonds, two at most: 11 allow one, 12 or more allow two.
	// The tries in the report are set on a win, so 0 afterwards means that all ten failed.
	for (int attempt = 1; attempt <= mostTries; ++attempt) {
		// The third time he would rather pay than lose.
		const int revivals = attempt >= 3 ? std::clamp(user.diamonds - 10, 0, 2) : 0;
		const FightResult outcome =
			FightAsAverage(Prepare(floor, chosen, helper), random.Range(1, 100000), revivals);
		if (Play(floor, chosen, helper, outcome)) {
			report.tries = attempt;
			break;
		}
		// After the first defeat he just tries again with a new helper. From the second on he
		// farms and grows three times before it.
		for (int run = 0; attempt > 1 && run < 3; ++run) {
			Farm();
			Grow();
		}
		helper = FindHelper(floor);
		if (borrowed.empty()) chosen = ChooseTeam(floor, Prepare(floor, chosen, helper));
	}
	// Nobody could go on; but what comes after it is to be seen, too.
	if (report.tries == 0) Play(floor, chosen, helper, {.cleared = true});
	const BattleSetup setup = Prepare(floor, chosen, helper);
	for (const int uid : chosen) report.cardLevel = std::max(report.cardLevel, uid ? CardOf(uid).level : 0);
	// These fights measure the floor and are not reported to the service. The blow is averaged
	// over all of them, turns and lowest over the victories alone.
	for (; report.battles < battles; ++report.battles) {
		// Without the helper the team skills have to be found again, as he may have been the one
		// who completed them. The copy leaves the common setup as it was.
		BattleSetup own = setup;
		own.helper.reset();
		AddTeamSkills(World(), own);
		report.alone += FightAsAverage(own, random.Range(1, 100000), 0, Careful).cleared;
		const FightResult outcome = FightAsAverage(setup, random.Range(1, 100000));
		report.blow += outcome.blow / float(battles);
		if (!outcome.cleared) continue;
		++report.victories;
		report.turns += float(outcome.turns);
		report.lowest += outcome.lowest;
	}
	report.blow = std::max(report.blow, HardestStrike(setup));
	// The divisor is at least 1, so a floor that was not won once gives 0 and no division by zero.
	report.turns /= float(std::max(report.victories, 1));
	report.lowest /= float(std::max(report.victories, 1));
	// The farther he comes, the more he has to grow before the next floor.
	constexpr std::array runs{1, 1, 2, 3, 4, 5, 5, 6, 1};
	// The area is the index, so it must lie between 0 and 8. Area 3 brings three rounds, area 8
	// one.
	for (int run = 0; run < runs[World().stages.at(floor.stage).area]; ++run) {
		Farm();
		Grow();
	}
	return report;
}

// Between two floors he plays one again that he knows: where he finds what his team lacks, else where he has
// earned most.
void Traveller::Farm() {
	// Capped by the most he can hold, since Sleep would not return for more.
	Sleep(std::min(user.staminaMax, 40)); // the fair may close while he waits
	auto known = OpenFloors();
	std::erase_if(known,
		[this](const master::Floor& floor) { return !cleared.contains(floor.id) || !IsOpenForLong(floor); });
	if (known.empty()) return;
	const int home = FindHome(Wanted());
	// Coins are weighed by stamina: 600 for 10 beat 700 for 14, as 60 is more than 50.
	const auto best = std::ranges::max_element(
		known, {}, [this](const master::Floor& floor) { return earned[floor.id] / floor.stamina; });
	MakeRoom();
	// The fight is not simulated but taken as won, since he has cleared the floor before.
	Play(home != 0 ? World().floors.at(home) : *best, team, {}, {.cleared = true});
}

// What his team lacks: kinds that the fully grown need to evolve, and buns, if he can pay for the meal.
std::vector<int> Traveller::Wanted() const {
	constexpr int mealSize = 5;
	std::vector<int> wanted;
	int highest = 0;
	for (const int uid : team) {
		if (uid == 0) continue;
		const CardRecord& card = CardOf(uid);
		highest = std::max(highest, card.level);
		if (card.level < MonsterOf(card).maxLevel) continue;
		for (const int kind : GatherMaterials(card).missing) wanted.push_back(kind);
	}
	// The order matters, because FindHome takes the first kind with a home in reach: materials for
	// evolving come before buns. With a price of 100 he needs 500 coins before he looks for buns.
	if (user.coins >= mealSize * master::Monster::MergePrice(highest))
		wanted.insert(wanted.end(), {130, 129, 128, 127, 126, 70, 69, 68, 67, 66});
	return wanted;
}

// Where the game sends who looks for the first of them that lives on a floor he knows; 0: for none.
int Traveller::FindHome(const std::vector<int>& monsters) const {
	const auto homes = ReadTable<master::Home>(*World().tables.homes);
	for (const int monster : monsters)
		for (const int floor : homes.at(monster).floors)
			if (cleared.contains(floor) && IsOpenForLong(World().floors.at(floor))) return floor;
	return 0;
}

// Cards

void Traveller::Grow() {
	// The draw comes first to supply materials and food. Evolving is tried again after the meal,
	// as a card may just have reached the level it needs.
	Draw();
	Evolve();
	PowerUp();
	Evolve();
	if (++growths % 6 == 0) ChangeTeam();
}

// To the strongest he has, against what he has beaten last.
void Traveller::ChangeTeam() {
	const master::Floor& last = World().floors.at(World().Frontier(cleared).id);
	// The empty floor sets no limit on cost beyond the player's own.
	team = ChooseTeam({}, Prepare(last, team, {}));
	request::TeamSave save{.decks = team};
	// The team stands first in the request, and the remaining places are filled with 0.
	save.decks.resize(25);
	Agree(save);
}

// What the game would never let him ask for must not pass as done.
template <class Request> void Traveller::Agree(const Request& request) {
	const auto answer = Ask(request);
	if (answer.code != ResultCode::Success) throw std::runtime_error(answer.error);
}

// Those that he would rather keep: his strongest, and some of each kind of material.
std::set<int> Traveller::Treasures() const {
	// Both teams are kept, since during a visit he may fight with another one than he has saved.
	std::set<int> kept(team.begin(), team.end());
	kept.insert(fighting.begin(), fighting.end());
	kept.erase(0); // a free place
	std::map<int, int> counts;
	std::vector<const CardRecord*> fighters;
	for (const CardRecord& card : cards) {
		const master::Monster& monster = MonsterOf(card);
		if (monster.racialType != 9)
			fighters.push_back(&card);
		else if (monster.typeMark == 20 && ++counts[monster.id] <= 4)
			kept.insert(card.uid);
	}
	// Stars count first and experience second, so the first card of each monster in this order is
	// the best copy. The loop below keeps that one alone, until 90 cards are kept.
	const auto promise = [this](const CardRecord* card) {
		return std::pair(MonsterOf(*card).rarity, card->exp);
	};
	std::ranges::stable_sort(fighters, std::greater(), promise);
	for (const CardRecord* card : fighters)
		if (counts[card->monster]++ == 0 && kept.size() < 90) kept.insert(card->uid);
	return kept;
}

// Who may join his team one day.
std::vector<int> Traveller::Reserves(const std::set<int>& kept) const {
	constexpr int leastStars = 4;
	std::vector<int> reserves;
	for (const CardRecord& card : cards) {
		const master::Monster& monster = MonsterOf(card);
		if (kept.contains(card.uid) && monster.rarity >= leastStars && monster.racialType != 9)
			reserves.push_back(card.uid);
	}
	return reserves;
}

void Traveller::PowerUp() {
	// Worked out once for all rounds, which holds because only cards outside this set are eaten.
	const std::set<int> kept = Treasures();
	const auto isFood = [&](const CardRecord& card) {
		return !kept.contains(card.uid) && MonsterOf(card).typeMark != 24;
	};
	for (int round = 0; round < 12; ++round) {
		// The lowest level among those that can still grow, or 0 if there is none. Of equals the
		// first is taken.
		const auto weakestOf = [&](const auto& uids) {
			int weakest = 0;
			for (const int uid : uids) {
				if (uid == 0 || CardOf(uid).level >= MonsterOf(CardOf(uid)).maxLevel) continue;
				if (weakest == 0 || CardOf(uid).level < CardOf(weakest).level) weakest = uid;
			}
			return weakest;
		};
		int weakest = weakestOf(team);
		if (weakest == 0) weakest = weakestOf(Reserves(kept)); // his team is fully grown
		if (weakest == 0) return;
		// Collected anew in each round, because the merge at its end renews the cards and these
		// pointers with them.
		std::vector<const CardRecord*> food;
		for (const CardRecord& card : cards)
			if (isFood(card)) food.push_back(&card);
		const master::Monster& eater = MonsterOf(CardOf(weakest));
		std::ranges::stable_sort(food, std::greater(), [&](const CardRecord* card) {
			const master::Monster& monster = MonsterOf(*card);
			return float(monster.mergeExp.At(card->level)) * monster.MergeBonus(eater);
		});
		if (food.size() > 5) food.resize(5);
		// The price is due for each piece of food: at 100 apiece and with 250 coins, three are cut
		// down to two, and the least nourishing goes first.
		const int price = master::Monster::MergePrice(CardOf(weakest).level);
		while (!food.empty() && int(food.size()) * price > user.coins) food.pop_back();
		if (food.empty()) return;
		request::CardMerge merge;
		merge.card = weakest;
		for (const CardRecord* card : food) merge.materials.push_back(card->uid);
		Agree(merge);
	}
}

Traveller::Materials Traveller::GatherMaterials(const CardRecord& base) const {
	Materials found;
	for (const int kind : MonsterOf(base).materials) {
		const auto card = std::ranges::find_if(cards, [&](const CardRecord& one) {
			// A card serves for one material only. If the same kind is asked for twice and he owns
			// one, it is listed once as owned and once as missing.
			return one.monster == kind && !std::ranges::count(found.owned, one.uid);
		});
		if (card == cards.end())
			found.missing.push_back(kind);
		else
			found.owned.push_back(card->uid);
	}
	return found;
}

void Traveller::Evolve() {
	for (const int uid : Team(team)) {
		if (uid == 0) continue;
		const CardRecord& card = CardOf(uid);
		const master::Monster& monster = MonsterOf(card);
		const Materials materials = GatherMaterials(card);
		// Two thirds of the highest level are enough, rounded down: with 50 that is level 33.
		if (monster.evolvesInto == 0 || card.level < monster.maxLevel * 2 / 3 || !materials.missing.empty() ||
			user.coins < monster.EvolvePrice())
			continue;
		request::CardEvolve evolve;
		evolve.card = uid;
		evolve.materials = materials.owned;
		Agree(evolve);
	}
	// An evolved monster may cost more than the old one, which can lift the team above what the
	// player may lead.
	if (CostOf(team) > user.cost) ChangeTeam();
}

void Traveller::Draw() {
	MakeRoom();
	for (int i = 0; i < 5 && user.friendPoints >= master::pointsForDraw; ++i) Ask(request::LuckyDraw{});
	constexpr int reserve = 15;
	// Starts at 20 diamonds or more and looks again before each draw, so 15 are left over if a
	// draw takes 5.
	for (int i = 0; i < 3 && user.diamonds >= reserve + 5; ++i) Ask(request::LuckyDraw{.kind = "paid"});
}

void Traveller::MakeRoom() {
	// Acts before the box is full: with 50 places, from 35 cards on.
	if (int(cards.size()) < user.box - 15) return;
	if (user.box < master::largestCardBox && user.diamonds > 5) Ask(request::BoxExpand{.count = 1});
	PowerUp(); // rather than sell them
	if (int(cards.size()) < user.box - 15) return;
	const std::set<int> kept = Treasures();
	request::CardSell sell;
	for (const CardRecord& card : cards)
		if (!kept.contains(card.uid)) sell.cards.push_back(card.uid);
	// One request sells at most 30, and the rest waits for the next call.
	if (sell.cards.size() > 30) sell.cards.resize(30);
	if (!sell.cards.empty()) Agree(sell);
}

bool Traveller::IsOpenForLong(const master::Floor& floor) const {
	const master::Stage& stage = World().stages.at(floor.stage);
	constexpr int hours = 14 * 3600;
	// Tests two moments, now and 14 hours on. A stage that closes in ten hours is refused, though
	// it is open at present.
	return World().IsEventOpen(stage, int(clock.now)) && World().IsEventOpen(stage, int(clock.now) + hours);
}
