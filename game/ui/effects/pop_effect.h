#pragma once

#include "game/net/card.h"
#include "game/ui/framework/tap_button.h"
#include "game/ui/widgets/text_label.h"

// Something to celebrate: a picture pops up in a turning light, with a title and a line or two. A touch
// anywhere closes it, and so does Back. The music is low until then.
class PopEffect : public BehaviourBase {
public:
	enum Kind { LevelUp, Reward, Area, NewCard, Maximum, Notice };
	static PopEffect& Show(
		GameObject& parent, Kind, std::string title, std::string message, CardPtr = {}, Fn onClose = {});
	// The kind's own way to come; it tells when all stands.
	void PlayIntro(Kind, Fn onDone);
	// On the picture: a level, or how many.
	void ShowNumber(int);
	void Close();
	void OnDestroy() override;

	Ref<Sprite> dim, rays, picture;
	Ref<GameObject> middle; // all that pops
	Ref<TextLabel> titleLabel, messageLabel, hint;
	Ref<TapButton> touch;

private:
	void Open(Kind, CardPtr);
	void GiveWay();

	bool isClosing = false;
	Colour light{1};
	Fn onClose;
};

void BuildPopEffect(GameObject& root);
