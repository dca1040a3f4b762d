/*
 * Whole battles are played on floors drawn from a seed, with random actions, to find combinations
 * of rules that stall, leak holds or give impossible numbers. RandomFloor builds the setup,
 * ActAtRandom plays the turns, and FindFault checks the state after every step, while Mirror
 * compares what observers were told with what the battle holds. The second test plays a floor
 * once, collects its records on the way and resumes from them, expecting the same outcome. Both
 * depend on repeatable draws: an added or reordered draw changes the floors that the seeds stand
 * for.
 */
#include "game/battle/rules/enemy_attribute.h"
#include "game/battle/rules/skill.h"
#include "tests/battle/battle_play.h"

#include <gtest/gtest.h>

namespace {

// One that there is; now and then none.
int RandomRule(Random& random, int end, bool (*exists)(int)) {
	// The end is left out of the range. Drawing 0 stops the loop at once and means no rule, so 0
	// is never passed to exists.
	int id = random.Range(0, end);
	while (id != 0 && !exists(id)) id = random.Range(0, end);
	return id;
}

int RandomSkill(Random& random) { return RandomRule(random, 436, ActiveSkill::Exists); }

// Often one of those who hide, come back and bring others back, or who act as they appear.
int RandomAttribute(Random& random) {
	constexpr std::array lively{4, 5, 39, 59, 81, 112};
	const int choice = random.Range(0, 3);
	// A third of the enemies get no attribute, a third any id from 1 to 185, and a third one of
	// the lively ones.
	return choice == 0 ? 0 : choice == 1 ? random.Range(1, 186) : lively[random.Range(0, 6)];
}

EnemyUnit RandomEnemy(Random& random, bool mayChange) {
	auto unit = Enemy(random.Range(0, 6), random.Range(1.f, 3000.f), random.Range(0.f, 250.f),
		random.Range(0.f, 80.f), random.Range(1, 6));
	unit.attributeId = RandomAttribute(random);
	unit.actsAtOnce = random.Range(0, 2) == 0;
	unit.width = random.Range(1.f, 4.f);
	unit.drop = {.kind = random.Range(0, 5), .item = random.Range(0, 3), .amount = 5};
	// The second form is drawn with mayChange false, which ends the recursion after one level.
	if (mayChange && random.Range(0, 6) == 0) {
		unit.secondForm = std::make_shared<EnemyUnit>(RandomEnemy(random, false));
	}
	return unit;
}

MemberCard RandomMember(Random& random) {
	auto card = Member(
		random.Range(1, 6), random.Range(1.f, 400.f), random.Range(1.f, 500.f), random.Range(0.f, 60.f));
	card.type = random.Range(1, 9);
	card.activeSkill = {.id = RandomSkill(random), .baseTurns = random.Range(0, 4)};
	card.leaderSkillId = RandomRule(random, 384, PassiveSkill2::Exists);
	if (random.Range(0, 8) == 0) {
		for (int i = 0; i < 3; ++i)
			card.skillSet.push_back({.id = RandomSkill(random), .baseTurns = random.Range(0, 4)});
	}
	return card;
}

BattleSetup RandomFloor(Random& random, int seed) {
	BattleSetup setup;
	setup.seed = seed;
	setup.team.push_back(RandomMember(random));
	for (int slot = 1; slot < 5; ++slot) {
		// A slot stays empty one time in five, so a team has between one and five members, and the
		// first is sure to be there.
		if (random.Range(0, 5) > 0) setup.team.push_back(RandomMember(random));
	}
	if (random.Range(0, 2) == 0) setup.helper = RandomMember(random);
	if (random.Range(0, 3) == 0) {
		setup.partySkills.push_back(
			{random.Range(1, 31), random.Range(0, 7), {setup.team.front()->monsterId}});
	}
	if (setup.team.size() > 1 && random.Range(0, 3) == 0) {
		setup.combineSkills.push_back({.skillId = RandomSkill(random),
			.monsterIds = {setup.team[0]->monsterId, setup.team[1]->monsterId}});
	}
	if (random.Range(0, 5) == 0) setup.turnLimit = random.Range(1, 12);
	for (int wave = random.Range(1, 4); wave > 0; --wave) {
		auto& units = setup.waves.emplace_back();
		for (int count = random.Range(1, 6); count > 0; --count) units.push_back(RandomEnemy(random, true));
	}
	// Over many floors every rule has its turn.
	setup.waves[0][0].attributeId = seed % 186;
	// Ids with gaps keep the random choice. Seed 440, for example, asks for attribute 68, skill 4
	// and leader skill 56, and 500 seeds go through each of the three ranges at least once.
	if (ActiveSkill::Exists(seed % 436)) setup.team.front()->activeSkill.id = seed % 436;
	if (PassiveSkill2::Exists(seed % 384)) setup.team.front()->leaderSkillId = seed % 384;
	if (seed % 3 == 0) {
		// Without a helper it is the first or the last member of the team, as the factor is 0 or
		// 1.
		auto& relieved =
			setup.helper ? setup.helper : setup.team[random.Range(0, 2) * (setup.team.size() - 1)];
		const auto relief = std::make_shared<MemberCard>(RandomMember(random));
		if (relieved) relieved->relief = relief;
		// Neither RandomSkill nor seed % 436 can give 436, so this skill appears only together
		// with a relief. It is set last and replaces whatever skill the card had.
		if (relieved) relieved->activeSkill.id = 436;
	}
	return setup;
}

// What a view knows that only watches.
class Mirror : public BattleObserver {
public:
	void InputChanged(bool free) override { inputIsFree = free; }
	void BoardRevealed(float) override { LookAtAll(); }
	void BoardRestored(float) override { LookAtAll(); }
	void RowsChanged(int) override { LookAtAll(); }
	void GemSwapped(const GemSwap& swap) override {
		Look(swap.dragged);
		Look(swap.crossed);
	}
	void GemsFalling(std::span<const GemFall> falls, float) override {
		for (const auto& fall : falls) Look(fall.gem);
	}
	void GemConverted(const GemChange& change) override { Look(change.gem); }
	void GemChanged(const PuzzleGem& gem) override { Look(gem); }
	void ShowEffect(const BattleEffect& effect) override {
		// An effect must be listed in effectNames exactly once; a missing or doubled name fails.
		EXPECT_EQ(std::ranges::count(effectNames, effect.name), 1) << effect.name;
	}

