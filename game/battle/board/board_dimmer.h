#pragma once

#include "engine/render.h"
#include "game/core/behaviour.h"

// Dims all gems while something else matters. Whoever dims them brightens them again, and they stay dim for
// the last, and a little until they can be moved.
class BoardDimmer : public BehaviourBase {
public:
	std::shared_ptr<Material> gems;
	bool mayBeMoved = true;

	void BeginDim() { ++holders; }
	void EndDim() { holders = std::max(holders - 1, 0); }
	void ResetDim() { holders = 0; }

	void Update() override;

private:
	int holders = 0;
	bool wasDim = false; // and can't be moved yet
};
