#pragma once

#include "engine/object.h"

#include <functional>
#include <string>

// An object with all that belongs to it, built anew by a function at each Spawn. The builder sets fields; the
// Awake hooks run when the outermost builder has returned, parents first.
class Prefab {
public:
	Prefab(const char* path = "") : path(path) {}
	explicit Prefab(std::string path) : path(std::move(path)) {}

	static void Register(std::string path, std::function<void(GameObject& root)> build);

	// In the world. Without a builder it is logged once and the object is empty.
	GameObject& Spawn(Vec3 position = {}, Vec3 angles = {}) const;
	GameObject& Spawn(GameObject& parent, Vec3 localPosition = {}, Vec3 localAngles = {}) const;
	// The root's T; one that has none gets one.
	template <class T> T& Spawn(Vec3 position = {}, Vec3 angles = {}) const {
		return Part<T>(Spawn(position, angles));
	}
	template <class T> T& Spawn(GameObject& parent, Vec3 localPosition = {}, Vec3 localAngles = {}) const {
		return Part<T>(Spawn(parent, localPosition, localAngles));
	}

	const std::string& Path() const { return path; }
	// There is a builder.
	explicit operator bool() const;

private:
	template <class T> static T& Part(GameObject& root) {
		const auto part = root.Get<T>();
		return part ? *part : root.Add<T>();
	}

	std::string path;
};
