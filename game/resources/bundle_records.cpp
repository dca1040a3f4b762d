/*
 * Keeps the hash of each downloaded bundle in memory and in a JSON file in the bundle folder. The
 * constructor reads the file once; each change writes the whole map back. SelectMissing compares a
 * server's list with the records and the files on disk.
 */
#include "game/resources/bundle_records.h"

#include "platform/files.h"
#include "platform/log.h"

static constexpr const char* fileName = "records.json";

BundleRecords::BundleRecords(std::filesystem::path folder) : folder(std::move(folder)) {
	const auto text = ReadTextFile(this->folder / fileName);
	if (!text) return;
	const auto stored = ParseJson(*text);
	if (!stored || !stored->is_object()) {
		Log("The records of downloads are unreadable; all will be fetched again");
		return;
	}
	for (const auto& [key, hash] : stored->items())
		if (hash.is_string()) hashes[key] = hash;
}

std::string BundleRecords::GetHash(const std::string& key) const {
	const auto found = hashes.find(key);
	return found == hashes.end() ? "" : found->second;
}

void BundleRecords::SetHash(const std::string& key, const std::string& hash) {
	hashes[key] = hash;
	Save();
}

void BundleRecords::RemoveHash(const std::string& key) {
	if (hashes.erase(key) > 0) Save();
}

void BundleRecords::Save() const { WriteFile(folder / fileName, AsBytes(WriteJson(hashes))); }

bool BundleRecords::IsPresent(const std::string& key) const {
	std::error_code error;
	return std::filesystem::exists(folder / (key + ".bundle"), error) ||
		   std::filesystem::exists(folder / (key + ".zip"), error);
}

BundleList BundleRecords::SelectMissing(const BundleList& listed) const {
	BundleList missing;
	// A matching hash alone is not enough: if both files are gone, the bundle is fetched again,
	// and so is one whose file is there but has no record.
	for (const bundles::ListedFile& file : listed)
		if (!IsPresent(file.name) || GetHash(file.name) != file.hash) missing.push_back(file);
	return missing;
}
