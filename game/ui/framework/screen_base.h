#pragma once

#include "game/ui/framework/shared_parts.h"

#include <array>

// A screen: the component on the root object of the prefab "screen/<id>". The hooks stand in the order in
// which ScreenManager calls them. A screen names the next one itself; back leads to the one he came from.
class ScreenBase : public BehaviourBase {
public:
	// Set by the builder.
	std::string titleKey, sideKey1, sideKey2;
	bool usesTitleBar = true, usesInfoBar = false, usesSideButton1 = false, usesSideButton2 = false;
	bool usesHeader = true; // the header slides in with this screen when it is not in view yet
	bool usesMenu = true;   // the menu buttons are shown
	bool isPassing = false; // nobody comes back to it
	int mainSideButton = 0; // 1 or 2: that one leads on, and is golden
	int backScreen = 0;     // where back leads when no screen led here; 0: back does nothing
	Ref<TitleBar> titleBar; // one that the builder sets is kept, else the shared one is lent
	Ref<InfoBar> infoBar;
	Ref<SideButton> sideButton1, sideButton2;

	int screenId = 0;
	Fn onClosed; // runs when the screen is gone from view, and must clear the manager's wait flag

	virtual void Initialize();
	virtual bool Prepare(); // asked once a frame until true: no notices or requests in here without a guard
	virtual void OnEnter() {}
	virtual float TransitionIn(); // seconds
	virtual void OnShown() {}
	virtual void OnBack();
	virtual void OnSideButton1() {}
	virtual void OnSideButton2() {}
	virtual bool CanLeave() { return true; } // asked once a frame until true
	virtual void OnLeave() {}
	virtual float TransitionOut(); // seconds
	virtual void OnHidden() {}

	void InvokeClosed();
	// How many things the button is for: with none it can't be touched.
	void SetSideButton1Value(int), SetSideButton2Value(int);
	std::string GetSideButton1Label() const, GetSideButton2Label() const;

protected:
	std::array<Ref<SharedPart>, 4> Parts() const;
	virtual void SetupParts();
	virtual void SetupTitleBar(), SetupInfoBar(), SetupSideButton1(), SetupSideButton2();
};
