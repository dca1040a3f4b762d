#pragma once

#include "game/ui/framework/screen_base.h"
#include "game/ui/widgets/text_field.h"

// 30007: a gift code is entered and sent.
class CodeEntryScreen : public ScreenBase {
public:
	Ref<TextField> field;

	void OnShown() override;
	void OnSideButton1() override; // where codes come from
	float TransitionOut() override;
	void Send();

	static inline std::string offered; // by whoever opens this screen
	static std::string Clean(std::string typed); // without blanks around and hyphens

private:
	static inline bool opensByItself = true; // until a first code was answered
	bool isSending = false;
};

void BuildCodeEntryScreen(GameObject& root);
