#pragma once

#include "platform/digest.h"

#include <filesystem>

// An empty folder that ends with this object.
class TemporaryFolder {
public:
	TemporaryFolder() { std::filesystem::create_directories(path); }
	~TemporaryFolder() {
		std::error_code inUse;
		std::filesystem::remove_all(path, inUse);
	}
	TemporaryFolder(const TemporaryFolder&) = delete;

	const std::filesystem::path path = std::filesystem::temp_directory_path() / ("game-test-" + RandomHex(8));
};

// What a game that is killed now leaves behind. The socket it listens at is no file to copy.
inline void CopyKilled(const std::filesystem::path& game, const std::filesystem::path& to) {
	std::filesystem::remove(game / "urls.socket");
	std::filesystem::copy(game, to, std::filesystem::copy_options::recursive);
}
