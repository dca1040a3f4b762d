/*
 * Finds a renderer once and keeps it, looking again while there is none, and subtracts world
 * positions.
 */
#include "game/core/behaviour.h"

Renderer* BehaviourBase::CachedRenderer() const {
	if (!renderer) renderer = Object().Get<Renderer>();
	return renderer.Get();
}

Vec3 BehaviourBase::GetPositionFrom(Ref<GameObject> other) const {
	return other ? Object().Position() - other->Position() : Object().Position();
}
