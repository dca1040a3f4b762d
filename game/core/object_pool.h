#pragma once

#include "engine/prefab.h"

#include <vector>

// Objects of one prefab that are needed again and again. What is given back waits out of sight.
class ObjectPool {
public:
	ObjectPool(Prefab prefab, GameObject& parent) : prefab(std::move(prefab)), parent(parent) {}
	~ObjectPool() { Clear(); }

	GameObject& Take();
	void Give(GameObject&); // one that is not out is ignored
	void Clear();           // also what is out

private:
	Prefab prefab;
	Ref<GameObject> parent;
	std::vector<Ref<GameObject>> waiting, out;
};
