#pragma once

#include "engine/camera.h"
#include "engine/render.h"

#include <string>

namespace GameUtil {

// A component on an object of its own, far from everything that is drawn.
template <class T> T& CreateSingleton(std::string name) {
	GameObject& object = GameObject::Create(std::move(name));
	object.SetLocalPosition({10000, 20000, 30000});
	return object.Add<T>();
}

// The names under which sounds lie in downloaded bundles and among the built-in resources.
std::string MusicPath(int id, bool fromBundle);
std::string SePath(int id, bool fromBundle);

// Covers all that an upright camera sees, whatever the shape of the picture.
void FitSpriteToCamera(const Camera&, Sprite&);

} // namespace GameUtil
