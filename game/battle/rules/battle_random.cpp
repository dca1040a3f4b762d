/*
 * Builds one shuffled table at start-up and serves all draws from it. A seed merely decides where
 * each channel's cursor starts; each draw moves that cursor on by one, so the order and number of
 * draws are part of the result.
 */
#include "game/battle/rules/battle_random.h"

#include <utility>

namespace {

// A fixed shuffle of evenly spread numbers: every battle ever saved depends on it.
std::array<float, BattleRandom::tableSize> MakeTable() {
	std::array<int, BattleRandom::tableSize> order;
	for (int i = 0; i < BattleRandom::tableSize; ++i) order[i] = i;

	std::uint32_t x = 20131;
	for (int i = BattleRandom::tableSize - 1; i > 0; --i) {
		x = (1103515245u * x + 12345u) & 0x7fffffffu;
		std::swap(order[i], order[(x >> 16) % (i + 1)]);
	}

	std::array<float, BattleRandom::tableSize> table;
	for (int i = 0; i < BattleRandom::tableSize; ++i) {
		// The half keeps values off both ends: they run from about 0.0011 to 0.9989, so
		// NextRandomInt stays below `end`.
		table[i] = static_cast<float>((order[i] + 0.5) / BattleRandom::tableSize);
	}
	return table;
}

const auto table = MakeTable();

float Between(float min, float max, float value) {
	return static_cast<float>(value * (static_cast<double>(max) - min) + min);
}

} // namespace

void BattleRandom::SeedRandom(int seed) {
	const auto factor = seed % 2 == 0 ? 11u : 7u;
	auto value = static_cast<std::int32_t>(static_cast<std::uint32_t>(seed) * factor);
	for (int i = 0; i < static_cast<int>(cursors.size()); ++i) {
		// Each start builds on the one before: seed 3 gives 21, 42, 84, 147 and 231.
		value = (value % tableSize + 21 * i) % tableSize;
		// A negative seed leaves a negative remainder: -7 becomes 443.
		cursors[i] = (value + tableSize) % tableSize;
	}
}

float BattleRandom::Draw(int channel) {
	int& cursor = cursors.at(channel);
	cursor = (cursor + 1) % tableSize;
	return table[cursor];
}

int BattleRandom::NextRandomInt(int min, int end, int channel) {
	return min + static_cast<int>(static_cast<double>(Draw(channel)) * (end - min));
}

float BattleRandom::NextRandomFloat(float min, float max, int channel) {
	return Between(min, max, Draw(channel));
}

bool BattleRandom::NextRandomCoin(int channel) { return Draw(channel) < 0.5f; }

bool BattleRandom::RandomChance(float probability, int channel) {
	return NextRandomFloat(0, 1, channel) < probability;
}

float BattleRandom::RandomTableValue(float min, float max, int index) const {
	if (index < 0) throw std::out_of_range("no random number has a negative place");
	return Between(min, max, table[index % tableSize]);
}

std::array<int, 2> BattleRandom::RandomDistinctPair(int min, int end, int channel) {
	const int first = NextRandomInt(min, end, channel);
	const int second = NextRandomInt(min, end - 1, channel);
	// The second draw leaves out the last number, which stands in for a repeat. From 1 to 4,
	// drawing 2 twice gives 2 and 4.
	return {first, second == first ? end - 1 : second};
}
