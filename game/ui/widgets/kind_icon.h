/*
 * A touchable icon that is chosen by number and can be hidden or highlighted.
 */
#pragma once

#include "game/ui/framework/tap_button.h"

// A numbered picture; 0 hides it.
class KindIcon : public TapButton {
public:
	Ref<GameObject> extraAnchor;
	// May be empty; ShowHighlight then does nothing.
	Ref<Renderer> highlight;

	static KindIcon& Create(int kind, Ref<GameObject> parent = {}, bool withExtra = false);
	static int KindForIndex(int index); // 1–12: 48–59, others 26
	void SetKind(int);
	int Kind() const { return kind; }
	void ShowHighlight(bool);

private:
	int kind = 0;
};