	// Only gems now on the board are compared, by cell, kind and level. What was noted for gems
	// that have left it doesn't matter.
	bool ShowsWhatIs() const {
		const auto isShown = [this](const PuzzleGem* gem) {
			return gems[gem->id] == std::array{gem->cell, gem->kind, gem->level};
		};
		return inputIsFree == battle->stage.IsInputFree() && std::ranges::all_of(battle->board.gems, isShown);
	}

	// Play takes the observer when it is built, so this can be set only afterwards, and it must be
	// set before ShowsWhatIs is called.
	const Battle* battle = nullptr;

private:
	void Look(const PuzzleGem& gem) { gems[gem.id] = {gem.cell, gem.kind, gem.level}; }
	void LookAtAll() {
		for (const auto* gem : battle->board.gems) Look(*gem);
	}

	// Indexed by gem id, which has to stay below 48. A gem nobody reported keeps its zeros and
	// can't match, because kinds start at 1.
	std::array<std::array<int, 3>, 48> gems{};
	bool inputIsFree = false;
};

// Whether all numbers are possible. Between turns nothing may be held any more.
std::string FindFault(const Play& play) {
	// Returns the first fault found, or an empty text if there is none.
	const auto& battle = *play.battle;
	const auto& rules = battle.rules;
	const auto& team = battle.team;
	if (battle.stage.lockCount < 0 || rules.busyCount < 0) return "given back too much";
	// Written as a negated range so that a value that is not a number is reported too, since every
	// comparison with it is false.
	if (!(team.hp >= 0 && team.hp <= team.maxHp)) return "team's hit points: " + std::to_string(team.hp);
	for (const auto* enemy : rules.enemies) {
		// Only the upper end is checked: a hit may take an enemy below zero.
		if (!(enemy->stats.hp <= enemy->stats.maxHp))
			return "enemy's hit points: " + std::to_string(enemy->stats.hp);
	}
	for (const auto& member : rules.members) {
		if (!(member->stats.attackTarget >= 0))
			return "attack: " + std::to_string(member->stats.attackTarget);
		if (member->stats.skillTurnsLeft < 0) return "charge below nothing";
	}
	for (const auto* gem : battle.board.gems) {
		if (gem->kind < 1 || gem->kind > 6 || gem->level < 1 || gem->level > 2) return "an impossible gem";
	}
	// During an action holds and shots are normal, so the checks below apply only when the player
	// may act and nothing is pending.
	if (!play.IsMyTurn() || battle.board.actionPending) return {};
	if (rules.busyCount != 0 || rules.teamShots != 0) return "a hold was leaked";
	for (auto* enemy : rules.enemies) {
		if (enemy->danger != rules.DangerFrom(*enemy)) return "a wrong warning";
	}
	return {};
}

void ActAtRandom(Play& play, Random& random) {
	auto& battle = *play.battle;
	auto& rules = battle.rules;
	if (random.Range(0, 3) == 0) {
		auto* enemy = rules.FindEnemyInSlot(random.Range(0, 5));
		if (enemy && enemy->IsActive()) rules.PressEnemy(*enemy);
	}
	auto& member = *rules.members[random.Range(0, static_cast<int>(rules.members.size()))];
	// This call also fills the member's list of partners, so it comes before UseSkill.
	const auto choice = member.ChooseCombineSkill() ? SkillChoice::Combined : SkillChoice::Own;
	// A skill that is used ends the action. If it is refused, or wasn't tried, the gems are
	// dragged instead.
	if (random.Range(0, 2) == 0 && member.UseSkill(choice, random.Range(0, 3))) return;
	play.Drag(GoodWalk(battle.board, random, random.Range(1, 40)));
}

} // namespace

