/*
 * Lends out objects of one prefab: Take reuses a waiting one or spawns another, Give puts it back.
 */
#include "game/core/object_pool.h"

#include <algorithm>

GameObject& ObjectPool::Take() {
	std::erase_if(waiting, [](const Ref<GameObject>& object) { return !object; }); // its scene may have gone
	if (waiting.empty()) return *out.emplace_back(prefab.Spawn(*parent));
	out.push_back(waiting.back());
	waiting.pop_back();
	out.back()->SetActive(true);
	return *out.back();
}

void ObjectPool::Give(GameObject& object) {
	const auto found = std::ranges::find(out, Ref<GameObject>(object));
	if (found == out.end()) return;
	// Taken off the list first, so a second Give of the same object does nothing.
	out.erase(found);
	object.Attach(parent);
	object.SetActive(false);
	waiting.push_back(object);
}

void ObjectPool::Clear() {
	for (auto* objects : {&waiting, &out}) {
		// Empties the list before destroying, so a Give meanwhile finds nothing to change.
		for (const Ref<GameObject>& object : std::exchange(*objects, {}))
			if (object) Destroy(object);
	}
}
