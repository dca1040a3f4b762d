#pragma once

#include "game/battle/rules/enemy_attribute.h"
#include "game/battle/rules/skill.h"
#include "tests/battle/battle_play.h"

// An average player in a battle. He sees some moves in each turn and makes the one that looks best, and keeps
// the skills of his monsters for when they count.

// What a player sees in a move: groups of gems, and whether they are what the enemies ask for.
class MoveReader {
public:
	explicit MoveReader(const Battle& battle)
		: battle(battle), needsHearts(battle.team.hp < battle.team.maxHp * 0.45f) {
		for (const auto* enemy : battle.rules.enemies) {
			if (!enemy->IsActive() || !enemy->stats.attribute) continue;
			demands.push_back(enemy->stats.attribute->GetDemand());
			if (const int food = enemy->stats.attribute->GetBonds().food; food != Element::none)
				foods.push_back(food);
		}
	}

	std::vector<int> Choose(Random& random, int looks = 45) const {
		// A figure on the board shows him what to look for.
		for (const EnemyDemand& demand : demands) looks *= demand.cells.size() > 1 ? 12 : 1;
		std::vector<int> best;
		float most = -1000;
		for (int look = 0; look < looks; ++look) {
			const auto walk = RandomWalk(random, random.Range(8, 17));
			std::array<int, 30> kinds{};
			for (int cell = 0; cell < 30; ++cell) kinds[cell] = battle.board.gems[cell]->kind;
			for (std::size_t i = 1; i < walk.size(); ++i) std::swap(kinds[walk[i - 1]], kinds[walk[i]]);
			if (const float value = Rate(kinds); value > most) {
				most = value;
				best = walk;
			}
		}
		return best;
	}

private:
	float Rate(const std::array<int, 30>& kinds) const {
		std::array<bool, 30> burst{};
		const auto look = [&](int first, int step) {
			if (kinds[first] != kinds[first + step] || kinds[first] != kinds[first + 2 * step]) return;
			for (int i = 0; i < 3; ++i) burst[first + i * step] = true;
		};
		for (int cell = 0; cell < 30; ++cell) {
			if (cell % 6 < 4) look(cell, 1);
			if (cell / 6 < 3) look(cell, 6);
		}

		int groups = 0;
		float value = 0;
		std::array<int, 7> cleared{};
		std::array<bool, 30> seen{};
		for (int start = 0; start < 30; ++start) {
			if (!burst[start] || seen[start]) continue;
			++groups;
			const int kind = kinds[start];
			std::vector<int> open{start};
			seen[start] = true;
			int size = 0;
			for (; !open.empty(); ++size) {
				const int cell = open.back();
				open.pop_back();
				const auto visit = [&](int next) {
					if (!burst[next] || seen[next] || kinds[next] != kind) return;
					seen[next] = true;
					open.push_back(next);
				};
				if (cell % 6 > 0) visit(cell - 1);
				if (cell % 6 < 5) visit(cell + 1);
				if (cell >= 6) visit(cell - 6);
				if (cell < 24) visit(cell + 6);
			}
			cleared[kind] += size;
			value += 1 + 0.25f * float(size - 3);
			if (kind == Element::heal && !needsHearts) value -= 0.6f;
		}
		value *= 1 + 0.25f * float(std::max(groups - 1, 0));
		if (needsHearts && cleared[Element::heal] > 0) value += 3;
		for (const int food : foods)
			if (cleared[food] > 0) value -= 1.5f;
		for (const EnemyDemand& demand : demands) value += Meets(demand, groups, cleared, burst);
		return value;
	}

	static float Meets(const EnemyDemand& demand, int groups, const std::array<int, 7>& cleared,
		const std::array<bool, 30>& burst) {
		using Measure = EnemyDemand::Measure;
		float value = 0;
		if (demand.combos > 0) {
			// New gems often make one group more.
			const int miss = groups - demand.combos;
			const bool isMet = demand.measure == Measure::AtLeast  ? miss >= 0
							   : demand.measure == Measure::AtMost ? miss < 0
																   : miss == 0;
			value += isMet ? 4 : -0.5f * float(std::abs(miss));
		}
		for (const int element : demand.elements) value += cleared[element] > 0 ? 2 : 0;
		const auto hit =
			std::ranges::count_if(demand.cells, [&](int cell) { return cell < 30 && burst[cell]; });
		if (!demand.cells.empty()) value += 5 * float(hit) / float(demand.cells.size());
		return value;
	}

	const Battle& battle;
	bool needsHearts;
	std::vector<EnemyDemand> demands;
	std::vector<int> foods;
};

// The last wave is worth all skills, and so is danger.
inline bool IsTimeForSkills(const Battle& battle) {
	return battle.rules.waveIndex == int(battle.setup.waves.size()) || battle.team.hp < battle.team.maxHp / 2;
}

// With a combo gate most of his moves would come to nothing.
inline bool IsTooHardForHim(const PlayerMonsterInstance& member) {
	return member.activeSkill && (member.activeSkill->id == 140 || member.activeSkill->id == 141);
}

struct FightResult {
	bool cleared = false;
	int turns = 0, waves = 0; // finished ones
	int revivals = 0;
	float lowest = 1, blow = 0; // of his hit points: the least, and the most that one turn took
};

// How many moves he looks at before he makes one.
enum Care { Average = 45, Careful = 150 };

// He fights it without a screen. The seed is his luck; he goes on after so many defeats.
inline FightResult FightAsAverage(BattleSetup setup, int seed, int revivals = 0, Care care = Average) {
	constexpr int mostTurns = 90;
	setup.seed = seed;
	const int waveCount = int(setup.waves.size());
	Play play(std::move(setup));
	Random eyes(static_cast<std::uint32_t>(seed));
	FightResult result;
	float before = 1; // at the turn's start
	const Battle& battle = *play.battle;
	const int first = battle.state.turnCount;
	while (!play.player.result && battle.state.turnCount - first < mostTurns) {
		if (play.player.offer) {
			if (result.revivals == revivals || play.player.offer != ContinueOffer::Payable) break;
			++result.revivals;
			play.player.offer.reset();
			play.battle->rules.PayContinue();
			play.battle->rules.OnContinuePaid();
		}
		if (play.IsMyTurn()) {
			before = battle.team.hp / battle.team.maxHp;
			const bool isTime = IsTimeForSkills(battle);
			for (const auto& member : battle.rules.members)
				if (isTime && play.IsMyTurn() && !IsTooHardForHim(*member)) {
					member->UseSkill();
					play.WaitForPlayer();
				}
			if (play.IsMyTurn()) play.Drag(MoveReader(battle).Choose(eyes, care));
		}
		play.Step();
		const float hp = battle.team.hp / battle.team.maxHp;
		result.lowest = std::min(result.lowest, hp);
		result.blow = std::max(result.blow, before - hp);
	}
	result.turns = battle.state.turnCount - first + 1;
	result.cleared = play.player.result && play.player.result->cleared;
	result.waves = result.cleared ? waveCount : battle.rules.waveIndex - 1;
	return result;
}
