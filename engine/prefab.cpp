/*
 * Keeps builder functions by path, and has Spawn create the object, place it and only then run its
 * builder, which thus finds the root where it was put.
 */
#include "engine/prefab.h"

#include <map>

namespace {

std::map<std::string, std::function<void(GameObject&)>> builders;

GameObject& Build(const std::string& path, GameObject& root) {
	const auto builder = builders.find(path);
	if (builder == builders.end()) {
		// The root is still returned, so callers get an object either way.
		LogOnce("Missing prefab: " + path);
	} else {
		World::Get().Build(path, [&] { builder->second(root); });
	}
	return root;
}

} // namespace

void Prefab::Register(std::string path, std::function<void(GameObject& root)> build) {
	// Registering a path again replaces its builder.
	builders[std::move(path)] = std::move(build);
}

Prefab::operator bool() const { return builders.contains(path); }

GameObject& Prefab::Spawn(Vec3 position, Vec3 angles) const {
	auto& root = GameObject::Create(path);
	root.SetPosition(position);
	root.SetAngles(angles);
	return Build(path, root);
}

GameObject& Prefab::Spawn(GameObject& parent, Vec3 localPosition, Vec3 localAngles) const {
	auto& root = GameObject::Create(path, parent);
	root.SetLocalPosition(localPosition);
	root.SetLocalAngles(localAngles);
	return Build(path, root);
}
