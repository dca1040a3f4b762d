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