// Whoever fights whom, a battle always comes to its end, and nothing holds it up.
TEST(Battle, RandomFloorsEnd) {
	for (int seed = 0; seed < 500; ++seed) {
		Random random(seed);
		Mirror mirror;
		Play play(RandomFloor(random, seed), &mirror);
		mirror.battle = play.battle.get();
		auto& rules = play.battle->rules;
		int idle = 0, actions = 0;
		while (!play.player.result) {
			play.Step();
			// While it isn't the player's turn the observer may lag behind; once it is, both must
			// agree.
			ASSERT_TRUE(mirror.ShowsWhatIs() || !play.IsMyTurn())
				<< "floor " << seed << ", action " << actions;
			const auto fault = FindFault(play);
			ASSERT_EQ(fault, "") << "floor " << seed << ", action " << actions;
			if (play.player.offer) {
				// The offer is taken out as it is read, so it is answered once. After three
				// continues the team retreats, which keeps a hopeless floor from going on by
				// paying.
				const auto offer = *std::exchange(play.player.offer, std::nullopt);
				if (offer == ContinueOffer::Payable && play.battle->state.tallies.continues < 3) {
					rules.OnContinuePaid();
				} else {
					rules.Retreat(0);
				}
				idle = 0;
			} else if (play.IsMyTurn()) {
				if (++actions > 200) break; // some can't be won by chance
				ActAtRandom(play, random);
				idle = 0;
			}
			// Counts the steps since the last offer or turn. 2100 of them without either mean that
			// the battle is stuck.
			ASSERT_LT(++idle, 60 * 35)
				<< "stuck on floor " << seed << ", action " << actions << ": " << play.battle->stage.lockCount
				<< " locks, " << rules.busyCount << " sequences, " << rules.enemies.size()
				<< " enemies in wave " << rules.waveIndex;
		}
	}
}

// The same floors, interrupted after any action. What each action is depends only on its number.
TEST(Battle, RandomFloorsGoOnFromEverySnapshot) {
	struct Interruption {
		std::string record, progress;
		int actions;
	};
	// A new wave makes an entrance, a resumed one doesn't.
	struct Entrance : BattleObserver {
		explicit Entrance(bool resumed) : resumed(resumed) {}
		// For a resumed battle the first wave leaves running false and uses up the flag; later
		// waves set it until their entrance is finished. Actions wait for that, so both runs act
		// at comparable moments.
		void WaveBuilt() override { running = !std::exchange(resumed, false); }
		void EntranceFinished() override { running = false; }
		bool resumed, running = false;
	};
	const auto finish = [](Play& play, const Entrance& entrance, int actions,
							std::vector<Interruption>* interruptions) {
		while (!play.player.result && !play.player.offer && actions < 60) {
			if (play.IsMyTurn() && !play.battle->board.actionPending && !entrance.running) {
				// The number is raised first: a run resumed after action 7 draws its next one from
				// seed 8, just as the whole run did.
				Random random(++actions);
				ActAtRandom(play, random);
			}
			play.Step();
			const auto phase = play.battle->state.phase;
			const bool teamIsDown = phase == Phase::TeamDown || phase == Phase::LimitReached;
			// Resumed runs pass no list and collect nothing. Moments with the team down or the
			// limit reached are left out as starting points.
			if (!interruptions || teamIsDown) continue;
			// One entry for each new record is enough; steps that leave it unchanged are skipped.
			if (!interruptions->empty() && interruptions->back().record == play.player.record) continue;
			interruptions->push_back({play.player.record, play.player.progress, actions});
		}
		return Outcome(play);
	};
	for (int seed = 0; seed < 100; ++seed) {
		Random random(seed);
		const auto setup = RandomFloor(random, seed);
		Entrance entrance(false);
		Play whole(setup, &entrance);
		std::vector<Interruption> interruptions;
		const auto expected = finish(whole, entrance, 0, &interruptions);
		for (const auto& [record, progress, actions] : interruptions) {
			auto resumed = setup;
			resumed.battleRecord = record;
			resumed.progressText = progress;
			Entrance none(true);
			Play play(resumed, &none);
			ASSERT_EQ(finish(play, none, actions, nullptr), expected)
				<< "floor " << seed << ", after action " << actions;
		}
	}
}
