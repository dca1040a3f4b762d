#pragma once

#include "engine/engine.h"
#include "game/core/service.h"
#include "game/resources/bundle_records.h"
#include "platform/basics.h"

struct Platform;

// The folder of downloaded bundles. They arrive as archives and are unpacked when they are first needed.
class BundleManager : public Service<BundleManager> {
public:
	explicit BundleManager(Platform& platform);

	// Nothing from the network reaches the folder under another name than these.
	static bool IsPlainKey(std::string_view key);
	std::filesystem::path ArchivePath(const std::string& key) const { return folder / (key + ".zip"); }
	std::filesystem::path BundlePath(const std::string& key) const { return folder / (key + ".bundle"); }

	// The bundle inside an archive; none if it is broken, too large or holds something else. From any thread.
	static std::optional<Bytes> UnpackArchive(ByteView archive, const std::string& key);

	// By the name of the bundle, such as "monster_1".
	void Unpack(std::string_view name);
	std::optional<Bytes> LoadBundle(std::string_view name);
	// Null if it was not downloaded or is something else.
	template <class T> std::shared_ptr<T> LoadAsset(std::string_view name) {
		const auto content = LoadBundle(name);
		return content ? Engine::Get().resources.Decode<T>(*content) : nullptr;
	}
	void DeleteFiles(std::string_view name);

	const std::filesystem::path folder;
	BundleRecords records;
};
