#pragma once

#include <condition_variable>
#include <mutex>
#include <optional>
#include <random>
#include <string>
#include <string_view>
#include <vector>

// What goes wrong on purpose, so that tests see how the game takes it.
struct Fault {
	enum Kind {
		Delay,   // the answer comes `seconds` late
		Code,    // answered with `code` instead of being carried out
		Drop,    // carried out, then the connection ends without a word
		Half,    // carried out, but only half of the answer arrives
		Status,  // carried out, then answered with HTTP status `code`
		Corrupt, // an archive arrives with a wrong byte
		Lose,    // the connection ends at once; carried out `seconds` later, never if that is 0
	};
	Kind kind = Drop;
	std::string path; // of requests that begin with it, such as "floor/clear" or "patch/list"
	int times = 1;
	double seconds = 0;
	int code = 500;
	int percent = 100; // of those requests, picked by chance
};

class Faults {
public:
	void Add(Fault);
	void Clear(); // delays under way end at once
	void Seed(unsigned);
	// The next fault for a request, counted down.
	std::optional<Fault> Take(std::string_view path);
	void Wait(double seconds);

private:
	std::mutex mutex;
	std::condition_variable cleared;
	std::vector<Fault> faults;
	std::mt19937 dice;
	int generation = 0;
};
