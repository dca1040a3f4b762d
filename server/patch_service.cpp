/*
 * Collects the files of a folder and its subfolder once, at construction, and offers each as a
 * bundle with its hash. List and BackgroundMap split them by the `later` mark, while Archive finds
 * both kinds by key. Packing waits until a bundle is first asked for and is then kept in memory;
 * only that part changes afterwards, under the mutex.
 */
#include "server/patch_service.h"

#include "platform/digest.h"
#include "platform/files.h"
#include "platform/text.h"

#include <stdexcept>
#include <zip.h>

static constexpr const char* versionFile = "version.txt";

PatchService::PatchService(const std::filesystem::path& folder)
	: version(Split(ReadTextFile(folder / versionFile).value_or(""), '\n')[0]) {
	Add(folder, false);
	Add(folder / "later", true);
}

void PatchService::Add(const std::filesystem::path& folder, bool later) {
	std::error_code missing;
	// With the error code a missing folder gives an empty iteration instead of an exception, so
	// neither folder has to exist.
	for (const auto& entry : std::filesystem::directory_iterator(folder, missing)) {
		if (!entry.is_regular_file() || entry.path().filename() == versionFile) continue;
		// The key comes from the name without its extension. If two files share one, the last
		// added wins, so "later" beats the main folder.
		if (const auto content = ReadFile(entry.path()))
			bundles[bundles::KeyOf(entry.path().stem().string())] = {entry.path(), Sha256(*content), later};
	}
}

Json PatchService::List() const {
	bundles::PatchList list{.version = version};
	for (const auto& [key, bundle] : bundles)
		if (!bundle.later) list.files.push_back({key, bundle.hash});
	return ToJson(list);
}

Json PatchService::BackgroundMap() const {
	Json map = Json::object();
	for (const auto& [key, bundle] : bundles)
		if (bundle.later) map[key] = bundle.hash;
	return map;
}

static std::string Zip(const std::string& name, ByteView content) {
	zip_error_t error;
	zip_error_init(&error);
	zip_source_t* target = zip_source_buffer_create(nullptr, 0, 0, &error);
	if (target) zip_source_keep(target); // it outlives the archive, to be read below
	zip_t* archive = target ? zip_open_from_source(target, ZIP_TRUNCATE, &error) : nullptr;
	zip_source_t* source = archive ? zip_source_buffer(archive, content.data(), content.size(), 0) : nullptr;
	// Closing is what writes the archive into `target`, so its size can be asked for only after
	// this.
	if (!source || zip_file_add(archive, name.c_str(), source, 0) < 0 || zip_close(archive) != 0)
		throw std::runtime_error("cannot pack " + name);

	zip_stat_t stat;
	zip_source_stat(target, &stat);
	std::string packed(stat.size, '\0');
	zip_source_open(target);
	zip_source_read(target, packed.data(), packed.size());
	zip_source_close(target);
	zip_source_free(target);
	return packed;
}

std::optional<std::string> PatchService::Archive(std::string_view key) const {
	const auto found = bundles.find(key);
	if (found == bundles.end()) return {};
	// Held through packing, so that two requests don't fill the same text at once; the returned
	// copy is made under it as well.
	const std::lock_guard lock(mutex);
	std::string& packed = found->second.packed;
	if (packed.empty()) {
		const auto content = ReadFile(found->second.file);
		// Nothing is stored on failure, so the next request tries the file again.
		if (!content) return {};
		packed = Zip(found->first + ".bundle", *content);
	}
	return packed;
}
