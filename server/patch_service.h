#pragma once

#include "game/data/bundles.h"

#include <filesystem>
#include <mutex>

// Offers the files of a folder as bundles: monster_1.png is the bundle "monster_1". Those in its subfolder
// "later" belong to the set that the game fetches while it runs. A file version.txt there names the game that
// they were made for, such as 1.3; a newer one leaves them alone.
class PatchService {
public:
	explicit PatchService(const std::filesystem::path& folder);

	Json List() const;
	Json BackgroundMap() const;
	// A zip archive with the bundle in it; none for an unknown key.
	std::optional<std::string> Archive(std::string_view key) const;

private:
	struct Bundle {
		std::filesystem::path file;
		std::string hash;
		bool later = false;
		mutable std::string packed; // since it was first asked for
	};
	void Add(const std::filesystem::path& folder, bool later);

	std::string version;                                // of the game that they were made for
	std::map<std::string, Bundle, std::less<>> bundles; // by key
	mutable std::mutex mutex;                           // guards what is packed
};
