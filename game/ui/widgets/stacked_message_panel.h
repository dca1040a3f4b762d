#pragma once

#include "game/ui/widgets/toggles.h"

// What a dialog says in several pieces, one below the other, with a box to tick at the end. Empty pieces
// leave no gap.
class StackedMessagePanel : public BehaviourBase {
public:
	static StackedMessagePanel& Create(std::string first, std::string mark, std::string second,
		std::string option, Ref<GameObject> bottom = {});
	bool IsTicked() const { return optionBox->IsOn(); }

private:
	void Place(GameObject&, float height); // and goes on below it

	Ref<ToggleSprite> optionBox;
	float cursor = 0;
};
