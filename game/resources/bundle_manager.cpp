/*
 * Turns downloaded archives into bundles on disk and reads them. LoadBundle first runs Unpack,
 * which reads the archive if there is one, takes out the entry named after the key, writes it
 * beside the archive and deletes the archive. Without an archive, the bundle already unpacked is
 * read. A damaged archive loses its record too, so the next comparison with the server's list
 * selects it again.
 */
#include "game/resources/bundle_manager.h"

#include "platform/files.h"
#include "platform/log.h"
#include "platform/platform.h"

#include <algorithm>
#include <zip.h>

static constexpr std::size_t largestBundle = 64 << 20;

BundleManager::BundleManager(Platform& platform)
	: folder(platform.folders.documents / "bundles"), records(folder) {}

bool BundleManager::IsPlainKey(std::string_view key) {
	constexpr std::size_t longest = 64;
	// Bytes from 128 up are refused before isalnum, whose answer for them depends on the locale.
	return !key.empty() && key.size() <= longest && std::ranges::all_of(key, [](unsigned char c) {
		return (c < 128 && std::isalnum(c)) || c == '_' || c == '-';
	});
}

std::optional<Bytes> BundleManager::UnpackArchive(ByteView archive, const std::string& key) {
	zip_error_t error;
	zip_error_init(&error);
	zip_source_t* source = zip_source_buffer_create(archive.data(), archive.size(), 0, &error);
	if (!source) return {};
	const std::unique_ptr<zip_t, decltype(&zip_discard)> opened(
		zip_open_from_source(source, ZIP_RDONLY, &error), zip_discard);
	if (!opened) {
		// A failed open leaves the source with the caller; a successful one hands it to the
		// archive.
		zip_source_free(source);
		return {};
	}

	const std::string entry = key + ".bundle";
	zip_stat_t stat;
	// The size is checked before memory is taken for it.
	if (zip_stat(opened.get(), entry.c_str(), 0, &stat) != 0 || stat.size > largestBundle) return {};
	// Declared after the archive, so it is closed before that is discarded.
	const std::unique_ptr<zip_file_t, decltype(&zip_fclose)> file(
		zip_fopen(opened.get(), entry.c_str(), 0), zip_fclose);
	if (!file) return {};
	Bytes content(stat.size);
	if (zip_fread(file.get(), content.data(), content.size()) != static_cast<zip_int64_t>(content.size()))
		return {};
	return content;
}

void BundleManager::Unpack(std::string_view name) {
	const std::string key = bundles::KeyOf(name);
	const auto archive = ReadFile(ArchivePath(key));
	if (!archive) return;
	const auto content = UnpackArchive(*archive, key);
	if (content && !WriteFile(BundlePath(key), *content)) return; // the archive stays for another time
	if (!content) {
		Log("The download " + std::string(name) + " is damaged and will be fetched again");
		records.RemoveHash(key);
	}
	std::error_code error;
	std::filesystem::remove(ArchivePath(key), error);
}

std::optional<Bytes> BundleManager::LoadBundle(std::string_view name) {
	Unpack(name);
	return ReadFile(BundlePath(bundles::KeyOf(name)), largestBundle);
}

void BundleManager::DeleteFiles(std::string_view name) {
	const std::string key = bundles::KeyOf(name);
	std::error_code error;
	std::filesystem::remove(ArchivePath(key), error);
	std::filesystem::remove(BundlePath(key), error);
	records.RemoveHash(key);
}
