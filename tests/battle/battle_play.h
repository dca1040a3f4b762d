/*
 * Runs battles without a screen, for tests that need moves and outcomes. Setups are built from
 * small cards and units. Play hands its clock and its player to a battle, starts it and moves time
 * in fixed steps, while the player keeps what the battle reports. RandomWalk and GoodWalk find a
 * path over the board, Play drags a gem along it, and Outcome turns the end into a text that can
 * be compared with another battle's.
 */
#pragma once

#include "game/battle/rules/battle.h"

#include <algorithm>
#include <functional>
#include <memory>

// RunUntil counts its two minutes as 120 * 35 of these steps, so both numbers must change
// together.
inline constexpr float frameTime = 1 / 35.f;

// Five members with the default 200 hit points make a team of 1000, the number that tests compare
// with.
inline MemberCard Member(int element, float attack = 100, float hp = 200, float recovery = 20) {
	MemberCard card;
	card.monsterId = 10 + element;
	card.element = element;
	card.type = element;
	card.hp = hp;
	card.attack = attack;
	card.recovery = recovery;
	card.activeSkill = {.id = 0, .baseTurns = 5, .minTurns = 5};
	return card;
}

// The coins are the same for any enemy: the six of TestFloor bring 60.
inline EnemyUnit Enemy(int element, float hp, float attack, float defence, int interval) {
	EnemyUnit unit;
	unit.monsterId = 100 + element;
	unit.element = element;
	unit.maxHp = hp;
	unit.attack = attack;
	unit.defence = defence;
	unit.attackInterval = interval;
	unit.coins = 10;
	unit.width = 2;
	return unit;
}

// Five members of five elements against three waves.
inline BattleSetup TestFloor() {
	BattleSetup setup;
	for (int element = 1; element <= 5; ++element) setup.team.push_back(Member(element));
	setup.waves = {
		{Enemy(1, 300, 60, 0, 3), Enemy(2, 300, 60, 0, 2)},
		{Enemy(3, 450, 80, 10, 2), Enemy(4, 450, 80, 10, 2), Enemy(5, 450, 80, 10, 3)},
		{Enemy(2, 2500, 180, 40, 2)},
	};
	setup.waves[2][0].width = 3;
	setup.seed = 1;
	return setup;
}

// Keeps what the battle gives it, and goes on for free as often as it is told to.
class TestPlayer : public BattlePlayer {
public:
	void KeepBattleRecord(const std::string& text) override {
		record = text;
		++records;
	}
	void KeepProgressText(const std::string& text) override { progress = text; }
	void SetWaveIndex(int wave) override { waveIndex = wave; }
	// The offer stays until a test resets it, and as long as it is there WaitForPlayer returns at
	// once.
	void OfferContinue(ContinueOffer value) override { offer = value; }
	void PayForContinue() override { ++payments; }
	void LeaveBattle(const BattleResult& value) override { result = value; }

	std::string record, progress;
	int records = 0, waveIndex = -1, payments = 0;
	std::optional<ContinueOffer> offer;
	std::optional<BattleResult> result;
};

// A battle with a clock that is advanced by hand.
class Play {
public:
	explicit Play(BattleSetup setup, BattleObserver* watcher = nullptr)
		: battle(std::make_unique<Battle>(clock, std::move(setup), player, watcher ? *watcher : nobody)) {
		// The battle starts within the constructor, so a setup that it refuses throws from here.
		battle->Start();
	}

	void Step() { clock.Advance(frameTime); }
	void Run(float seconds) {
		// Rounds up to whole steps: 0.1 seconds take 4 of them, about 0.114 seconds.
		for (float time = 0; time < seconds; time += frameTime) Step();
	}
	// False if it doesn't happen within two minutes of the battle's clock.
	bool RunUntil(const std::function<bool()>& happens) {
		// The condition is asked before the first step, so no time passes if it holds already.
		for (int i = 0; i < 120 * 35 && !happens(); ++i) Step();
		return happens();
	}
	bool IsMyTurn() const { return battle->stage.IsInputFree() && battle->state.phase == Phase::Running; }
	// Until the player may move, or has something to answer, or has left.
	bool WaitForPlayer() {
		// An offer or a result also gives true. Who wants to move must ask IsMyTurn as well.
		return RunUntil([this] { return IsMyTurn() || player.offer || player.result; });
	}

