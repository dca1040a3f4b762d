#pragma once

#include "engine/input.h"
#include "game/core/behaviour.h"
#include "game/ui/framework/tutorial.h"

// Leads a newcomer through the screens. It shows what to touch next, wherever he is, and hinders nobody:
// every touch counts as ever, and whoever goes elsewhere is led on from there.
class MenuGuide : public BehaviourBase {
public:
	void Update() override;

private:
	struct Sight {
		std::string text;
		Ref<BoxCollider> box; // what is to be touched; none: it can't be touched now
		Vec2 middle{0};       // of it
		GuideLight light = GuideLight::Frame;
		std::vector<Vec2> tips{}; // where the hand touches it, or what is as good
		bool operator==(const Sight&) const;
	};
	void FollowSteps(int screen);
	Sight Look(int screen) const;
	bool IsStill(const Sight&) const;
	void LetRead();
	void Point(const Sight&, int screen);
	void Show(const Sight&);

	Ref<GameObject> root;
	Sight shown, seen, heeded; // the last one was touched
	float wait = 0, pause = 0; // until the next look; until what was heeded is shown again
	struct {
		int lesson = -1, screen = 0;
	} told;             // where he first read what the lesson is about
	int goalScreen = 0; // where the lesson's last signpost stands, once he has been there
};
