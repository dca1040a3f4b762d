#pragma once

#include <array>
#include <cstdint>
#include <stdexcept>
#include <vector>

// The numbers that rules draw: a fixed table read by five cursors, one for each kind of caller, so that
// draws of one never disturb another and a seed always gives the same battle.
class BattleRandom {
public:
	enum Channel { Rules, Attributes, Skills, Countdowns, Spare };
	static constexpr int tableSize = 450;

	explicit BattleRandom(int seed = 0) { SeedRandom(seed); }

	void SeedRandom(int seed);
	int NextRandomInt(int min, int end, int channel);
	float NextRandomFloat(float min, float max, int channel);
	bool NextRandomCoin(int channel);
	bool RandomChance(float probability, int channel);
	// Reads the table without moving a cursor.
	float RandomTableValue(float min, float max, int index) const;
	// Two different numbers, as long as the range has two.
	std::array<int, 2> RandomDistinctPair(int min, int end, int channel);

	// `count` of the first `candidates` elements, in random order.
	template <class T>
	std::vector<T> PickRandomFromArray(std::vector<T> source, int candidates, int count, int channel) {
		if (candidates > static_cast<int>(source.size()) || count > candidates) {
			throw std::out_of_range("more random picks than candidates");
		}
		std::vector<T> result;
		for (int i = 0; i < count; ++i) {
			const int picked = NextRandomInt(0, candidates - i, channel);
			result.push_back(source[picked]);
			source[picked] = source[candidates - i - 1];
		}
		return result;
	}
	template <class T>
	std::vector<T> PickRandomFromList(const std::vector<T>& source, int count, int channel) {
		return PickRandomFromArray(source, static_cast<int>(source.size()), count, channel);
	}

	std::array<int, 5> cursors{};

private:
	float Draw(int channel);
};
