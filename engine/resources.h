#pragma once

#include "engine/prefab.h"

#include <cstddef>
#include <map>
#include <memory>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <vector>

class Texture;
class Atlas;
class Font;
class Sound;

// What came with the game, by path: Texture "pictures/monster_1", Atlas "battle/gems", Font "fonts/main",
// std::string "texts/en.txt", Sound "effects/1", "battle/pick" or "music/2". Owners share what they load.
class Resources {
public:
	// A missing one is logged once and yields a stand-in, never null.
	template <class T> std::shared_ptr<T> Load(std::string_view path);
	// Null if it is missing.
	template <class T> std::shared_ptr<T> Find(std::string_view path);
	// From a file's bytes; null if they are something else. An Atlas can't be told from bytes alone.
	template <class T> std::shared_ptr<T> Decode(std::span<const std::byte>);
	struct Picture {
		std::string path;
		int width, height;
	};
	std::vector<Picture> Pictures() const; // those that are loaded, the largest first
	// Drops what nobody holds.
	void Trim();

	static std::shared_ptr<Font> MainFont();
	// Stands in for pictures that are missing.
	static std::shared_ptr<Texture> Missing();

private:
	template <class T> using Shelf = std::map<std::string, std::shared_ptr<T>, std::less<>>;
	template <class T> Shelf<T>& ShelfOf();
	template <class T> std::shared_ptr<T> Read(const std::string& path);
	template <class T> std::shared_ptr<T> StandIn();

	Shelf<Texture> textures;
	Shelf<Atlas> atlases;
	Shelf<Font> fonts;
	Shelf<Sound> sounds;
	Shelf<std::string> texts;
	std::map<std::string, std::string, std::less<>> recipes; // of sounds, by path
	std::set<std::string, std::less<>> recipeFiles;
};
