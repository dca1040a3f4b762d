#pragma once

#include "game/ui/framework/tap_button.h"

// Hands the first finger's touches to the tap buttons under it, nearest first, until one lets none through.
class TouchRouter : public Component {
public:
	// Raised for drag widgets, also where no button lies; the place in the design space.
	static inline Signal<> touchEnded;
	static inline Signal<float, float> touchMoved;

	// The switch with which screens, dialogs and the battle turn all buttons off and on.
	static bool IsInputEnabled();
	static void SetInputEnabled(bool);
	static void ClearDownList(); // the finger that is down will not click
	// Something has opened or closed under the finger: the rest of a double click or of quick touches is not
	// meant for it. Elsewhere a glance is enough.
	static void Rest(float seconds = 0.3f, float longest = 0.8f);
	static constexpr float doubleClick = 0.5f; // within which its second half comes
	static constexpr float unread = 0.8f;      // so long nobody has read what came up
	static constexpr float longestRest = 4;    // whoever still goes on touching by then means it
	static bool IsHasty();   // this touch came right after the one before: what it costs may be unread
	static bool HasStayed(); // it lies where the one before did, a moment ago
	static Vec2 LastPlace(); // of any touch
	static bool IsSamePlace(Vec2, Vec2); // for a hand that goes on touching
	static void ReleaseAt(Vec3 worldPoint);

	void Awake() override;
	void OnEnable() override;
	void OnDisable() override;
	void Update() override;

private:
	using Buttons = std::vector<Ref<TapButton>>;
	bool AcceptsTouch(int finger, Vec2 screen) const;
	static bool IsBusy(), IsTouchAllowed();
	bool IsStill(Vec2 point) const; // where the finger came down last
	bool IsDrumming(Vec2 point);
	Ref<TapButton> FindEarly(Vec2 screen, bool isDrumming);
	Buttons ForEachHit(Vec2 screen, const std::function<void(TapButton&)>& serve);
	void FingerDown(int finger, Vec2), FingerUp(int finger, Vec2), FingerMove(int finger, Vec2);
	void LongPress(Vec2), Swipe(Vec2, Gestures::Way), Wheel(Vec2, float notches);
	bool IsDown(const TapButton&) const;

	Buttons lastHits, downList;
	Ref<TapButton> early; // touched while screens change
	Vec2 downAt{0};       // the first finger
	std::vector<Connection> handlers;
	// A while without touches. Each one that comes all the same prolongs it, up to the longest time: a hand
	// that drums has read nothing yet.
	struct Pause {
		double begun = 0, length = 0, end = 0, latestEnd = 0;
		void Begin(float seconds, float longest);
		bool IsOn() const, IsSeen() const; // what has changed may have been seen
		bool Catches();
	} rest, drumming;
	Ref<TapButton> drummed; // the last one that was touched
	int drummedOn = 0;      // its screen
	double touchedLast = 0;
	Vec2 lastPlace{0}, placeBefore{0};
	float restedBefore = 0; // seconds, before the last touch
	bool inputEnabled = true;
};
