#pragma once

#include "engine/render.h"
#include "game/core/behaviour.h"

#include <vector>

class Battle;

// Shows a newcomer who hesitates what there is to do: a hand drags a gem until three alike lie in a row.
class BoardHint : public BehaviourBase {
public:
	Ref<GameObject> picture;
	Ref<Sprite> hand, gem;
	Ref<SlicedSprite> frame; // around the gems that will burst

	void Serve(Battle& shown) { battle = &shown; }
	void Update() override;

private:
	void Begin();
	void Show(float seconds);
	void Hide();
	Vec2 PlaceOf(int cell) const;

	Battle* battle = nullptr;
	std::vector<int> move; // the cells that the gem passes; empty: nothing is shown
	float idle = 0;
};
