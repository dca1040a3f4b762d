#include "engine/prefab.h"

#include <map>

static std::map<std::string, std::function<void(GameObject&)>>& Builders() {
	static std::map<std::string, std::function<void(GameObject&)>> builders;
	return builders;
}

void Prefab::Register(std::string path, std::function<void(GameObject& root)> build) {
	Builders()[std::move(path)] = std::move(build);
}

Prefab::operator bool() const { return Builders().contains(path); }

GameObject& Prefab::Spawn(Vec3 position, Vec3 angles) const {
	auto& root = GameObject::Create(path);
	root.SetPosition(position);
	root.SetAngles(angles);
	if (*this) Builders()[path](root);
	return root;
}

GameObject& Prefab::Spawn(GameObject& parent, Vec3 localPosition, Vec3 localAngles) const {
	auto& root = GameObject::Create(path, parent);
	root.SetLocalPosition(localPosition);
	root.SetLocalAngles(localAngles);
	if (*this) Builders()[path](root);
	return root;
}
