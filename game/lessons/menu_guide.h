#pragma once

#include "engine/input.h"
#include "game/core/behaviour.h"

// Leads a newcomer through the screens. It shows what to touch next, wherever he is, and hinders nobody:
// every touch counts as ever, and whoever goes elsewhere is led on from there.
class MenuGuide : public BehaviourBase {
public:
	void Update() override;

private:
	struct Sight {
		std::string text;
		Vec2 corner{0}, size{0}; // of what is to be touched; none: it can't be touched now
		bool isAlone = true;     // nothing else matters here
		bool operator==(const Sight&) const = default;
	};
	void FollowSteps(int screen);
	Sight Look(int screen) const;
	void Show(const Sight&);

	Ref<GameObject> root;
	Sight shown, seen;
	float wait = 0;
	int goalScreen = 0; // where the lesson's last signpost stands, once he has been there
};