	void Drag(const std::vector<int>& cells) {
		// The path needs at least one cell. Cells count row by row, six to a row: 8 is column 2,
		// row 1.
		battle->board.PickGem(cells.front());
		for (std::size_t i = 1; i < cells.size(); ++i) battle->board.EnterCell(cells[i] % 6, cells[i] / 6);
		battle->board.ReleaseDrag();
	}

	// Declared before the battle, which is built with them and so must be destroyed first.
	Scheduler clock;
	TestPlayer player;
	BattleObserver nobody;
	std::unique_ptr<Battle> battle;
};

inline std::vector<int> RandomWalk(Random& random, int steps) {
	std::vector<int> cells{random.Range(0, 30)};
	while (static_cast<int>(cells.size()) <= steps) {
		const int cell = cells.back();
		const int column = std::clamp(cell % 6 + random.Range(-1, 2), 0, 5);
		const int row = std::clamp(cell / 6 + random.Range(-1, 2), 0, 4);
		// Where the clamp or a zero step leads back to the same cell, the step is drawn again.
		// Twelve steps thus give 13 cells, each touching the last, if only at a corner.
		if (row * 6 + column != cell) cells.push_back(row * 6 + column);
	}
	return cells;
}

// The walk that clears the most, of as many as are tried.
inline std::vector<int> GoodWalk(const PuzzleBoard& board, Random& random, int tries) {
	const auto countCleared = [](const std::vector<int>& kinds) {
		std::array<bool, 30> cleared{};
		const auto look = [&](int first, int step) {
			if (kinds[first] != kinds[first + step] || kinds[first] != kinds[first + 2 * step]) return;
			for (int i = 0; i < 3; ++i) cleared[first + i * step] = true;
		};
		for (int cell = 0; cell < 30; ++cell) {
			if (cell % 6 < 4) look(cell, 1);
			if (cell / 6 < 3) look(cell, 6);
		}
		return std::ranges::count(cleared, true);
	};
	std::vector<int> best;
	// Below zero, so that the first walk is taken even if it clears nothing: Drag can't do with an
	// empty one.
	std::ptrdiff_t most = -1;
	for (int i = 0; i < tries; ++i) {
		const auto walk = RandomWalk(random, 12);
		std::vector<int> kinds;
		for (const auto* gem : board.gems) kinds.push_back(gem->kind);
		for (std::size_t k = 1; k < walk.size(); ++k) std::swap(kinds[walk[k - 1]], kinds[walk[k]]);
		const auto cleared = countCleared(kinds);
		if (cleared <= most) continue;
		most = cleared;
		best = walk;
	}
	return best;
}

// How a battle has ended, in every number that the player might notice.
inline std::string Outcome(const Play& play) {
	const auto& battle = *play.battle;
	// A battle without a result counts as down too, such as one that waits at an offer.
	std::string text = play.player.result && play.player.result->cleared ? "cleared" : "down";
	const auto& tallies = battle.state.tallies;
	for (const int number : {battle.rules.waveIndex, battle.rules.coinTotal, battle.rules.dropCount,
			 tallies.damage, tallies.hurt, tallies.healed, tallies.hitCount, tallies.hits.highest,
			 tallies.wavesFinished, tallies.enemiesDefeated}) {
		text += " " + std::to_string(number);
	}
	text += " hp " + std::to_string(battle.team.hp) + " gems ";
	for (const auto* gem : battle.board.gems) text += std::to_string(gem->kind * gem->level);
	return text;
}
