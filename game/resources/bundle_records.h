#pragma once

#include "game/data/bundles.h"

#include <filesystem>

// Bundles as a patch server lists them; each key once.
using BundleList = std::vector<bundles::ListedFile>;

// Remembers what each downloaded bundle held, so that only missing and changed ones are fetched again.
class BundleRecords {
public:
	explicit BundleRecords(std::filesystem::path folder);

	std::string GetHash(const std::string& key) const; // empty when there is no record
	void SetHash(const std::string& key, const std::string& hash);
	void RemoveHash(const std::string& key);
	int Count() const { return static_cast<int>(hashes.size()); }

	bool IsPresent(const std::string& key) const; // packed or unpacked
	BundleList SelectMissing(const BundleList& listed) const;

private:
	void Save() const;

	const std::filesystem::path folder;
	std::map<std::string, std::string> hashes; // by key
};
