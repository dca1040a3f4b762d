#pragma once

#include "game/data/fields.h"

// Downloadable pictures and sounds: how patch server and game name them.
namespace bundles {

// The name under which the bundle "monster_1" or "bgm_2" is listed, fetched and kept.
std::string KeyOf(std::string_view name);

struct ListedFile {
	std::string name; // a key
	std::string hash; // of the unpacked bundle: Sha256
	static void Fields(auto& f, auto& field) { field("name", f.name)("hash", f.hash); }
};

struct PatchList {
	std::vector<ListedFile> files;
	std::string version; // of the game that they were made for; empty: any
	static void Fields(auto& l, auto& field) { field("files", l.files)("version", l.version); }
};

} // namespace bundles
