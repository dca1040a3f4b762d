/*
 * Hands out pictures by name from a small first-in, first-out store. A hit does not move its slot,
 * so age counts from loading and not from the last use. A name that is found nowhere is not
 * remembered and is searched for again at the next call.
 */
#include "game/ui/texture_loader.h"

#include "engine/engine.h"
#include "game/bridge/system_information.h"
#include "game/resources/bundle_manager.h"

#include <algorithm>
#include <deque>

namespace {

// How many stay in memory.
std::size_t Capacity() { return Native::SystemInformation::CheckDeviceGeneration() ? 15 : 30; }

struct Slot {
	std::string name;
	std::shared_ptr<Texture> texture;
};
std::deque<Slot> slots; // oldest first

std::shared_ptr<Texture> Load(std::string_view name) {
	if (BundleManager::Exists()) {
		if (auto downloaded = BundleManager::Instance().LoadAsset<Texture>(name)) return downloaded;
	}
	return Engine::Get().resources.Find<Texture>("pictures/" + std::string(name));
}

} // namespace

std::shared_ptr<Texture> TextureLoader::Get(std::string_view name) {
	const auto known = std::ranges::find(slots, name, &Slot::name);
	if (known != slots.end()) return known->texture;

	auto texture = Load(name);
	if (!texture) return {};
	// With room for 15, the sixteenth picture pushes out the first one loaded, even if that was
	// asked for a moment ago.
	if (slots.size() >= Capacity()) slots.pop_front();
	slots.push_back({std::string(name), texture});
	return texture;
}

void TextureLoader::Prepare(const std::vector<std::string>& names) {
	if (!BundleManager::Exists()) return;
	for (const std::string& name : names) BundleManager::Instance().Unpack(name);
}

void TextureLoader::ReleaseAll() { slots.clear(); }
