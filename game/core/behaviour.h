#pragma once

#include "engine/render.h"

// The base of most of the game's components.
class BehaviourBase : public Component {
public:
	// The object's first renderer; null if it has none.
	Renderer* CachedRenderer() const;
	// The place in the world, counted from the other object if there is one.
	Vec3 GetPositionFrom(Ref<GameObject> other) const;
	void SetActive(bool active) { Object().SetActive(active); }

private:
	mutable Ref<Renderer> renderer;
};
