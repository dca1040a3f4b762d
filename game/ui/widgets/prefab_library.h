#pragma once

#include "engine/engine.h"
#include "game/core/behaviour.h"

// Makes the numbered prefabs "library/<id>" and keeps them together under one object.
class PrefabLibrary : public BehaviourBase {
public:
	// A component of a new object; null if there is no such prefab or it has none.
	template <class T> static T* Create(int id) {
		GameObject* object = Make(id);
		return object ? object->Get<T>() : nullptr;
	}

private:
	static GameObject* Make(int id);
};
