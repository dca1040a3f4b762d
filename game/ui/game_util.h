#pragma once

#include "engine/camera.h"
#include "engine/render.h"

#include <string>

namespace GameUtil {

inline constexpr Colour highlightColour{175 / 255.0f, 1, 100 / 255.0f, 1};
inline constexpr Colour clearColour{0};

// A component on an object of its own, far from everything that is drawn.
template <class T> T& CreateSingleton(std::string name) {
	GameObject& object = GameObject::Create(std::move(name));
	object.SetLocalPosition({10000, 20000, 30000});
	return object.Add<T>();
}

// The names under which sounds lie in downloaded bundles and among the built-in resources.
std::string MusicPath(int id, bool fromBundle);
std::string SePath(int id, bool fromBundle);

// Shows the picture at a size that covers all that the camera sees.
Sprite& FitSpriteToCamera(const Camera&, std::shared_ptr<Texture>, Ref<GameObject> parent = {});

} // namespace GameUtil
