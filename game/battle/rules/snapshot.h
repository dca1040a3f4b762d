#pragma once

#include <bit>
#include <span>
#include <stdexcept>
#include <vector>

// Whatever is saved of a battle, as whole numbers.
class WordWriter {
public:
	void Add(int word) { words.push_back(word); }
	// Bit by bit, so that it comes back as it was.
	void AddFloat(float value) { Add(std::bit_cast<int>(value)); }
	// With their number first: whoever reads them can't run into what follows.
	void AddBlock(const WordWriter& block) {
		Add(static_cast<int>(block.words.size()));
		words.insert(words.end(), block.words.begin(), block.words.end());
	}

	std::vector<int> words;
};

// Reads them in the same order.
class WordReader {
public:
	explicit WordReader(std::span<const int> words) : words(words) {}

	bool AtEnd() const { return words.empty(); }
	int Next() { return Take(1).front(); }
	float NextFloat() { return std::bit_cast<float>(Next()); }
	WordReader NextBlock() { return WordReader(Take(Next())); }
	// A number of things that follow, each of at least one word.
	int NextCount() {
		const int count = Next();
		if (count < 0 || count > static_cast<int>(words.size()))
			throw std::out_of_range("saved count is wrong");
		return count;
	}
	std::vector<int> Rest() { return {words.begin(), words.end()}; }

private:
	std::span<const int> Take(int count) {
		if (count < 0 || count > static_cast<int>(words.size()))
			throw std::out_of_range("saved words end early");
		const auto taken = words.first(count);
		words = words.subspan(count);
		return taken;
	}

	std::span<const int> words;
};
