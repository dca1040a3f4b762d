#pragma once

#include "game/ui/widgets/text_label.h"

// What a thing is called and what it does, for a dialog to take in; out of view until then.
class DialogInfoPanel : public BehaviourBase {
public:
	static DialogInfoPanel& Create();
	void Setup(std::string name, std::string text);
	void Clear() { Setup({}, {}); }

	Ref<TextLabel> nameLabel, textLabel;
};
