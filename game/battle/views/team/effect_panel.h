#pragma once

#include "game/battle/views/digits.h"
#include "game/core/behaviour.h"

#include <memory>
#include <vector>

class CountdownStatus;

// A column of lasting effects with the turns that each has left, the oldest on top.
class EffectPanel : public BehaviourBase {
public:
	void Show(const std::vector<std::shared_ptr<CountdownStatus>>&);

private:
	struct Badge {
		std::weak_ptr<CountdownStatus> effect;
		Ref<GameObject> object;
		Ref<Digits> turns;
	};
	Badge AddBadge(const std::shared_ptr<CountdownStatus>&, float y);

	std::vector<Badge> badges;
};
