#pragma once

#include "game/battle/views/battle_view.h"

class Backdrop;

// The upper part of the screen: enemies before their landscape, and all that flies, bursts and drops.
class StageView : public BattleView {
public:
	void Show(Battle&) override;

private:
	Ref<Backdrop> backdrop;
};
