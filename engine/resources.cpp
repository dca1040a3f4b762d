#include "engine/resources.h"

#include "engine/atlas.h"
#include "engine/engine.h"
#include "engine/font.h"
#include "engine/sound.h"
#include "engine/texture.h"
#include "platform/files.h"
#include "platform/log.h"
#include "platform/platform.h"

#include <algorithm>
#include <functional>
#include <sstream>

namespace {

std::filesystem::path Place(const std::string& path) {
	return Engine::Get().platform.folders.resources / path;
}

// Lines "id name: recipe" of one file; the name is for readers.
void ReadRecipes(const std::string& folder, std::map<std::string, std::string, std::less<>>& recipes) {
	// A file that can't be read counts as empty and gives no recipes.
	std::istringstream lines(ReadTextFile(Place("sounds/" + folder + ".txt")).value_or(""));
	for (std::string line; std::getline(lines, line);) {
		const auto colon = line.find(':');
		if (line.starts_with('#') || colon == line.npos) continue;
		// The key ends at the first space or colon: "1 click: ..." in the folder effects becomes
		// "effects/1". Of two lines with the same id, the later one wins.
		recipes[folder + "/" + line.substr(0, line.find_first_of(" :"))] = line.substr(colon + 1);
	}
}

// A soft violet tile with a lighter rim.
Image MissingPicture() {
	constexpr int side = 64, rim = 4;
	Image image{side, side, std::vector<std::uint8_t>(side * side * 4)};
	for (int i = 0; i < side * side; ++i) {
		const int x = i % side, y = i / side;
		const bool isRim = x < rim || y < rim || x >= side - rim || y >= side - rim;
		const std::uint8_t colour[] = {std::uint8_t(isRim ? 143 : 66), std::uint8_t(isRim ? 135 : 60),
			std::uint8_t(isRim ? 201 : 107), 255};
		std::copy_n(colour, 4, &image.pixels[i * 4]);
	}
	return image;
}

} // namespace

// The type picks its shelf at compile time. A new kind needs a shelf here, a way through Read or
// Decode, a StandIn and a KIND line below.
template <> auto Resources::ShelfOf() -> Shelf<Texture>& { return textures; }
template <> auto Resources::ShelfOf() -> Shelf<Atlas>& { return atlases; }
template <> auto Resources::ShelfOf() -> Shelf<Font>& { return fonts; }
template <> auto Resources::ShelfOf() -> Shelf<Sound>& { return sounds; }
template <> auto Resources::ShelfOf() -> Shelf<std::string>& { return texts; }

template <> std::shared_ptr<Texture> Resources::Decode(std::span<const std::byte> bytes) {
	// A PNG is passed on still encoded, with just its size read; other formats are decoded here
	// and give null if that fails.
	if (const auto size = PngSize(bytes))
		return std::make_shared<Texture>(*size, Bytes(bytes.begin(), bytes.end()));
	auto image = DecodeImage(bytes);
	return image ? std::make_shared<Texture>(Upright(std::move(*image))) : nullptr;
}
// An atlas also needs its list of cells, which Read fetches from a second file.
template <> std::shared_ptr<Atlas> Resources::Decode(std::span<const std::byte>) { return nullptr; }
template <> std::shared_ptr<Font> Resources::Decode(std::span<const std::byte> bytes) {
	std::vector<Bytes> others;
	for (const char* name : {"fonts/fallback.ttf", "fonts/han.ttf"})
		others.push_back(ReadFile(Place(name)).value_or(Bytes()));
	return Font::Decode({bytes.begin(), bytes.end()}, std::move(others));
}
template <> std::shared_ptr<Sound> Resources::Decode(std::span<const std::byte> bytes) {
	return Sound::Decode({bytes.begin(), bytes.end()});
}
template <> std::shared_ptr<std::string> Resources::Decode(std::span<const std::byte> bytes) {
	return std::make_shared<std::string>(AsText(bytes));
}

template <class T> std::shared_ptr<T> Resources::Read(const std::string& path) {
	// Texts name their extension in the path; atlases and sounds have a Read of their own.
	const char* extension = std::is_same_v<T, Texture> ? ".png" : std::is_same_v<T, Font> ? ".ttf" : "";
	const auto bytes = ReadFile(Place(path + extension));
	return bytes ? Decode<T>(*bytes) : nullptr;
}
template <> std::shared_ptr<Atlas> Resources::Read(const std::string& path) {
	const auto list = ReadTextFile(Place("atlases/" + path + ".txt"));
	const auto page = list ? ReadFile(Place("atlases/" + path + ".png")) : std::nullopt;
	// The page is decoded directly, so it belongs to the atlas and doesn't appear on the shelf of
	// textures.
	const auto texture = page ? Decode<Texture>(*page) : nullptr;
	return texture ? std::make_shared<Atlas>(texture, *list) : nullptr;
}
template <> std::shared_ptr<Sound> Resources::Read(const std::string& path) {
	const auto folder = path.substr(0, path.find('/'));
	if (folder == "music") {
		const auto bytes = ReadFile(Place(path + ".ogg"));
		return bytes ? Sound::Decode(*bytes) : nullptr;
	}
	// Each folder is read once, at the first sound asked of it, even if it has no file; recipes
	// added later aren't noticed.
	if (recipeFiles.insert(folder).second) ReadRecipes(folder, recipes);
	const auto recipe = recipes.find(path);
	if (recipe == recipes.end()) return nullptr;
	auto sound = Sound::Make(recipe->second);
	if (!sound) Log("The recipe of the sound " + path + " can't be read");
	return sound;
}

template <> std::shared_ptr<Texture> Resources::StandIn() { return Missing(); }
template <> std::shared_ptr<Atlas> Resources::StandIn() { return std::make_shared<Atlas>(Missing(), ""); }
template <> std::shared_ptr<Font> Resources::StandIn() { return MainFont(); }
template <> std::shared_ptr<Sound> Resources::StandIn() { return Sound::Make("sine 660>520 0.06 @0 0.3"); }
template <> std::shared_ptr<std::string> Resources::StandIn() { return std::make_shared<std::string>(); }

template <class T> std::shared_ptr<T> Resources::Find(std::string_view path) {
	auto& shelf = ShelfOf<T>();
	if (const auto known = shelf.find(path); known != shelf.end()) return known->second;
	auto found = Read<T>(std::string(path));
	// Failures aren't kept, so a missing file is sought on disk again at each call, and is found
	// once it is there.
	if (found) shelf.emplace(path, found);
	return found;
}

template <class T> std::shared_ptr<T> Resources::Load(std::string_view path) {
	if (auto found = Find<T>(path)) return found;
	LogOnce("There is no " + std::string(path) + " that can be read");
	return StandIn<T>();
}

std::vector<Resources::Picture> Resources::Pictures() const {
	std::vector<Picture> pictures;
	const auto add = [&](const std::string& path, const Texture& texture) {
		pictures.push_back({path, texture.Width(), texture.Height()});
	};
	for (const auto& [path, texture] : textures) add(path, *texture);
	for (const auto& [path, atlas] : atlases) add(path, *atlas->Page());
	// Sorted by area: 64 × 64 comes before 100 × 30. Equal ones keep their order, textures before
	// atlases.
	std::ranges::stable_sort(
		pictures, std::greater(), [](const Picture& each) { return each.width * each.height; });
	return pictures;
}

// The template bodies are only in this file, so other files can link just the kinds instantiated
// here.
#define KIND(T) \
	template std::shared_ptr<T> Resources::Load<T>(std::string_view); \
	template std::shared_ptr<T> Resources::Find<T>(std::string_view);
KIND(Texture)
KIND(Atlas)
KIND(Font)
KIND(Sound)
KIND(std::string)
#undef KIND

void Resources::Trim() {
	const auto drop = [](auto& shelf) {
		// A count of 1 is the shelf's own pointer. What others still hold has to stay, or the next
		// Find would load a second copy beside it.
		std::erase_if(shelf, [](const auto& item) { return item.second.use_count() == 1; });
	};
	drop(textures);
	drop(atlases);
	drop(fonts);
	drop(sounds);
	drop(texts);
}

std::shared_ptr<Font> Resources::MainFont() {
	auto& resources = Engine::Get().resources;
	if (auto font = resources.Find<Font>("fonts/main")) return font;
	LogOnce("The game's font is missing: texts stay unseen");
	static const auto none = std::make_shared<Font>();
	return none;
}

std::shared_ptr<Texture> Resources::Missing() {
	static const auto missing = std::make_shared<Texture>(MissingPicture());
	return missing;
}
